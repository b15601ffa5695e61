import { computed, effect, inject, Injectable, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import type { ResolvedPlayback } from '~common/playback-records';
import { parseKodiDrm } from '~common/playlists/kodi-drm';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import { isDashUrl } from '~/core/text/stream-container';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import {
  isDashChannel,
  isMovieChannel,
  isRadioChannel,
  isVodChannel,
} from '~/playlists/channels/channel-kind';
import { channelPlace, resolveChannelRequestHeaders } from '~/playlists/records/channel-requests';
import { ChannelActions } from '~/playlists/store/playlist.actions';
import {
  selectActiveChannel,
  selectActiveEpgProgram,
  selectActivePlaybackUrl,
  selectChannels,
  selectChannelsLoading,
} from '~/playlists/store/playlist.selectors';
import { withheldGroupTitles, withoutHiddenGroups } from '../withheld-groups';

/** Where a channel plays: a movie on a page of its own, the others below the list or in mpv and VLC. */
export type ChannelPlace = 'movie' | 'radio' | 'inline' | 'external';

const NO_CHANNELS: readonly M3uChannel[] = [];

/** What the live page can watch, and what it watches. Channels that the parental lock withholds are neither. */
@Injectable()
export class M3uWatchedChannel {
  private readonly store = inject(Store);
  private readonly settings = inject(SettingsStore);
  private readonly lock = inject(ParentalLockService);
  private readonly metadata = inject(TmdbEnrichmentService);
  private readonly context = inject(PlaylistContextService);

  readonly playlistId = this.context.resolvedPlaylistId;
  readonly playlist = this.context.activePlaylist;
  readonly isLoading = this.store.selectSignal(selectChannelsLoading);
  private readonly stored = this.store.selectSignal(selectChannels);
  private readonly active = this.store.selectSignal(selectActiveChannel);

  /** As the list has them, withheld ones too. Until a list is read, the store still has the one before. */
  readonly allChannels = computed(() => (this.isLoading() ? NO_CHANNELS : this.stored()));
  private readonly withheld = computed(() => withheldGroupTitles(this.lock, this.playlistId()));
  readonly channels = computed(() => {
    const channels = this.allChannels();
    return this.withheld().size === 0 ? channels : channels.filter((channel) => this.isAllowed(channel));
  });

  /** Without the groups that the user has hidden. */
  readonly listed = computed(() => withoutHiddenGroups(this.channels(), this.playlist()));

  readonly channel = computed(() => {
    const channel = this.active();
    return channel && this.isAllowed(channel) ? channel : null;
  });
  readonly place = computed(() => {
    const channel = this.channel();
    return channel && this.placeOf(channel);
  });
  readonly sessionKey = computed(() => {
    const [sourceId, contentId] = [this.playlistId(), this.channel()?.id];
    return sourceId && contentId ? buildPlaybackSessionKey({ kind: 'live', sourceId, contentId }) : '';
  });

  /** The address in the archive while an earlier programme plays. */
  readonly archiveUrl = this.store.selectSignal(selectActivePlaybackUrl);
  private readonly archivedProgram = this.store.selectSignal(selectActiveEpgProgram);
  /** Another record each time that the user chooses a channel, or an earlier programme of it. */
  readonly choice = computed(() => this.archivedProgram() ?? this.channel());
  /** Stays the same object while nothing of it changes: players start anew for another one. */
  readonly playback = computed(
    () => {
      const channel = this.channel();
      return channel && buildChannelPlayback(channel, this.archiveUrl(), this.playlist());
    },
    { equal: hasSameContent },
  );
  /** Not every player plays DASH. Null for the one that the user has set. */
  readonly playerOverride = computed(() => {
    if (!isDashUrl(this.playback()?.streamUrl)) return null;
    return this.settings.player() === 'artplayer' ? 'artplayer' : 'html5';
  });

  constructor() {
    // The lock may close while a channel plays.
    effect(() => {
      if (this.active() && !this.channel()) untracked(() => this.stop());
    });
  }

  isAllowed({ group }: M3uChannel): boolean {
    return !this.withheld().has(group.title);
  }

  placeOf(channel: M3uChannel): ChannelPlace {
    if (isRadioChannel(channel)) return 'radio';
    if (this.settings.m3uVodDetails() && this.metadata.isEnabled() && isMovieChannel(channel)) return 'movie';
    return this.playsInPage(channel) ? 'inline' : 'external';
  }

  /** False for a channel, or a movie with a page of its own, that mpv or VLC plays. */
  playsInPage(channel: M3uChannel): boolean {
    if (isRadioChannel(channel)) return true;
    const player = this.settings.player();
    return (player !== 'mpv' && player !== 'vlc') || isDashChannel(channel);
  }

  /** Opens mpv or VLC too, where they are to play the channel. */
  play(channel: M3uChannel): void {
    this.store.dispatch(ChannelActions.setActiveChannel({ channel, startPlayback: true }));
  }

  stop(): void {
    this.store.dispatch(ChannelActions.resetActiveChannel());
  }
}

/** What a player in the page needs for a channel, or for an earlier programme at the given address. */
export function buildChannelPlayback(
  channel: M3uChannel,
  archiveUrl: string | null,
  playlist: PlaylistMeta | null,
): ResolvedPlayback {
  const { 'user-agent': userAgent, referer, origin } = resolveChannelRequestHeaders(channel, playlist);
  const streamUrl = archiveUrl ?? channel.url + channel.epgParams;
  return {
    streamUrl,
    title: channel.name.trim() || channel.tvg.name || streamUrl,
    thumbnail: channel.tvg.logo || null,
    isLive: archiveUrl === null && !isVodChannel(channel),
    userAgent,
    referer,
    origin,
    drm: channel.drm ?? parseKodiDrm(channel.raw),
    place: channelPlace(channel, playlist),
  };
}
