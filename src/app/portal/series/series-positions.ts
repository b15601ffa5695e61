import { computed, inject, linkedSignal, resource, type Signal, signal } from '@angular/core';
import type { PlaybackPosition } from '~common/players/player-records';
import { followHost } from '~/core/bridge/follow-host';
import { NoticesService } from '~/core/dialogs/notices.service';
import { countKey } from '~/core/locale/count-key';
import { createLogger } from '~/core/logging/logger';
import { hasSameContent } from '~/core/same-content';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import type { EpisodePositions } from '~/player/episodes/series-episodes';
import {
  type EpisodeWatchToggle,
  SERIES_WATCH_MESSAGE_KEYS,
  type SeriesWatchToggle,
} from '../seasons/watch-toggles';

export interface SeriesKey {
  playlistId: string;
  seriesId: number;
}

interface SeriesPositionsOptions {
  /** The one on the page. */
  series: Signal<SeriesKey | null>;
  /** Hears of each position that is stored while an episode plays. */
  onPlayed: (position: PlaybackPosition) => void;
  /** Called when marks have been stored. */
  onMarked: () => void;
  /** Finds those that are stored under former ids of episodes, by the present one. They move when they change. */
  findFormer?: (positions: EpisodePositions) => EpisodePositions;
}

const NONE: EpisodePositions = new Map();

/** Where the episodes of a series were left, and what the user marks as watched. To be made where a component may inject. */
export class SeriesPositions {
  private readonly storage = inject(PORTAL_PLAYBACK_POSITIONS);
  private readonly notices = inject(NoticesService);
  private readonly logger = createLogger('SeriesPositions');
  private readonly series = computed(() => this.options.series(), { equal: hasSameContent });

  private readonly stored = resource({
    params: () => this.series() ?? undefined,
    loader: ({ params }) => this.storage.getSeriesPlaybackPositions(params.playlistId, params.seriesId),
  });
  /** What has changed since the page was opened; null where a position was cleared. */
  private readonly changes = linkedSignal<SeriesKey | null, ReadonlyMap<number, PlaybackPosition | null>>({
    source: this.series,
    computation: () => new Map(),
  });
  private readonly marking = signal(false);

  readonly isLoaded = computed(() => this.stored.hasValue());
  private readonly known = computed((): EpisodePositions => {
    const stored = this.stored.hasValue() ? this.stored.value() : [];
    const positions = new Map(stored.map((position) => [position.contentXtreamId, position]));
    for (const [id, position] of this.changes()) {
      if (position) positions.set(id, position);
      else positions.delete(id);
    }
    return positions;
  });
  private readonly former = computed(() => this.options.findFormer?.(this.known()) ?? NONE);
  /** By the episode's id. */
  readonly all = computed((): EpisodePositions => {
    const former = [...this.former()].map(([contentXtreamId, position]) => {
      return [contentXtreamId, { ...position, contentXtreamId }] as const;
    });
    return former.length > 0 ? new Map([...former, ...this.known()]) : this.known();
  });
  /** Whether a season or the series is being marked. */
  readonly isMarking = this.marking.asReadonly();

  constructor(private readonly options: SeriesPositionsOptions) {
    followHost('onPlaybackPositionUpdate', (position) => this.take(position));
  }

  get(episodeId: number): PlaybackPosition | undefined {
    return this.all().get(episodeId);
  }

  /** Takes one that is being stored. */
  show(position: PlaybackPosition): void {
    const former = this.former().get(position.contentXtreamId);
    if (former && position.playlistId) {
      void this.storage.clearPlaybackPosition(position.playlistId, former.contentXtreamId, 'episode');
      this.change([[former.contentXtreamId, null]]);
    }
    this.take(position);
    this.options.onPlayed(position);
  }

  async markEpisode(request: EpisodeWatchToggle): Promise<void> {
    const series = this.series();
    if (!series) return;
    try {
      await this.store(series, [request]);
    } catch (error) {
      this.logger.error('Failed to mark an episode:', error);
      this.notices.show(SERIES_WATCH_MESSAGE_KEYS.season.failed, { error: true });
    }
  }

  /**
   * Of a season or the series. One after the other: while it runs, others are refused. `complete` answers the whole of
   * what is to be marked where the page doesn't know it yet.
   */
  async markEpisodes(
    { markWatched, requests }: SeriesWatchToggle,
    scope: keyof typeof SERIES_WATCH_MESSAGE_KEYS,
    complete?: () => Promise<EpisodeWatchToggle[]>,
  ): Promise<void> {
    const series = this.series();
    if (!series || (requests.length === 0 && !complete) || this.marking()) return;
    const texts = SERIES_WATCH_MESSAGE_KEYS[scope];
    let all = requests;
    const tell = (key: string, error = false): void => {
      if (this.series() !== series) return;
      this.notices.show(key, { params: { count: all.length }, duration: 5000, error });
    };
    this.marking.set(true);
    try {
      if (complete) all = await complete();
      await this.store(series, all);
      tell(markWatched ? countKey(texts.marked, all.length) : texts.unmarked);
    } catch (error) {
      this.logger.error(`Failed to mark a ${scope}:`, error);
      tell(texts.failed, true);
    } finally {
      this.marking.set(false);
    }
  }

  private async store(series: SeriesKey, requests: readonly EpisodeWatchToggle[]): Promise<void> {
    const former = requests.flatMap(({ contentXtreamId }): EpisodeWatchToggle[] => {
      const position = this.former().get(contentXtreamId);
      return position ? [{ contentXtreamId: position.contentXtreamId, nextPosition: null }] : [];
    });
    const changes = [...requests, ...former];
    const positions = changes.flatMap(({ nextPosition }) => nextPosition ?? []);
    const cleared = changes
      .filter(({ nextPosition }) => nextPosition === null)
      .map(({ contentXtreamId }) => ({ contentXtreamId, contentType: 'episode' as const }));
    await this.storage.savePlaybackPositionsBatch(series.playlistId, positions);
    await this.storage.clearPlaybackPositionsBatch(series.playlistId, cleared);
    if (this.series() === series)
      this.change(changes.map(({ contentXtreamId, nextPosition }) => [contentXtreamId, nextPosition]));
    this.options.onMarked();
  }

  /** Those of other series are not for this page. */
  private take(position: PlaybackPosition): void {
    const { playlistId, seriesId } = this.series() ?? {};
    const { contentType, contentXtreamId, seriesXtreamId, updatedAt } = position;
    if (contentType !== 'episode' || position.playlistId !== playlistId || seriesXtreamId !== seriesId)
      return;
    // The newest one tells which episode comes next.
    const stamped = { ...position, updatedAt: updatedAt ?? new Date().toISOString() };
    this.change([[contentXtreamId, stamped]]);
  }

  private change(entries: readonly (readonly [number, PlaybackPosition | null])[]): void {
    this.changes.update((changes) => new Map([...changes, ...entries]));
  }
}
