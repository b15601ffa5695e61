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
  'preparing-content': phase('local', 'PREPARING', 'LOCAL'),
  'loading-categories': FETCHING,
  'loading-live': FETCHING,
  'loading-movies': FETCHING,
  'loading-series': FETCHING,
  'saving-content': SAVING,
};

export function xtreamImportPhase(name: XtreamImportPhase | null): ImportPhase | undefined {
  return name === null ? undefined : IMPORT_PHASES[name];
}

function phase(tone: ImportPhase['tone'], label: string, detail: string): ImportPhase {
  return {
    tone,
    labelKey: `WORKSPACE.SHELL.XTREAM_IMPORT_${label}`,
    detailKey: `WORKSPACE.SHELL.XTREAM_IMPORT_DETAIL_${detail}`,
  };
}
