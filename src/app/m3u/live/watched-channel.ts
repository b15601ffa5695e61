/*
 * Supplies the M3U side of the shared WatchedChannel: which channels may be watched, where each
 * one plays, and how its stream, archive address and history entry are made. Channels flow from
 * the store through three stages, each a signal built on the one before: all of them, those the
 * parental lock allows, and those left after the user's hidden groups. The overridden methods are
 * hooks for the base class, which holds the chosen channel. Building the playback is a plain
 * function outside the class, so it needs no injector.
 */
import { computed, inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import { parseKodiDrm } from '~common/playlists/kodi-drm';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import type { LastWatchedChannel } from '~/core/startup/last-watched-channel';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { type ChannelForm, WatchedChannel } from '~/player/live/watched-channel';
import { buildPlaybackSessionKey, type PlaybackSessionKey } from '~/player/playback/playback-session-key';
import { ChannelArchive } from '~/playlists/channels/channel-archive.service';
import { isDashChannel, isMovieChannel, isRadioChannel, isVodChannel } from '~common/playlists/channel-kind';
import { channelPlace, resolveChannelRequestHeaders } from '~/playlists/records/channel-requests';
import { selectChannels, selectChannelsLoading } from '~/playlists/store/playlist.selectors';
import { withheldGroupTitles, withoutHiddenGroups } from '../withheld-groups';
import { M3uLiveHistory } from './live-history';

/** Where a channel plays: a movie on a page of its own, the others below the list or in mpv and VLC. */
export type ChannelPlace = 'movie' | 'radio' | 'inline' | 'external';

/**
 * One shared array, so that repeated loading yields the same reference and signals that depend on
 * it see no change.
 */
const NO_CHANNELS: readonly M3uChannel[] = [];

/** What the live page can watch, and what it watches. Channels that the parental lock withholds are neither. */
@Injectable()
export class M3uWatchedChannel extends WatchedChannel<M3uChannel> {
  private readonly store = inject(Store);
  private readonly metadata = inject(TmdbEnrichmentService);
  private readonly context = inject(PlaylistContextService);
  private readonly archive = inject(ChannelArchive);
  private readonly recent = inject(M3uLiveHistory);

  readonly playlistId = this.context.resolvedPlaylistId;
  readonly playlist = this.context.activePlaylist;
  readonly isLoading = this.store.selectSignal(selectChannelsLoading);
  private readonly stored = this.store.selectSignal(selectChannels);

  /** As the list has them, withheld ones too. Until a list is read, the store still has the one before. */
  readonly allChannels = computed(() => (this.isLoading() ? NO_CHANNELS : this.stored()));
  private readonly withheld = computed(() => withheldGroupTitles(this.lock, this.playlistId()));
  /**
   * With nothing withheld the stored array itself is passed on, which spares a copy of a long list
   * and keeps its identity.
   */
  readonly channels = computed(() => {
    const channels = this.allChannels();
    return this.withheld().size === 0 ? channels : channels.filter((channel) => this.isAllowed(channel));
  });

  /** Without the groups that the user has hidden. */
  readonly listed = computed(() => withoutHiddenGroups(this.channels(), this.playlist()));

  /**
   * Null while no channel is chosen.
   */
  readonly place = computed(() => {
    const channel = this.channel();
    return channel && this.placeOf(channel);
  });

  /**
   * The lock works on whole groups, matched by their exact title.
   */
  isAllowed({ group }: M3uChannel): boolean {
    return !this.withheld().has(group.title);
  }

  /**
   * The order decides. Radio comes first and so never goes to an external player. A movie gets its
   * page only while the details setting and the metadata service are both on; otherwise it is
   * treated like any other channel. With VLC chosen, a radio channel gives "radio", a movie with
   * details "movie" and a plain channel "external".
   */
  placeOf(channel: M3uChannel): ChannelPlace {
    if (isRadioChannel(channel)) return 'radio';
    if (this.settings.m3uVodDetails() && this.metadata.isEnabled() && isMovieChannel(channel)) return 'movie';
    return this.isForPage(channel) ? 'inline' : 'external';
  }

  /**
   * Made of the list and the channel id, not the address, so an entry that gets a new address
   * keeps its key.
   */
  protected sessionKeyOf({ id: contentId }: M3uChannel): PlaybackSessionKey {
    return buildPlaybackSessionKey({ kind: 'live', sourceId: this.playlistId() ?? '', contentId });
  }

  /**
   * Radio is asked first here too: a radio channel with a DASH address counts as radio.
   */
  protected formOf(channel: M3uChannel): ChannelForm {
    if (isRadioChannel(channel)) return 'radio';
    return isDashChannel(channel) ? 'dash' : 'other';
  }

  /**
   * Nothing is awaited; being async fits the promise of the base class and turns an error while
   * building into a rejection.
   */
  protected async findStream(channel: M3uChannel): Promise<ResolvedPlayback> {
    return buildChannelPlayback(channel, this.playlist());
  }

  protected async findProgram(channel: M3uChannel, program: EpgProgram): Promise<string | null> {
    return this.archive.addressOf(channel, program);
  }

  protected recorderOf(channel: M3uChannel): () => Promise<void> {
    // Read when the recorder is made and not when it runs, so a late entry still goes to the list
    // the channel was chosen from, even if another one is open by then. Without a list nothing is
    // recorded.
    const playlistId = this.playlistId();
    return async () => {
      if (playlistId) await this.recent.record(playlistId, channel);
    };
  }

  protected lastWatched(channel: M3uChannel): LastWatchedChannel | null {
    const sourceId = this.playlistId();
    // Radio channels are not remembered as last watched, nor is a channel without a list.
    if (!sourceId || isRadioChannel(channel)) return null;
    return { provider: 'playlists', sourceId, contentId: channel.id };
  }

  /** The list may have been read again. */
  protected override isOutdated(watched: M3uChannel, chosen: M3uChannel): boolean {
    // A list that was read again brings new objects for the same entries, so comparing objects
    // would restart a running channel for nothing. Only another address counts.
    return watched.url !== chosen.url;
  }
}

/** What players need for a channel. */
export function buildChannelPlayback(channel: M3uChannel, playlist: PlaylistMeta | null): ResolvedPlayback {
  const { 'user-agent': userAgent, referer, origin } = resolveChannelRequestHeaders(channel, playlist);
  // The parameters are appended as they stand, so they have to bring their own question mark or
  // ampersand.
  const streamUrl = channel.url + channel.epgParams;
  // A name of blanks falls through to the tvg name and then to the address, so there is a title
  // whenever one of them has text. An empty logo becomes null. Keys already on the channel win;
  // the raw entry is parsed only without them.
  return {
    streamUrl,
    title: channel.name.trim() || channel.tvg.name || streamUrl,
    thumbnail: channel.tvg.logo || null,
    isLive: !isVodChannel(channel),
    userAgent,
    referer,
    origin,
    drm: channel.drm ?? parseKodiDrm(channel.raw),
    place: channelPlace(channel, playlist),
  };
}
