import type { AppSettings } from '~common/settings/app-settings';
import { normalizeUrlList } from '~/core/epg-sources/epg-source-urls';
import { createEpgUrlControl, type EditableSettings, type SettingsForm } from './settings-form';

/** What the user changed in a form that was filled from a record. */
export function changesInForm(form: SettingsForm, filledFrom: AppSettings): Partial<EditableSettings> {
  const value = form.getRawValue();
  const changed = fieldsOf(form).filter((field) => contentOf(value[field]) !== contentOf(filledFrom[field]));
  return Object.fromEntries(changed.map((field) => [field, value[field]]));
}

/** Shows a record in the form, except for what the user changed since an earlier one was shown. */
export function fillForm(
  form: SettingsForm,
  settings: AppSettings,
  changed: Partial<EditableSettings> = {},
): void {
  const fields = fieldsOf(form).filter((field) => !(field in changed));
  // A list of guides can get longer or shorter.
  if (fields.includes('epgUrl')) {
    const { epgUrl } = form.controls;
    epgUrl.clear({ emitEvent: false });
    for (const url of normalizeUrlList(settings.epgUrl))
      epgUrl.push(createEpgUrlControl(url), { emitEvent: false });
  }
  form.patchValue(
    Object.fromEntries(fields.filter((field) => field !== 'epgUrl').map((field) => [field, settings[field]])),
  );
}

function fieldsOf(form: SettingsForm): (keyof EditableSettings)[] {
  return Object.keys(form.controls) as (keyof EditableSettings)[];
}

/** Blanks around a text and empty lines of a list are no change. */
function contentOf(value: unknown): string {
  if (Array.isArray(value)) return JSON.stringify(normalizeUrlList(value as string[]));
  return JSON.stringify(value, (_, part: unknown) => (typeof part === 'string' ? part.trim() : part));
}
