import { AsyncSubject, type Observable, of } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { subtractEpgOffset } from './epg-clock';

const LIFETIME_MS = 60_000;

/** The programme on now, null when there is none. */
export type CurrentProgram = EpgProgram | null;

/**
 * The programmes on now, kept for a minute or until they end, and the requests still on their way, which equal lookups
 * share. Keys name the offset too: another one asks anew.
 */
export class EpgProgramCache {
  private readonly programs = new Map<string, { program: CurrentProgram; storedAt: number }>();
  private readonly inFlight = new Map<string, Observable<CurrentProgram>>();
  private readonly inFlightBatches = new Map<string, Observable<Map<string, CurrentProgram>>>();

  constructor(private readonly offsetMinutes: () => number) {}

  /** Without sources the channel is looked for in all of them. */
  keyFor(channelId: string, sourceUrls: readonly string[] = []): string {
    return this.keysFor(sourceUrls)(channelId);
  }

  /** Makes the keys of many channels; a list may have thousands. */
  keysFor(sourceUrls: readonly string[]): (channelId: string) => string {
    const urls = uniqueTrimmed(sourceUrls);
    const [before, after] = urls.length > 0 ? ['source:', `:${JSON.stringify(urls)}`] : ['', ''];
    const offset = this.offsetMinutes();
    const end = offset === 0 ? after : `${after}|offset:${offset}`;
    return (channelId) => before + channelId + end;
  }

  /** Undefined when it has to be asked for. */
  get(key: string): CurrentProgram | undefined {
    const entry = this.programs.get(key);
    if (!entry) return undefined;
    const { program, storedAt } = entry;
    const clockMs = subtractEpgOffset(Date.now(), this.offsetMinutes());
    const isOver = program !== null && Date.parse(program.stop) <= clockMs;
    if (!isOver && Date.now() - storedAt < LIFETIME_MS) return program;
    this.programs.delete(key);
    return undefined;
  }

  /** The kept answer, that of an equal request on its way, or that of a new one. */
  lookUp(key: string, request: () => Observable<CurrentProgram>): Observable<CurrentProgram> {
    const program = this.get(key);
    if (program !== undefined) return of(program);
    return share(this.inFlight, key, request, (answer) => this.keep(key, answer));
  }

  /** The same for many channels. What the answer leaves out is not kept. */
  lookUpBatch(
    channelIds: readonly string[],
    sourceUrls: readonly string[],
    fallbackUrls: readonly string[],
    request: () => Observable<Map<string, CurrentProgram>>,
  ): Observable<Map<string, CurrentProgram>> {
    const batchKey = JSON.stringify({
      channelIds: [...channelIds].sort(),
      sourceUrls,
      fallbackUrls,
      offsetMinutes: this.offsetMinutes(),
    });
    const keyOf = this.keysFor(sourceUrls);
    return share(this.inFlightBatches, batchKey, request, (answers) => {
      for (const [id, program] of answers) this.keep(keyOf(id), program);
    });
  }

  /** Forgets everything; answers still on their way are not kept either. */
  clear(): void {
    this.programs.clear();
    this.inFlight.clear();
    this.inFlightBatches.clear();
  }

  private keep(key: string, program: CurrentProgram): void {
    this.programs.set(key, { program, storedAt: Date.now() });
  }
}

/** Starts a request at once, unless one with this key is on its way, and keeps the answer unless it was forgotten. */
function share<Answer>(
  requests: Map<string, Observable<Answer>>,
  key: string,
  request: () => Observable<Answer>,
  keep: (answer: Answer) => void,
): Observable<Answer> {
  const running = requests.get(key);
  if (running) return running;
  const answers = new AsyncSubject<Answer>();
  requests.set(key, answers);
  const isRegistered = (): boolean => requests.get(key) === answers;
  const settle = (): void => void (isRegistered() && requests.delete(key));
  request().subscribe({
    next: (answer) => {
      if (isRegistered()) keep(answer);
      answers.next(answer);
    },
    error: (error: unknown) => {
      settle();
      answers.error(error);
    },
    complete: () => {
      settle();
      answers.complete();
    },
  });
  return answers;
}
