import type { Provider } from '@angular/core';
import { FormControl, FormGroup, type ValidatorFn, Validators } from '@angular/forms';
import { ErrorStateMatcher } from '@angular/material/core';
import { epgSourceReferenceValidator } from '~common/epg/epg-source-reference';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { normalizeMacAddress } from '~/playlists/import/new-source-record';

/** The fields of a source that are typed in. */
export type SourceFieldName =
  | 'title'
  | 'url'
  | 'userAgent'
  | 'referrer'
  | 'origin'
  | 'serverUrl'
  | 'username'
  | 'password'
  | 'portalUrl'
  | 'macAddress'
  | 'stalkerSerialNumber'
  | 'stalkerDeviceId1'
  | 'stalkerDeviceId2'
  | 'stalkerSignature1'
  | 'stalkerSignature2';

export interface SourceField<Name extends SourceFieldName = SourceFieldName> {
  name: Name;
  /** Translation key. */
  label: string;
  kind?: 'address' | 'password';
  placeholder?: string;
  /** Without any the field may stay empty. */
  validators?: ValidatorFn[];
}

export type SourceForm<Name extends SourceFieldName = SourceFieldName> = FormGroup<
  Record<Name, FormControl<string>>
>;

/** What is wrong with a field, by the name of the error. */
export const FIELD_ERROR_KEYS: Partial<Record<string, string>> = {
  required: 'HOME.SOURCE_FORM.REQUIRED',
  pattern: 'HOME.SOURCE_FORM.REQUIRED',
  address: 'HOME.SOURCE_FORM.INVALID_URL',
  macAddress: 'HOME.SOURCE_FORM.INVALID_MAC',
  epgSourceReference: 'SETTINGS.EPG_URL_ERROR',
};

/** Nothing is wrong with a field that was only passed, on the way to another kind of source for example. */
export const FAULTS_ONCE_TYPED: Provider = {
  provide: ErrorStateMatcher,
  useValue: {
    isErrorState: (control) => Boolean(control?.invalid && control.dirty && control.touched),
  } satisfies ErrorStateMatcher,
};

/** Blanks are no text. */
export const REQUIRED: ValidatorFn[] = [Validators.required, Validators.pattern(/\S/)];

// Empty fields are the business of `REQUIRED`.

/** Puts `http://` before an address that was typed without it, as in `example.com:8080`, but not before a file's name. */
export function completeAddress(typed: string): string {
  const text = typed.trim();
  if (/^[^/]+\.(m3u8?|xml|gz)$/i.test(text)) return typed;
  return /^(localhost|[^\s/:@?#.]+(\.[^\s/:@?#.]+)+)(:\d+)?([/?#]|$)/i.test(text) ? `http://${text}` : typed;
}

const httpAddressValidator: ValidatorFn = ({ value }) => {
  const text = completeAddress(String(value)).trim();
  return text === '' || (/^https?:\/\/\S+$/i.test(text) && URL.canParse(text)) ? null : { address: true };
};

const xtreamServerValidator: ValidatorFn = ({ value }) => {
  const text = completeAddress(String(value)).trim();
  try {
    if (text !== '') normalizeXtreamServerUrl(text);
    return null;
  } catch {
    return { address: true };
  }
};

const macAddressValidator: ValidatorFn = ({ value }) => {
  const text = String(value).trim();
  return text === '' || normalizeMacAddress(text) ? null : { macAddress: true };
};

/** The web address or the file of a programme guide. */
export function createGuideControl(url = ''): FormControl<string> {
  const validators: ValidatorFn = ({ value }) =>
    epgSourceReferenceValidator({ value: completeAddress(String(value)) });
  return new FormControl(url, { nonNullable: true, validators });
}

export const TITLE_FIELD: SourceField<'title'> = { name: 'title', label: 'HOME.SOURCE_FORM.TITLE' };

export const PLAYLIST_URL_FIELD: SourceField<'url'> = {
  name: 'url',
  label: 'HOME.SOURCE_FORM.PLAYLIST_URL',
  kind: 'address',
  placeholder: 'https://example.com/playlist.m3u8',
  validators: [...REQUIRED, httpAddressValidator],
};

export const XTREAM_FIELDS: SourceField<'serverUrl' | 'username' | 'password'>[] = [
  {
    name: 'serverUrl',
    label: 'HOME.SOURCE_FORM.SERVER_URL',
    kind: 'address',
    placeholder: 'http://example.com:8080',
    validators: [...REQUIRED, xtreamServerValidator],
  },
  { name: 'username', label: 'XTREAM.ACCOUNT_INFO.USERNAME', validators: REQUIRED },
  { name: 'password', label: 'HOME.SOURCE_FORM.PASSWORD', kind: 'password', validators: REQUIRED },
];

export const STALKER_FIELDS: SourceField<'portalUrl' | 'macAddress' | 'username' | 'password'>[] = [
  {
    name: 'portalUrl',
    label: 'STALKER.ACCOUNT_INFO.PORTAL_URL',
    kind: 'address',
    placeholder: 'http://example.com/c/',
    validators: [...REQUIRED, httpAddressValidator],
  },
  {
    name: 'macAddress',
    label: 'STALKER.ACCOUNT_INFO.MAC_ADDRESS',
    placeholder: '00:1A:79:00:00:00',
    validators: [...REQUIRED, macAddressValidator],
  },
  { name: 'username', label: 'XTREAM.ACCOUNT_INFO.USERNAME' },
  { name: 'password', label: 'HOME.SOURCE_FORM.PASSWORD', kind: 'password' },
];

export const USER_AGENT_FIELD: SourceField<'userAgent'> = {
  name: 'userAgent',
  label: 'CHANNELS.DETAILS_DIALOG.HTTP_USER_AGENT',
};

/** What the provider expects with every request. */
export const HEADER_FIELDS: SourceField<'userAgent' | 'referrer' | 'origin'>[] = [
  USER_AGENT_FIELD,
  { name: 'referrer', label: 'CHANNELS.DETAILS_DIALOG.HTTP_REFERRER' },
  { name: 'origin', label: 'CHANNELS.DETAILS_DIALOG.HTTP_ORIGIN' },
];

/** The set-top box that a Stalker portal takes the program for. */
export const STALKER_DEVICE_FIELDS: SourceField<
  'stalkerSerialNumber' | 'stalkerDeviceId1' | 'stalkerDeviceId2' | 'stalkerSignature1' | 'stalkerSignature2'
>[] = [
  { name: 'stalkerSerialNumber', label: 'HOME.SOURCE_FORM.SERIAL_NUMBER' },
  { name: 'stalkerDeviceId1', label: 'HOME.SOURCE_FORM.DEVICE_ID_1' },
  { name: 'stalkerDeviceId2', label: 'HOME.SOURCE_FORM.DEVICE_ID_2' },
  { name: 'stalkerSignature1', label: 'HOME.SOURCE_FORM.SIGNATURE_1' },
  { name: 'stalkerSignature2', label: 'HOME.SOURCE_FORM.SIGNATURE_2' },
];

/** A form with these fields, filled from a source where there is one. */
export function buildSourceForm<Name extends SourceFieldName>(
  fields: SourceField<Name>[],
  source?: PlaylistMeta,
): SourceForm<Name> {
  const controls = fields.map(({ name, validators }) => [
    name,
    new FormControl(source?.[name] ?? '', { nonNullable: true, validators }),
  ]);
  return new FormGroup(Object.fromEntries(controls) as Record<Name, FormControl<string>>);
}
