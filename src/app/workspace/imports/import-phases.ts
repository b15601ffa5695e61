import type { XtreamRefreshPreparation } from '~/playlists/refresh/playlist-refresh-action.service';
import type { XtreamImportPhase } from '~/xtream/import/content-state';

/** How far a catalogue is, as the user reads it. */
export interface ImportPhase {
  /** Whether the provider is waited for, or only this device works. */
  tone: 'remote' | 'local';
  labelKey: string;
  detailKey: string;
}

const FETCHING = phase('remote', 'LOADING', 'REMOTE');
const SAVING = phase('local', 'SAVING', 'LOCAL');

const IMPORT_PHASES: Partial<Record<XtreamImportPhase, ImportPhase>> = {
  'loading-cached': phase('local', 'LOADING_CACHED', 'CACHED'),
  'preparing-content': phase('local', 'PREPARING', 'LOCAL'),
  'loading-categories': FETCHING,
  'loading-live': FETCHING,
  'loading-movies': FETCHING,
  'loading-series': FETCHING,
  'saving-categories': SAVING,
  'saving-content': SAVING,
  'restoring-favorites': phase('local', 'RESTORING_FAVORITES', 'LOCAL'),
  'restoring-recently-viewed': phase('local', 'RESTORING_RECENT', 'LOCAL'),
};

const PREPARATION_KEYS: Partial<Record<XtreamRefreshPreparation['phase'], string>> = {
  'deleting-content': 'WORKSPACE.SHELL.XTREAM_REFRESH_DELETING_CONTENT',
  'deleting-categories': 'WORKSPACE.SHELL.XTREAM_REFRESH_DELETING_CATEGORIES',
};

export function xtreamImportPhase(name: XtreamImportPhase | null): ImportPhase | undefined {
  return name === null ? undefined : IMPORT_PHASES[name];
}

export function refreshPreparationPhase(name: XtreamRefreshPreparation['phase']): ImportPhase {
  return {
    tone: 'local',
    labelKey: PREPARATION_KEYS[name] ?? 'WORKSPACE.SHELL.XTREAM_REFRESH_COLLECTING_DATA',
    detailKey: 'WORKSPACE.SHELL.XTREAM_REFRESH_DETAIL_LOCAL',
  };
}

function phase(tone: ImportPhase['tone'], label: string, detail: string): ImportPhase {
  return {
    tone,
    labelKey: `WORKSPACE.SHELL.XTREAM_IMPORT_${label}`,
    detailKey: `WORKSPACE.SHELL.XTREAM_IMPORT_DETAIL_${detail}`,
  };
}
