/*
 * Builds the live address of an Xtream channel from the login in its playlist, and fetches its
 * programmes from the account. For playing, the login is first completed with the formats that the
 * account allows, while the programme methods use it as it stands. The short guide request serves
 * as long as no offset is set; otherwise the next programmes are picked out of the full guide.
 * Without a login or a channel id, playing rejects and the programme methods give an empty list.
 */
import { inject, Injectable } from '@angular/core';
import type { ContentPlace } from '~common/content-place';
import type { EpgProgram } from '~common/guide-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import { upcomingEpgEntries } from '~/core/epg/epg-entries';
import { SettingsStore } from '~/core/settings/settings.store';
import { toEpgProgram } from '~/epg/previews/epg-listing-programs';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import { XtreamAccounts } from '~/playlists/xtream/xtream-accounts.service';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { XtreamUrlService } from '~/playlists/xtream/xtream-url.service';
import type { LiveItemDetail, PortalChannelResolver } from './channel-resolver';

/**
 * Used both as the size of the short request and as the limit when picking from the full guide.
 */
const NEXT_PROGRAMS = 5;

/** Channels of Xtream accounts, which need not be open. */
@Injectable({ providedIn: 'root' })
export class XtreamChannelResolver implements PortalChannelResolver {
  private readonly dataSource = inject(XtreamDataSource);
  private readonly api = inject(XtreamApiService);
  private readonly urls = inject(XtreamUrlService);
  private readonly settings = inject(SettingsStore);
  private readonly accounts = inject(XtreamAccounts);

  async resolve(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<LiveItemDetail> {
    const { xtreamId, name: title, logo } = item;
    // Neither needs the other's result, so they run at the same time, and a failure of either one
    // rejects the whole call.
    const [account, place] = await Promise.all([this.streamAccountOf(playlist), this.placeOf(item)]);
    const streamUrl = account && xtreamId !== undefined && this.urls.constructLiveUrl(account, xtreamId);
    // Covers a missing login, a missing id and an address that could not be built. Past this point
    // both account and id are certain, which the second address below relies on.
    if (!streamUrl) throw new Error('nothing_to_play');
    const { userAgent, referrer: referer, origin } = playlist;
    return {
      playback: {
        streamUrl,
        title,
        thumbnail: logo || null,
        isLive: true,
        userAgent,
        referer,
        origin,
        place,
        liveAutoTsUrl: this.urls.constructAutoLiveTsUrl(account, xtreamId),
      },
      channel: null,
    };
  }

  guideKeyOf({ epgChannelId }: UnifiedCollectionItem): string {
    return epgChannelId?.trim() ?? '';
  }

  chosenNameOf({ xtreamId }: UnifiedCollectionItem): number | undefined {
    // A number, unlike the text id of Stalker channels. Undefined means that no chosen guide
    // channel is looked up.
    return xtreamId;
  }

  /** A portal counts from its own "now", so with an offset all of its guide is needed. */
  async nextPrograms(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]> {
    const [account, offset] = [xtreamAccountOf(playlist), this.settings.resolvedEpgOffsetMinutes()];
    if (!account || !item.xtreamId) return [];
    // With an offset of 60, say, the full guide is fetched and upcomingEpgEntries gets that offset
    // and a limit of 5. With 0, the five entries of the short request are used as they come.
    if (offset !== 0)
      return upcomingEpgEntries(await this.allPrograms(item, playlist), offset, NEXT_PROGRAMS);
    const options = { suppressErrorLog: true };
    const listings = await this.api.getShortEpg(account, item.xtreamId, NEXT_PROGRAMS, options);
    return listings.map(toEpgProgram);
  }

  /**
   * Nothing to ask with gives an empty list, whereas a failed request rejects and is left to the
   * caller.
   */
  async allPrograms({ xtreamId }: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]> {
    const account = xtreamAccountOf(playlist);
    if (!account || !xtreamId) return [];
    return (await this.api.getFullEpg(account, xtreamId, { suppressErrorLog: true })).map(toEpgProgram);
  }

  /** With the formats that the account allows. Null without a login. */
  async streamAccountOf(playlist: PlaylistMeta): Promise<XtreamCredentials | null> {
    // Stays apart from the programme methods so that they need not wait for the account's formats.
    const account = xtreamAccountOf(playlist);
    return account && this.accounts.complete(account);
  }

  private async placeOf({ playlistId, xtreamId, categoryId }: UnifiedCollectionItem): Promise<ContentPlace> {
    // The place found in the data source goes first. The category saved with the item is used only
    // when nothing was found, with 0 where the item has none.
    const listed = await this.dataSource.findPlace(playlistId, 'live', xtreamId ?? 0);
    return listed ?? this.dataSource.placeOf(playlistId, { type: 'live', category_id: categoryId ?? 0 });
  }
}
