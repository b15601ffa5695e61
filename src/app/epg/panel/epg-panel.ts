import type { EpgProgram } from '~common/guide-records';
import type { DayKey } from '~/core/epg/program-days';
import { hasProgramsOnDay } from '~/core/epg/program-days';
import type { ProgramLike, ProgramWhen } from '~/core/epg/program-times';

/** What plays: the programme on air, or one from the archive. */
export type EpgPanelSummary = ProgramLike;

/** What the page shall do with a programme. */
export interface EpgProgramActivation {
  program: EpgProgram;
  type: 'timeshift' | 'copy-catchup-url' | 'download-catchup';
}

/** A programme as a view shows it. */
export interface ShownProgram {
  program: EpgProgram;
  /** Tells it from the others of its view. */
  key: string;
  startMs: number;
  stopMs: number;
  when: ProgramWhen;
}

/** Why there are no programmes. */
export type EpgEmptyReason =
  'none' | 'empty-day' | 'channel-unmapped' | 'm3u-needs-setup' | 'source-not-allowed' | 'error';

export type EpgPanelState = 'loading' | 'programs' | Exclude<EpgEmptyReason, 'none'>;

export interface EpgPanelContent {
  isLoading: boolean;
  emptyReason: EpgEmptyReason;
  programs: readonly EpgProgram[];
  day: DayKey;
  offsetMinutes: number;
}

export function resolveEpgPanelState(content: EpgPanelContent): EpgPanelState {
  if (content.isLoading) return 'loading';
  if (content.emptyReason !== 'none') return content.emptyReason;
  if (content.programs.length === 0) return 'channel-unmapped';
  return hasProgramsOnDay(content.programs, content.day, content.offsetMinutes) ? 'programs' : 'empty-day';
}
