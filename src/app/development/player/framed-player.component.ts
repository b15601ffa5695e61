/*
 * Plays one given stream in the inline player as though it were a film or an episode of an
 * invented series. The stream, the kind and the current episode id are the sources; playback,
 * episode context, metadata, navigation and the up-next list are computed from them. Choosing an
 * up-next episode sets the episode id, and those values follow while the stream address stays the
 * same. A request for the next episode is merely emitted as 'next' and leaves the id alone.
 */
import { Component, computed, input, linkedSignal, output } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PagePlayer } from '~/player/diagnostics/playback-diagnostic';
import {
  buildEpisodeMetadata,
  buildSeriesNavigationState,
  findEpisodeContext,
} from '~/player/episodes/episode-context';
import { buildUpNextEpisodes } from '~/player/episodes/up-next-episodes';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import type { VodSourceEntry } from '~/player/movie-copies/vod-source';
import { sampleCopies } from '../widgets/sample-copies';
import { samplePicture } from '../widgets/samples';
import { PLAYING_EPISODE, SAMPLE_POSITIONS, sampleSeries } from '../widgets/sample-series';

/** The player as a page about a film or a series frames it. Every episode is the same stream. */
@Component({
  selector: 'app-framed-player',
  template: `
    <app-portal-inline-player
      seriesTitle="Harbour Lights"
      [playbackSessionKey]="kind() + episodeId()"
      [playback]="isClosed() ? null : playback()"
      [playerOverride]="player()"
      [episodeMetadata]="metadata()"
      [seriesNavigation]="navigation()"
      [upNextEpisodes]="upNext()"
      [seriesEpisodes]="episodes()"
      [episodePlaybackPositions]="positions"
      [copies]="filmCopies"
      (closed)="isClosed.set(true)"
      (nextEpisodeRequested)="happened.emit('next')"
      (upNextEpisodeSelected)="episodeId.set($event.id); happened.emit('play ' + $event.label)"
    />
  `,
  // As in the frame of such a page.
  styles: ':host { display: block; container: detail / inline-size; }',
  imports: [PortalInlinePlayerComponent],
})
export class FramedPlayerComponent {
  readonly stream = input.required<ResolvedPlayback>();
  readonly kind = input.required<string>();
  readonly copies = input.required<readonly VodSourceEntry[]>();
  readonly startTime = input(0);
  readonly player = input<PagePlayer | null>(null);
  readonly happened = output<string>();

  protected readonly positions = SAMPLE_POSITIONS;
  /**
   * Hands over the input signal itself, not its value: a required input throws when it is read
   * before the parent has set it, as it would be during construction.
   */
  protected readonly filmCopies = sampleCopies(this.copies, (action, id) =>
    this.happened.emit(`${action} ${id}`),
  );
  /**
   * Closing sets this to true, and the template then passes null as playback. Another stream
   * object sets it back to false, even one with equal content, because objects are compared by
   * reference.
   */
  protected readonly isClosed = linkedSignal({ source: this.stream, computation: () => false });
  protected readonly episodeId = linkedSignal({ source: this.stream, computation: () => PLAYING_EPISODE });

  private readonly isSeries = computed(() => this.kind() === 'series');
  /**
   * The stream is spread first so that the fields below win: even a live stream is presented as
   * one with an end, starting at the given time.
   */
  protected readonly playback = computed((): ResolvedPlayback => ({
    ...this.stream(),
    isLive: false,
    startTime: this.startTime(),
    thumbnail: new URL(samplePicture(3), document.baseURI).href,
    contentInfo: {
      playlistId: 'home',
      contentXtreamId: this.episodeId(),
      contentType: this.isSeries() ? 'episode' : 'vod',
    },
  }));
  /**
   * Null for anything but 'series', so for a film the episode builders below get no seasons.
   */
  protected readonly episodes = computed(() => (this.isSeries() ? sampleSeries(3) : null));
  private readonly context = computed(() =>
    findEpisodeContext({ episodesBySeason: this.episodes(), currentEpisodeId: this.episodeId() }),
  );
  protected readonly metadata = computed(() => buildEpisodeMetadata(this.context()));
  protected readonly navigation = computed(() => buildSeriesNavigationState(this.context()));
  protected readonly upNext = computed(() =>
    buildUpNextEpisodes({
      episodesBySeason: this.episodes(),
      currentEpisodeId: this.episodeId(),
      playbackPositions: SAMPLE_POSITIONS,
    }),
  );
}
