/*
 * Lists the values that the general settings offer, each with the key of its label and, for some,
 * an icon. The components that show such lists keep their order, so the order here is what the
 * user sees. The languages are not written out but made from the entries of AppLanguage: the code
 * is the value, and the name gives both the sorting and the label key. A new language therefore
 * appears by itself, but needs a text under LANGUAGES.
 */
import {
  AppLanguage,
  type CoverSize,
  type StartupBehavior,
  type StartupWindowMode,
  type Theme,
} from '~common/settings/app-settings';
import type { SettingsChoiceOption } from '../layout/settings-choice-option';

export const THEME_OPTIONS: readonly SettingsChoiceOption<Theme>[] = [
  { value: 'LIGHT_THEME', icon: 'light_mode', labelKey: 'THEMES.LIGHT_THEME' },
  { value: 'DARK_THEME', icon: 'dark_mode', labelKey: 'THEMES.DARK_THEME' },
  { value: 'SYSTEM_THEME', icon: 'desktop_windows', labelKey: 'THEMES.SYSTEM_THEME' },
];

/**
 * The icons show only in the side-by-side choice; the select list leaves them out.
 */
export const COVER_SIZE_OPTIONS: readonly SettingsChoiceOption<CoverSize>[] = [
  { value: 'small', icon: 'view_module', labelKey: 'SETTINGS.COVER_SIZE_SMALL' },
  { value: 'medium', icon: 'view_comfy', labelKey: 'SETTINGS.COVER_SIZE_MEDIUM' },
  { value: 'large', icon: 'view_quilt', labelKey: 'SETTINGS.COVER_SIZE_LARGE' },
];

export const STARTUP_BEHAVIOR_OPTIONS: readonly SettingsChoiceOption<StartupBehavior>[] = [
  { value: 'first-view', labelKey: 'SETTINGS.STARTUP_BEHAVIOR_FIRST_VIEW' },
  { value: 'restore-last-view', labelKey: 'SETTINGS.STARTUP_BEHAVIOR_RESTORE_LAST_VIEW' },
];

export const STARTUP_WINDOW_MODE_OPTIONS: readonly SettingsChoiceOption<StartupWindowMode>[] = [
  { value: 'normal', labelKey: 'SETTINGS.STARTUP_WINDOW_MODE_NORMAL' },
  { value: 'maximized', labelKey: 'SETTINGS.STARTUP_WINDOW_MODE_MAXIMIZED' },
  { value: 'fullscreen', labelKey: 'SETTINGS.STARTUP_WINDOW_MODE_FULLSCREEN' },
];

/** By their English names. */
export const LANGUAGE_OPTIONS: readonly SettingsChoiceOption<AppLanguage>[] = Object.entries(AppLanguage)
  .sort(([one], [other]) => (one < other ? -1 : 1))
  .map(([name, code]) => ({ value: code, labelKey: `LANGUAGES.${name}` }));
