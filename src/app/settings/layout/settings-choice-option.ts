/**
 * One option: its value goes into the control, its label is translated.
 */
export interface SettingsChoiceOption<T> {
  value: T;
  labelKey: string;
  icon?: string;
}
