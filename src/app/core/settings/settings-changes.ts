/*
 * Finds what changed between two settings records and lays such changes over a record, which may
 * be a newer one. The groups dashboardRails and tmdb are compared and merged member by member, so
 * that changes to different members of one group can stand side by side.
 */
import type { AppSettings, DashboardRailsSettings, TmdbSettings } from '~common/settings/app-settings';

/** What differs between two records. Of those inside, only the members that do. */
export type SettingsChanges = Partial<Omit<AppSettings, 'dashboardRails' | 'tmdb'>> & {
  dashboardRails?: Partial<DashboardRailsSettings>;
  tmdb?: Partial<TmdbSettings>;
};

export function changesBetween(before: AppSettings, after: AppSettings): SettingsChanges {
  return membersThatDiffer(before, after);
}

/**
 * A plain spread would replace a whole group: with tmdb { enabled: false, apiKey: 'key' } and the
 * change { enabled: true }, the key would be lost.
 */
export function withChanges(settings: AppSettings, changes: SettingsChanges): AppSettings {
  return {
    ...settings,
    ...changes,
    dashboardRails: { ...settings.dashboardRails, ...changes.dashboardRails },
    tmdb: { ...settings.tmdb, ...changes.tmdb },
  };
}

/**
 * Goes by the keys of the later record, so a member that only the earlier one has is not reported.
 */
function membersThatDiffer<T extends object>(before: T, after: T): Partial<T> {
  const differing: Partial<T> = {};
  for (const key of Object.keys(after) as (keyof T & string)[]) {
    const [old, value] = [before[key], after[key]];
    if (JSON.stringify(old) === JSON.stringify(value)) continue;
    differing[key] =
      isRecord(value) && isRecord(old) ? (membersThatDiffer(old, value) as typeof value) : value;
  }
  return differing;
}

/**
 * Lists are left out, so a changed list is taken over whole and not index by index.
 */
function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
