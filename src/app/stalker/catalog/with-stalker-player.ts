import { inject } from '@angular/core';
import { signalStoreFeature, type, withMethods } from '@ngrx/signals';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaylistMeta, PortalItemEntry } from '~common/playlists/playlist';
import { readFlag } from '~common/portals/fields';
import { firstText } from '~common/text/loose-values';
import { createLogger } from '~/core/logging/logger';
import { CollectionSourcesService } from '~/library/collections/collection-sources.service';
import { HistoryGate } from '~/library/history/history-gate';
import { stalkerItemPlace } from '~/library/parental-lock/item-lock';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import type { PlaybackUse } from '~/portal/film/shown-film';
import { toStalkerEntry } from '../items/stalker-catalog-items';
import { stalkerNumericId } from '../items/stalker-ids';
import type { StalkerCatalogItem, StalkerChannel } from '../items/stalker-records';
import { hasStalkerLinkFlags, type StalkerLinkFlags } from '../protocol/stalker-command-url';
import {
  fetchStalkerMovieFileId,
  fetchStalkerMovieFiles,
  needsStalkerMovieFileLookup,
  resolveStalkerLink,
  type StalkerMovieFile,
} from '../protocol/stalker-links';
import type { StalkerContentType, StalkerRequestDeps } from '../protocol/stalker-request';
import { stalkerStreamRequest } from '../protocol/stalker-stream-headers';
import { StalkerSession } from '../session/stalker-session';

/** A film or an episode to play. */
export interface StalkerVodRequest {
  /** The film or the series. */
  item: StalkerCatalogItem;
  /** That of an episode or season; else the item's own. */
  cmd?: string;
  /** One of `loadMovieFiles`; else the first. */
  fileId?: string;
  /** As shown in the player and in the history. */
  title?: string;
  thumbnail?: string | null;
  episode?: {
    /** Within what the command plays. */
    number: number;
    /** Under which the position is kept. */
    key: number;
  };
  /** In seconds. */
  startTime?: number;
  /** A download asks for its address itself when it begins, so it can wait for a portal that is down. */
  use?: PlaybackUse;
}

interface OpenPortal {
  state: { currentPlaylist: PlaylistMeta | undefined; selectedContentType: StalkerContentType };
  props: { _requests: StalkerRequestDeps };
}

/**
 * Makes streams of the portal's items. Each call asks for a new address, since portals let them expire. Rejects with
 * the portal's own words, or with "nothing_to_play". Films and episodes that really play get into the history.
 */
export function withStalkerPlayer() {
  return signalStoreFeature(
    { state: type<OpenPortal['state']>(), props: type<OpenPortal['props']>() },
    withMethods((store) => {
      const session = inject(StalkerSession);
      const gate = inject(HistoryGate);
      const playlists = inject(PlaylistsService);
      const sources = inject(CollectionSourcesService);
      const logger = createLogger('withStalkerPlayer');

      const openPortal = (cmd: string | undefined): { playlist: PlaylistMeta; cmd: string } => {
        const playlist = store.currentPlaylist();
        if (!playlist?.portalUrl || !playlist.macAddress || !cmd) throw new Error('nothing_to_play');
        return { playlist, cmd };
      };

      /** Where streams of the portal come from, as far as it is known. */
      const streamHostOf = ({ _id, portalUrl = '' }: PlaylistMeta): string =>
        new URL('/', store._requests.connections?.streamOfPortal(_id) ?? portalUrl).href;

      const record = async ({ _id }: PlaylistMeta, entry: PortalItemEntry): Promise<void> => {
        const stored = await playlists.addPortalRecentlyViewed(_id, entry);
        sources.publish(stored, 'recentlyViewed');
      };

      const liveEntryOf = (channel: StalkerChannel, type: 'itv' | 'radio'): PortalItemEntry => {
        const title = firstText(channel.o_name, channel.name, channel.title);
        return toStalkerEntry({ ...channel, title, cover: firstText(channel.logo, channel.cover) }, type);
      };

      const resolveLive = async (
        channel: StalkerChannel,
        type: 'itv' | 'radio',
        linkFlags: StalkerLinkFlags,
      ): Promise<ResolvedPlayback> => {
        // Some portals also list what the user could subscribe to.
        if (!channel.cmd && channel['open'] !== undefined && !readFlag(channel['open']))
          throw new Error('access_denied');
        const { playlist, cmd } = openPortal(channel.cmd);
        const streamUrl = await resolveStalkerLink(store._requests, {
          playlist,
          selectedContentType: type,
          cmd,
          linkFlags,
        });
        const portalItem = liveEntryOf(channel, type);
        return {
          streamUrl,
          title: firstText(channel.o_name, channel.name, channel.title),
          thumbnail: firstText(channel.logo, channel.cover) || null,
          isLive: true,
          ...stalkerStreamRequest(playlist, session.getCachedToken(playlist._id), streamUrl),
          place: stalkerItemPlace(playlist._id, portalItem),
          portalItem,
          portalLink: { cmd, type },
        };
      };

      return {
        /** The forms in which the portal has a film. None where its command tells the only one. */
        async loadMovieFiles(item: StalkerCatalogItem): Promise<StalkerMovieFile[]> {
          const playlist = store.currentPlaylist();
          if (!playlist || !needsStalkerMovieFileLookup(item, item.cmd)) return [];
          return fetchStalkerMovieFiles(store._requests, playlist, item.id, { background: true });
        },
        async resolveVodPlayback(request: StalkerVodRequest): Promise<ResolvedPlayback> {
          const {
            item,
            title = item.info.name,
            thumbnail = item.info.movie_image,
            episode,
            startTime,
          } = request;
          const { playlist, cmd } = openPortal(request.cmd || item.cmd);
          const type = store.selectedContentType();
          const fileId = needsStalkerMovieFileLookup(item, cmd)
            ? (request.fileId ?? (await fetchStalkerMovieFileId(store._requests, playlist, item.id)))
            : undefined;
          const portalLink = {
            cmd: fileId === undefined ? cmd : `/media/file_${fileId}.mpg`,
            series: episode?.number,
          };
          const isDownload = request.use === 'download';
          const streamUrl = isDownload
            ? streamHostOf(playlist)
            : await resolveStalkerLink(store._requests, {
                playlist,
                selectedContentType: type,
                ...portalLink,
                linkFlags: item as StalkerLinkFlags,
              });
          const entry = () => toStalkerEntry({ ...item, cmd, title, cover: thumbnail ?? '' }, type);
          if (!isDownload) {
            gate.defer({ streamUrls: [streamUrl] }, () => {
              record(playlist, entry()).catch((error: unknown) =>
                logger.error('Failed to record a recently viewed item:', error),
              );
            });
          }
          const id = stalkerNumericId(item.id);
          const contentInfo = episode
            ? {
                contentType: 'episode' as const,
                contentXtreamId: episode.key,
                seriesXtreamId: id ?? 0,
              }
            : id !== null && { contentType: 'vod' as const, contentXtreamId: id };
          return {
            streamUrl,
            title,
            thumbnail,
            isLive: false,
            startTime,
            ...stalkerStreamRequest(playlist, session.getCachedToken(playlist._id), streamUrl),
            ...(contentInfo && { contentInfo: { playlistId: playlist._id, ...contentInfo } }),
            place: stalkerItemPlace(playlist._id, entry()),
            portalItem: entry(),
            portalLink,
          };
        },
        /** To be called once the channel or station has played, whatever is open by then. */
        liveRecorderOf(channel: StalkerChannel): () => Promise<void> {
          const playlist = store.currentPlaylist();
          const type = store.selectedContentType() === 'radio' ? 'radio' : 'itv';
          return async () => {
            if (playlist) await record(playlist, liveEntryOf(channel, type));
          };
        },
        resolveItvPlayback(channel: StalkerChannel): Promise<ResolvedPlayback> {
          return resolveLive(channel, 'itv', channel as StalkerLinkFlags);
        },
        /** Stations often come with an address that works as it is, and with nothing that says so. */
        resolveRadioPlayback(channel: StalkerChannel): Promise<ResolvedPlayback> {
          const flags = channel as StalkerLinkFlags;
          const direct = { use_http_tmp_link: '0', use_load_balancing: '0' };
          return resolveLive(channel, 'radio', hasStalkerLinkFlags(flags) ? flags : direct);
        },
      };
    }),
  );
}
