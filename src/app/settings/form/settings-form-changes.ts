import type { AppSettings } from '~common/settings/app-settings';
import {
  normalizeEmbeddedMpvExtraOptions,
  normalizeExternalPlayerArguments,
} from '~common/settings/player-options';
import { normalizeUrlList } from '~/core/epg-sources/epg-source-urls';
import { createGuideControl } from '~/sources/forms/source-fields';
import type { EditableSettings, SettingsForm } from './settings-form';

const trimmed = (text: string): string => text.trim();

/** What is typed freely, in the form in which it is stored. */
const TIDY: { [Field in keyof EditableSettings]?: (value: EditableSettings[Field]) => unknown } = {
  epgUrl: normalizeUrlList,
  mpvPlayerPath: trimmed,
  vlcPlayerPath: trimmed,
  recordingFolder: trimmed,
  mpvPlayerArguments: normalizeExternalPlayerArguments,
  vlcPlayerArguments: normalizeExternalPlayerArguments,
  embeddedMpvExtraOptions: normalizeEmbeddedMpvExtraOptions,
  tmdb: ({ enabled, apiKey }) => ({ enabled, apiKey: apiKey.trim() }),
};

/** What the user changed in a form that was filled from a record. Blanks and empty lines are no change. */
export function changesInForm(form: SettingsForm, filledFrom: AppSettings): Partial<EditableSettings> {
  const value = valuesOf(form);
  const before = tidy(filledFrom);
  const changed = fieldsOf(form).filter(
    (field) => JSON.stringify(value[field]) !== JSON.stringify(before[field]),
  );
  return Object.fromEntries(changed.map((field) => [field, value[field]]));
}

/** All that the form holds, as it is stored. Disabled fields count too. */
export function valuesOf(form: SettingsForm): EditableSettings {
  return tidy(form.getRawValue());
}

/** Shows these fields of a record in the form. */
export function fillForm(
  form: SettingsForm,
  settings: AppSettings,
  fields: readonly (keyof EditableSettings)[] = fieldsOf(form),
): void {
  // A list of guides can get longer or shorter.
  if (fields.includes('epgUrl')) {
    const { epgUrl } = form.controls;
    epgUrl.clear({ emitEvent: false });
    for (const url of normalizeUrlList(settings.epgUrl))
      epgUrl.push(createGuideControl(url), { emitEvent: false });
  }
  form.patchValue(
    Object.fromEntries(fields.filter((field) => field !== 'epgUrl').map((field) => [field, settings[field]])),
  );
}

export function fieldsOf(form: SettingsForm): (keyof EditableSettings)[] {
  return Object.keys(form.controls) as (keyof EditableSettings)[];
}

function tidy<Settings extends EditableSettings>(settings: Settings): Settings {
  const tidied = Object.entries(TIDY).map(([field, change]) => [
    field,
    (change as (value: unknown) => unknown)(settings[field as keyof EditableSettings]),
  ]);
  return { ...settings, ...Object.fromEntries(tidied) };
}
