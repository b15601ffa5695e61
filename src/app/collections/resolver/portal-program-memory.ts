import type { EpgProgram } from '~common/guide-records';
import { addEpgOffset } from '~/core/epg/epg-clock';
import { programStopMs } from '~/core/epg/program-times';

const SHORTEST_MS = 5 * 60_000;
const LONGEST_MS = 60 * 60_000;

interface Answer {
  programs: Promise<readonly EpgProgram[]>;
  usableUntil: number;
}

/**
 * Keeps what portals say is on next, until the last of it is over. A channel without programmes, or one that could not be
 * asked, is left alone for some minutes.
 */
export class PortalProgramMemory {
  private readonly answers = new Map<string, Answer>();

  /** What was kept under the key, else what `ask` answers, which may be on its way already. Empty after a failure. */
  get(
    key: string,
    offsetMinutes: number,
    ask: () => Promise<readonly EpgProgram[]>,
  ): Promise<readonly EpgProgram[]> {
    const kept = this.answers.get(`${key} ${offsetMinutes}`);
    if (kept && Date.now() < kept.usableUntil) return kept.programs;
    const answer: Answer = { programs: ask().catch(() => []), usableUntil: Infinity };
    this.answers.set(`${key} ${offsetMinutes}`, answer);
    return answer.programs.then((programs) => {
      const now = Date.now();
      const last = programs.at(-1);
      const end = last ? addEpgOffset(programStopMs(last), offsetMinutes) || 0 : 0;
      answer.usableUntil = Math.min(now + LONGEST_MS, Math.max(now + SHORTEST_MS, end));
      return programs;
    });
  }
}
