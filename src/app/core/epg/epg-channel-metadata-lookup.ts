/*
 * Looks up what the guide knows about a list of channels and gives it as one map by channel id.
 * The ids are trimmed and freed of repetitions, then the lookup context puts the question to the
 * bridge within the scope of the options. An error of that stream is logged and answered with an
 * empty map, so a caller sees it as nothing known, not as a failure.
 */
import { inject, Injectable } from '@angular/core';
import { catchError, type Observable, of } from 'rxjs';
import type { EpgChannelMetadata } from '~common/guide-records';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { EpgLookupContext, type EpgLookupOptions } from './epg-lookup-context';

/** What the guide knows about channels: their logos. */
@Injectable({ providedIn: 'root' })
export class EpgChannelMetadataLookup {
  private readonly context = inject(EpgLookupContext);

  lookUp(
    channelIds: readonly string[],
    options?: EpgLookupOptions,
  ): Observable<Map<string, EpgChannelMetadata | null>> {
    const { bridge, logger } = this.context;
    const ids = uniqueTrimmed(channelIds);
    if (!bridge.supportsChannelMetadata || ids.length === 0) return of(new Map());
    return this.context
      .answersFor(
        ids,
        this.context.scopeOf(options),
        (missing, sourceUrls) =>
          bridge.getChannelMetadata(missing, sourceUrls.length > 0 ? { sourceUrls } : undefined),
        { fallbackFailure: 'EPG global fallback channel metadata error:' },
      )
      .pipe(
        catchError((error: unknown) => {
          logger.error('EPG get channel metadata error:', error);
          return of(new Map<string, EpgChannelMetadata | null>());
        }),
      );
  }
}
