/*
 * Puts together what a player needs to open a channel, film or episode of the open source. The
 * public getters share playbackOf, which waits for the credentials and the title's place and then
 * calls the getter's own function for the address. Each getter adds what is particular to its
 * kind, and a null from playbackOf passes through unchanged. No result is kept in the store.
 */
import { inject, type Signal } from '@angular/core';
import { signalStoreFeature, type, withMethods } from '@ngrx/signals';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamCredentials, XtreamEpisode, XtreamVodInfo } from '~common/portals/xtream-answers';
import type { XtreamContentRow, XtreamPlaylistRecord } from '~common/portals/xtream-records';
import { XtreamDataSource, type XtreamPlace } from '~/playlists/xtream/xtream-data-source';
import { XtreamUrlService } from '~/playlists/xtream/xtream-url.service';
import { isRadioStation } from './catalog-list';

type Title = Pick<
  XtreamContentRow,
  'type' | 'xtream_id' | 'category_id' | 'more_categories' | 'title' | 'poster_url'
>;

/** What players need for the titles of the open source. Null when there is no address for one. */
export function withPlayer() {
  return signalStoreFeature(
    {
      state: type<{ currentPlaylist: XtreamPlaylistRecord | null }>(),
      props: type<{ playlistId: Signal<string | null> }>(),
      methods: type<{ getStreamCredentials(): Promise<XtreamCredentials | null> }>(),
    },
    withMethods((store) => {
      const urls = inject(XtreamUrlService);
      const dataSource = inject(XtreamDataSource);

      /** By this the parental lock finds the title again. */
      const placeOf = (title: Title): Promise<XtreamPlace> =>
        dataSource.placeOf(store.playlistId() ?? '', title);

      // The address is passed as a function because the credentials it needs are known only after
      // waiting. Without credentials the function is not called and the result is null.
      async function playbackOf(
        title: Title,
        addressOf: (account: XtreamCredentials) => string,
      ): Promise<ResolvedPlayback | null> {
        // Read before waiting, so that its id can be compared with the source open afterwards.
        // With no source open, the id is undefined and never equals playlistId, which gives null
        // as well.
        const playlist = store.currentPlaylist();
        const [account, place] = await Promise.all([store.getStreamCredentials(), placeOf(title)]);
        const streamUrl = account && addressOf(account);
        // Another source may have been opened meanwhile.
        if (!streamUrl || playlist?.id !== store.playlistId()) return null;
        const { userAgent, referrer: referer, origin } = playlist ?? {};
        const { title: name, poster_url: thumbnail } = title;
        return {
          streamUrl,
          title: name,
          thumbnail,
          isLive: title.type === 'live',
          userAgent,
          referer,
          origin,
          place,
        };
      }

      return {
        placeOf,
        async getLivePlayback(channel: Title): Promise<ResolvedPlayback | null> {
          // Filled while playbackOf asks for the main address, since both addresses need the same
          // credentials. If that function is not called, playback is null too and this is not
          // used.
          let liveAutoTsUrl: string | undefined;
          const playback = await playbackOf(channel, (account) => {
            liveAutoTsUrl = urls.constructAutoLiveTsUrl(account, channel.xtream_id);
            // A station sends sound as it is, whatever ending its address has.
            const format = isRadioStation(channel) ? 'ts' : undefined;
            return urls.constructLiveUrl(account, channel.xtream_id, format);
          });
          return playback && { ...playback, liveAutoTsUrl };
        },
        /** The details name the file; without them the film's entry in the catalogue does. */
        async getMoviePlayback(film: Title, details: XtreamVodInfo): Promise<ResolvedPlayback | null> {
          const playback = await playbackOf(film, (account) => urls.constructVodUrl(account, details));
          const { xtream_id: contentXtreamId } = film;
          // Read after the waiting; where playback is not null, playbackOf has compared it with
          // the source at the start.
          const playlistId = store.playlistId() ?? '';
          return (
            playback && { ...playback, contentInfo: { playlistId, contentXtreamId, contentType: 'vod' } }
          );
        },
        async getEpisodePlayback(series: Title, episode: XtreamEpisode): Promise<ResolvedPlayback | null> {
          // The series is passed as the title, so name, picture and place are those of the series.
          // The episode itself gives the address and the contentInfo.
          const playback = await playbackOf(series, (account) => urls.constructEpisodeUrl(account, episode));
          // Season and episode numbers may come as text: "3" becomes 3, and what is missing or not
          // a number becomes 0.
          const contentInfo = {
            playlistId: store.playlistId() ?? '',
            contentXtreamId: Number(episode.id),
            contentType: 'episode',
            seriesXtreamId: series.xtream_id,
            seasonNumber: Number(episode.season) || 0,
            episodeNumber: Number(episode.episode_num) || 0,
          } as const;
          return playback && { ...playback, contentInfo };
        },
      };
    }),
  );
}
