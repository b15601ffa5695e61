/*
 * Turns a programme into the texts and the progress of a card, applying the same offset to start,
 * stop and progress.
 */
import type { EpgProgram } from '~common/guide-records';
import { programStartMs, programStopMs, resolveProgramProgress } from '~/core/epg/program-times';
import { formatTimes } from '~/core/locale/formats';
import type { NowPlaying } from '../cards/dashboard-rail-card';

/** What a card says of a programme; null when there is nothing to say. */
export function buildNowPlayingDetails(
  program: EpgProgram | null | undefined,
  nowMs: number,
  offsetMinutes = 0,
): NowPlaying | null {
  if (!program) return null;
  // Blank text ends up empty, and spreading that below adds no key at all.
  const description = program.desc?.trim();
  const category = program.category?.trim();
  const details: NowPlaying = {
    nowPlayingTitle: program.title.trim() || null,
    nowPlayingTimeRange: formatTimes(
      programStartMs(program, offsetMinutes),
      programStopMs(program, offsetMinutes),
    ),
    nowPlayingProgress: resolveProgramProgress(program, nowMs, offsetMinutes),
    ...(description && { nowPlayingDescription: description }),
    ...(category && { nowPlayingCategory: category }),
  };
  // Either title or times will do; a description, category or progress alone gives null.
  return details.nowPlayingTitle || details.nowPlayingTimeRange ? details : null;
}
