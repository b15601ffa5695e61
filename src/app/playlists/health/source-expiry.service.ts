/*
 * Collects the end dates of subscriptions into a map by source id, which is held in a signal. A
 * refresh first drops the sources that are gone, then loads the others side by side and publishes
 * each answer as it comes, unless a newer refresh has begun. Loading prefers the host's check of
 * the source where there is one; otherwise Xtream servers are asked directly and Stalker portals
 * are looked up in their stored record.
 */
import { inject, Injectable, Injector, signal, untracked } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist, isXtreamPlaylist } from '~common/playlists/playlist-kind';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { PlaylistsService } from '../records/playlists.service';
import { PortalStatusService } from '../xtream/portal-status.service';
import type { SourceExpiryFacts } from './source-expiry';
import { SourceHealthService } from './source-health.service';

/**
 * Undefined means that nothing is known, and makes publish remove the entry.
 */
type Facts = SourceExpiryFacts | undefined;

/** When the subscriptions of the shown sources end. What can't be found out has no entry. */
@Injectable({ providedIn: 'root' })
export class SourceExpiryService {
  private readonly runtime = inject(RuntimeService);
  private readonly statuses = inject(PortalStatusService);
  private readonly playlists = inject(PlaylistsService);
  /**
   * Gets the health service at the time of need, so that it isn't created from here where sources
   * can't be checked.
   */
  private readonly injector = inject(Injector);

  private readonly refreshes = createLatestRequestTracker();
  /** From the records of Stalker portals, which change when the portal was asked anew. */
  private readonly storedFacts = new Map<string, { fingerprint: string; facts: Facts }>();

  /**
   * The map is replaced and never changed in place, because a signal tells a change by identity.
   */
  private readonly known = signal<ReadonlyMap<string, SourceExpiryFacts>>(new Map());
  /** By source. */
  readonly facts = this.known.asReadonly();

  /** Finds out about these sources and forgets all others. An effect that calls this follows nothing of it. */
  refresh(playlists: readonly PlaylistMeta[]): Promise<void> {
    // findOut reads the known facts before its first await. Without this, a calling effect would
    // depend on them and run again after each answer.
    return untracked(() => this.findOut(playlists));
  }

  private async findOut(playlists: readonly PlaylistMeta[]): Promise<void> {
    const refresh = this.refreshes.start();
    const shown = new Set(playlists.map(({ _id }) => _id));
    // Runs before anything is awaited, so sources that are gone vanish at once, while those still
    // shown keep their old facts until the new ones arrive. The loop walks the old map, as publish
    // puts a copy in its place.
    for (const id of this.known().keys()) {
      if (!shown.has(id)) this.publish(id, undefined);
    }
    await Promise.all(
      playlists.map(async (playlist) => {
        // A failure counts as nothing known. It costs this source its entry but doesn't reject the
        // refresh for the others.
        const facts = await this.load(playlist).catch(() => undefined);
        if (this.refreshes.isLatest(refresh)) this.publish(playlist._id, facts);
      }),
    );
  }

  private publish(id: string, facts: Facts): void {
    // Holds for facts remembered from a record, which are the same object each time, and for a
    // source that had no entry and gets none.
    if (this.known().get(id) === facts) return;
    const known = new Map(this.known());
    if (facts) known.set(id, facts);
    else known.delete(id);
    this.known.set(known);
  }

  private async load(playlist: PlaylistMeta): Promise<Facts> {
    const isXtream = isXtreamPlaylist(playlist);
    if (!isXtream && !isStalkerPlaylist(playlist)) return undefined;
    if (this.runtime.supportsSourceHealth) {
      const { state, expiresAtSeconds } = await this.injector.get(SourceHealthService).check(playlist);
      const reportedExpired = state === 'expired';
      if (expiresAtSeconds || reportedExpired) {
        return { expiresAtSeconds: expiresAtSeconds ?? null, reportedExpired };
      }
      // The check has already asked the Xtream server. A Stalker portal may still have a date in
      // its record.
      if (isXtream) return undefined;
    }
    return isXtream ? this.askXtreamServer(playlist) : this.readStalkerAccount(playlist);
  }

  private async askXtreamServer({
    serverUrl = '',
    username = '',
    password = '',
    userAgent,
  }: PlaylistMeta): Promise<Facts> {
    const { status, expiresAtSeconds } = await this.statuses.checkPortalStatusDetails(
      serverUrl,
      username,
      password,
      { userAgent },
    );
    // An expired account is reported even without a date; an unreachable server says nothing
    // either way.
    return status === 'unavailable' ? undefined : { expiresAtSeconds, reportedExpired: status === 'expired' };
  }

  private async readStalkerAccount({ _id, updateDate, importDate }: PlaylistMeta): Promise<Facts> {
    // The facts are read again once this date differs. With neither date it is an empty string,
    // and the first reading stays for the life of the service.
    const fingerprint = String(updateDate ?? importDate ?? '');
    const stored = this.storedFacts.get(_id);
    // Compares the fingerprint and not the facts, since "no date" is remembered as well.
    if (stored?.fingerprint === fingerprint) return stored.facts;
    const [record, { normalizeStalkerAccountInfo }] = await Promise.all([
      this.playlists.getPlaylistById(_id),
      import('~/stalker/account/stalker-account-record'),
    ]);
    const expiresAtSeconds = normalizeStalkerAccountInfo(record?.stalkerAccountInfo)?.expireDate;
    // A date in the past isn't marked as expired here; whoever reads the facts has to compare it
    // with the time.
    const facts = expiresAtSeconds ? { expiresAtSeconds, reportedExpired: false } : undefined;
    // Reached only when the record could be read, so a failed read is tried again at the next
    // refresh.
    this.storedFacts.set(_id, { fingerprint, facts });
    return facts;
  }
}
