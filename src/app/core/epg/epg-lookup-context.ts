import { inject, Injectable, untracked } from '@angular/core';
import { catchError, from, identity, map, type Observable, of, switchMap, timeout } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { EpgBridgeService } from './epg-bridge.service';
import { subtractEpgOffset } from './epg-clock';
import { type CurrentProgram, EpgProgramCache } from './epg-program-cache';
import { normalizeProgramTimes } from './program-times';

export interface EpgLookupOptions {
  /** The guide sources of the channel's own playlist. */
  sourceUrls?: readonly string[];
  /** Look in all sources for what the named ones lack. */
  anySourceFallback?: boolean;
}

/** Where to look: first in the sources, then in the fallback sources. No sources at all: everywhere. */
export interface EpgScope {
  sourceUrls: string[];
  fallbackUrls: string[];
}

export const EVERYWHERE: EpgScope = { sourceUrls: [], fallbackUrls: [] };

/** What all guide lookups share. */
@Injectable({ providedIn: 'root' })
export class EpgLookupContext {
  readonly bridge = inject(EpgBridgeService);
  readonly cache = new EpgProgramCache(() => this.offsetMinutes());
  readonly logger = createLogger('EpgService');

  private readonly settings = inject(SettingsStore);
  private readonly sources = inject(EpgSourcesService);

  offsetMinutes(): number {
    return untracked(this.settings.resolvedEpgOffsetMinutes);
  }

  /** The time with which unshifted programme times are compared. */
  clockMs(): number {
    return subtractEpgOffset(Date.now(), this.offsetMinutes());
  }

  globalSourceUrls(exclude: readonly string[] = []): string[] {
    return uniqueTrimmed(untracked(this.settings.epgUrl)).filter((url) => !exclude.includes(url));
  }

  /** The playlist's own sources, then those of the settings; only the latter when the playlist has none. */
  scopeOf({ sourceUrls = [] }: EpgLookupOptions = {}): EpgScope {
    const ownUrls = uniqueTrimmed(sourceUrls);
    const globalUrls = this.globalSourceUrls(ownUrls);
    return ownUrls.length > 0
      ? { sourceUrls: ownUrls, fallbackUrls: globalUrls }
      : { sourceUrls: globalUrls, fallbackUrls: [] };
  }

  /** An answer of the host; none when the guide sources change before it comes. */
  answerOf<Answer>(request: Promise<Answer>, timeoutMs?: number): Observable<Answer> {
    return from(request).pipe(this.sources.guard(), timeoutMs ? timeout(timeoutMs) : identity);
  }

  /** Asks for many channels within the scope. Only a failure of the first request fails. */
  answersFor<Answer>(
    channelIds: readonly string[],
    { sourceUrls, fallbackUrls }: EpgScope,
    request: (channelIds: string[], sourceUrls: string[]) => Promise<Record<string, Answer | null> | null>,
    { timeoutMs, fallbackFailure }: { timeoutMs?: number; fallbackFailure: string },
  ): Observable<Map<string, Answer | null>> {
    const ask = (ids: readonly string[], urls: string[]): Observable<Map<string, Answer | null>> =>
      this.answerOf(request([...ids], urls), timeoutMs).pipe(
        map((record) => {
          const answers = new Map(Object.entries(record ?? {}));
          return new Map(ids.map((id) => [id, answers.get(id) ?? null]));
        }),
      );
    return ask(channelIds, sourceUrls).pipe(
      switchMap((answers) => {
        const missing = channelIds.filter((id) => answers.get(id) === null);
        if (missing.length === 0 || fallbackUrls.length === 0) return of(answers);
        return ask(missing, fallbackUrls).pipe(
          map((more) => new Map([...answers, ...more])),
          catchError((error: unknown) => {
            this.logger.error(fallbackFailure, error);
            return of(answers);
          }),
        );
      }),
    );
  }

  /** The first programme of a channel that is on at this moment. */
  currentProgram(programs: readonly EpgProgram[] | null): CurrentProgram {
    const nowMs = this.clockMs();
    const isOn = ({ start, stop }: EpgProgram): boolean =>
      Date.parse(start) <= nowMs && nowMs <= Date.parse(stop);
    return normalizeProgramTimes(programs ?? []).find(isOn) ?? null;
  }
}
