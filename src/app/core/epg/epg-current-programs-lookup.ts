/*
 * Finds the current programmes for a whole list of channels as one map by channel id. If the
 * bridge can answer for many channels at once, the cache supplies what it holds and the rest is
 * asked for together; otherwise each channel gets its own lookup. If the options want it, channels
 * for which the given sources had nothing are then looked up once more everywhere.
 */
import { inject, Injectable } from '@angular/core';
import { catchError, forkJoin, map, type Observable, of, switchMap, timeout } from 'rxjs';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { EpgCurrentProgramLookup } from './epg-current-program-lookup';
import { EpgLookupContext, type EpgLookupOptions, type EpgScope, EVERYWHERE } from './epg-lookup-context';
import type { CurrentProgram } from './epg-program-cache';

const TIMEOUT_MS = 5000;

/** By channel id. */
type CurrentPrograms = Map<string, CurrentProgram>;

/** What is on now on all channels of a list. */
@Injectable({ providedIn: 'root' })
export class EpgCurrentProgramsLookup {
  private readonly context = inject(EpgLookupContext);
  private readonly single = inject(EpgCurrentProgramLookup);

  lookUp(channelIds: readonly string[], options?: EpgLookupOptions): Observable<CurrentPrograms> {
    const ids = uniqueTrimmed(channelIds);
    if (!this.context.bridge.supportsProgramLookup || ids.length === 0) return of(new Map());
    const scope = this.context.scopeOf(options);
    const programs = this.lookUpWithin(ids, scope);
    // Without source addresses all sources count already, so a second round would only repeat the
    // question.
    if (!options?.anySourceFallback || scope.sourceUrls.length === 0) return programs;
    return programs.pipe(switchMap((found) => this.fillInFromEverywhere(found)));
  }

  private fillInFromEverywhere(programs: CurrentPrograms): Observable<CurrentPrograms> {
    // Null also stands for a failed request within the sources, so those channels get the second
    // round too.
    const missing = [...programs.keys()].filter((id) => programs.get(id) === null);
    if (missing.length === 0) return of(programs);
    // Later entries win: with a programme for `a` and null for `b`, what is found for `b` replaces
    // the null and `a` stays.
    return this.lookUpWithin(missing, EVERYWHERE).pipe(map((found) => new Map([...programs, ...found])));
  }

  private lookUpWithin(channelIds: string[], scope: EpgScope): Observable<CurrentPrograms> {
    return this.context.bridge.supportsCurrentProgramBatch
      ? this.lookUpTogether(channelIds, scope)
      : this.lookUpOneByOne(channelIds, scope);
  }

  private lookUpOneByOne(channelIds: string[], scope: EpgScope): Observable<CurrentPrograms> {
    // `forkJoin` fails as soon as one lookup does and waits for the slowest. The time limit and
    // the catch on each channel keep a single bad one from costing the others their answers.
    const lookups = channelIds.map((id) =>
      this.single.lookUpWithin(id, scope).pipe(
        timeout(TIMEOUT_MS),
        catchError(() => of(null)),
        map((program) => [id, program] as const),
      ),
    );
    return forkJoin(lookups).pipe(map((programs) => new Map(programs)));
  }

  private lookUpTogether(channelIds: string[], scope: EpgScope): Observable<CurrentPrograms> {
    const { cache } = this.context;
    const keyOf = cache.keysFor(scope.sourceUrls);
    const kept: CurrentPrograms = new Map();
    for (const id of channelIds) {
      const program = cache.get(keyOf(id));
      // Null is a kept answer as well, meaning that nothing is on; only undefined leaves the
      // channel among the missing.
      if (program !== undefined) kept.set(id, program);
    }
    const missing = channelIds.filter((id) => !kept.has(id));
    if (missing.length === 0) return of(kept);
    return cache
      .lookUpBatch(missing, scope.sourceUrls, scope.fallbackUrls, () => this.askTogether(missing, scope))
      .pipe(map((found) => new Map([...kept, ...found])));
  }

  private askTogether(channelIds: string[], scope: EpgScope): Observable<CurrentPrograms> {
    const { bridge, logger } = this.context;
    // Read once, so that the request to the sources and one to the fallback compare with the same
    // moment.
    const nowMs = this.context.clockMs();
    const isScoped = scope.sourceUrls.length > 0;
    return this.context
      .answersFor(
        channelIds,
        scope,
        (ids, sourceUrls) =>
          bridge.getCurrentProgramsBatch(ids, { ...(sourceUrls.length > 0 && { sourceUrls }), nowMs }),
        { timeoutMs: TIMEOUT_MS, fallbackFailure: 'EPG global fallback current programs error:' },
      )
      .pipe(
        catchError((error: unknown) => {
          // Without sources the answer is an empty map, so the channels are absent from it instead
          // of being null.
          logger.error(
            isScoped ? 'EPG scoped batch current programs error:' : 'EPG batch current programs error:',
            error,
          );
          // Within sources this counts as "nothing on", which is kept: a host that is busy is not asked again at once.
          return of(new Map<string, CurrentProgram>(isScoped ? channelIds.map((id) => [id, null]) : []));
        }),
      );
  }
}
