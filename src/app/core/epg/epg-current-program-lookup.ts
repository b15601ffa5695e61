/*
 * Finds the programme now on air on one channel, going through a cache whose key is made from the
 * channel and its sources. When those sources give no programme, the lookup runs once more within
 * the fallback sources. Errors of a request become null on the way, so a failed source leads to
 * the fallback just as an empty one does.
 */
import { inject, Injectable } from '@angular/core';
import { catchError, map, type Observable, of, switchMap } from 'rxjs';
import { EpgLookupContext, type EpgLookupOptions, type EpgScope } from './epg-lookup-context';
import type { CurrentProgram } from './epg-program-cache';

/** After this time the fallback sources get their turn. */
const SCOPED_TIMEOUT_MS = 3000;

/** What is on now on one channel. */
@Injectable({ providedIn: 'root' })
export class EpgCurrentProgramLookup {
  private readonly context = inject(EpgLookupContext);

  lookUp(channelId: string, options?: EpgLookupOptions): Observable<CurrentProgram> {
    const { bridge } = this.context;
    if (!bridge.supportsProgramLookup || !channelId) return of(null);
    return this.lookUpWithin(channelId, this.context.scopeOf(options));
  }

  /**
   * The second round takes the fallback sources as its own and has no further fallback, which ends
   * the recursion. It uses the cache under the key of those sources.
   */
  lookUpWithin(channelId: string, { sourceUrls, fallbackUrls }: EpgScope): Observable<CurrentProgram> {
    const { cache } = this.context;
    return cache.lookUp(cache.keyFor(channelId, sourceUrls), () =>
      this.ask(channelId, sourceUrls).pipe(
        switchMap((program) =>
          program || fallbackUrls.length === 0
            ? of(program)
            : this.lookUpWithin(channelId, { sourceUrls: fallbackUrls, fallbackUrls: [] }),
        ),
      ),
    );
  }

  private ask(channelId: string, sourceUrls: string[]): Observable<CurrentProgram> {
    const { bridge, logger } = this.context;
    const isScoped = sourceUrls.length > 0;
    const answer = isScoped
      ? this.context.answerOf(bridge.getChannelPrograms(channelId, { sourceUrls }), SCOPED_TIMEOUT_MS)
      : this.context.answerOf(bridge.getChannelPrograms(channelId));
    return answer.pipe(
      map((programs) => this.context.currentProgram(programs)),
      catchError((error: unknown) => {
        logger.error(
          isScoped ? 'EPG scoped current program error:' : 'EPG get current program error:',
          error,
        );
        // An error passed on here would skip the `switchMap` in `lookUpWithin`, and with it the
        // fallback sources.
        return of(null);
      }),
    );
  }
}
