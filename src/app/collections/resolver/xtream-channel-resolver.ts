import { inject, Injectable } from '@angular/core';
import type { ContentPlace } from '~common/content-place';
import type { EpgProgram } from '~common/guide-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import { withTimeLimit } from '~/core/async/time-limit';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { upcomingEpgEntries, xtreamEpgMappingKey } from '~/core/epg/epg-entries';
import { createLogger } from '~/core/logging/logger';
import { portalTimeZone } from '~/core/portals/portal-time';
import { SettingsStore } from '~/core/settings/settings.store';
import { toEpgProgram } from '~/epg/previews/epg-listing-programs';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { readAllowedFormats } from '~/playlists/xtream/stream-addresses';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { XtreamUrlService } from '~/playlists/xtream/xtream-url.service';
import { toProviderCategoryId } from '~/xtream/category-ids';
import type { LiveItemDetail, PortalChannelResolver } from './channel-resolver';

const NEXT_PROGRAMS = 5;
/** A stream is not kept waiting longer for what the server says of the account. */
const LONGEST_WAIT_MS = 3000;

type ServerFacts = Pick<XtreamCredentials, 'allowedOutputFormats' | 'serverTimezone'>;

/** Channels of Xtream accounts, which need not be open. */
@Injectable({ providedIn: 'root' })
export class XtreamChannelResolver implements PortalChannelResolver {
  private readonly dataSource = inject(XtreamDataSource);
  private readonly api = inject(XtreamApiService);
  private readonly urls = inject(XtreamUrlService);
  private readonly settings = inject(SettingsStore);
  private readonly runtime = inject(RuntimeService);
  private readonly logger = createLogger('XtreamChannelResolver');
  /** By login. */
  private readonly facts = new Map<string, Promise<ServerFacts>>();

  async resolve(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<LiveItemDetail> {
    const { xtreamId, name: title, logo } = item;
    const [account, place] = await Promise.all([this.streamAccountOf(playlist), this.placeOf(item)]);
    const streamUrl = account && xtreamId !== undefined && this.urls.constructLiveUrl(account, xtreamId);
    if (!streamUrl) throw new Error('nothing_to_play');
    const { userAgent, referrer: referer, origin } = playlist;
    return {
      playback: {
        ...{ streamUrl, title, thumbnail: logo || null, isLive: true, userAgent, referer, origin, place },
        liveAutoTsUrl: this.urls.constructAutoLiveTsUrl(account, xtreamId),
      },
      channel: null,
    };
  }

  guideKeysOf({ playlistId, xtreamId, epgChannelId }: UnifiedCollectionItem): string[] {
    const chosen = xtreamId === undefined ? [] : [xtreamEpgMappingKey(playlistId, xtreamId)];
    return epgChannelId?.trim() ? [...chosen, epgChannelId.trim()] : chosen;
  }

  /** A portal counts from its own "now", so with an offset all of its guide is needed. */
  async nextPrograms(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]> {
    const [account, offset] = [accountOf(playlist), this.settings.resolvedEpgOffsetMinutes()];
    if (!account || !item.xtreamId) return [];
    if (offset !== 0)
      return upcomingEpgEntries(await this.allPrograms(item, playlist), offset, NEXT_PROGRAMS);
    const options = { suppressErrorLog: true };
    const listings = await this.api.getShortEpg(account, item.xtreamId, NEXT_PROGRAMS, options);
    return listings.map(toEpgProgram);
  }

  async allPrograms({ xtreamId }: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]> {
    const account = accountOf(playlist);
    if (!account || !xtreamId) return [];
    return (await this.api.getFullEpg(account, xtreamId, { suppressErrorLog: true })).map(toEpgProgram);
  }

  /** With the formats that the account allows. Null without a login. */
  async streamAccountOf(playlist: PlaylistMeta): Promise<XtreamCredentials | null> {
    const account = accountOf(playlist);
    if (!account) return null;
    const key = JSON.stringify([account.serverUrl, account.username, account.password]);
    const facts = this.facts.get(key) ?? this.askServer(account);
    this.facts.set(key, facts);
    facts.catch(() => this.facts.delete(key));
    try {
      return { ...account, ...(await withTimeLimit(facts, LONGEST_WAIT_MS, 'No answer yet')) };
    } catch (error) {
      this.logger.warn('What the account allows is not known:', error);
      return account;
    }
  }

  private async askServer(account: XtreamCredentials): Promise<ServerFacts> {
    const { user_info, server_info } = await this.api.getAccountInfo(account, { suppressErrorLog: true });
    const allowedOutputFormats = readAllowedFormats(user_info?.allowed_output_formats);
    const serverTimezone = portalTimeZone(server_info);
    return {
      ...(allowedOutputFormats.length > 0 && { allowedOutputFormats }),
      ...(serverTimezone && { serverTimezone }),
    };
  }

  private async placeOf({ playlistId, xtreamId, categoryId }: UnifiedCollectionItem): Promise<ContentPlace> {
    const place = { source: 'xtream', playlistId, type: 'live' } as const;
    if (!this.runtime.supportsPortalActivityStorage) return { ...place, providerCategoryId: categoryId };
    // The desktop database has category ids of its own.
    const [categories, entry] = await Promise.all([
      this.dataSource.getAllCategories(playlistId, 'live'),
      this.dataSource.getContentByXtreamId(xtreamId ?? 0, playlistId, 'live'),
    ]).catch(() => [[], null] as const);
    const providerCategoryId = toProviderCategoryId(categories, categoryId);
    return { ...place, providerCategoryId, moreCategoryIds: entry?.more_categories };
  }
}

function accountOf(playlist: PlaylistMeta): XtreamCredentials | null {
  const { serverUrl, username, password, userAgent, serverTimezone } = playlist;
  return serverUrl && username && password
    ? { serverUrl, username, password, userAgent, serverTimezone }
    : null;
}
