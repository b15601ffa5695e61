import type { Signal, WritableSignal } from '@angular/core';
import type { EpisodeIdentityScope } from '~common/downloads/download';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import type { SeasonLoadState } from '~/player/episodes/episode-panel-seasons';
import type { ShownTitle } from '../details/title-view.component';
import type { PlaybackUse } from '../film/shown-film';

/** By season. */
export type SeasonTexts = Readonly<Record<string, string>>;

/** A series as its page shows it, whatever source it is from. */
export interface ShownSeries {
  readonly view: Signal<ShownTitle>;
  readonly isLoading: Signal<boolean>;
  readonly errorMessage: Signal<string | undefined>;
  /** By season. */
  readonly episodes: Signal<Record<string, XtreamEpisode[]>>;
  readonly selectedSeason: WritableSignal<string | undefined>;
  readonly seasonDescriptions: Signal<SeasonTexts>;
  readonly seasonPosters: Signal<SeasonTexts>;
  /** Absent where all episodes come with the series. */
  readonly loading?: SeasonLoading;
  /** Tells the downloads of portals apart, which number episodes in several ways. */
  readonly episodeScope?: Signal<EpisodeIdentityScope | undefined>;
  reload(): void;
  /** As `getPlayback` of a film. */
  getPlayback(episode: XtreamEpisode, use?: PlaybackUse): Promise<ResolvedPlayback | null>;
}

/** Of a series whose seasons are there before their episodes. */
export interface SeasonLoading {
  /** Seasons that are not in it are loaded. */
  readonly states: Signal<Readonly<Record<string, SeasonLoadState>>>;
  /** What the season panel shows in place of episodes. */
  readonly panelState: Signal<'loading' | 'failed' | 'ready'>;
  /** Answers whether the episodes are there now. Never rejects. What nobody waits for goes behind all else. */
  load(seasonKey: string, options?: { background?: boolean }): Promise<boolean>;
  /** After `failed`. */
  retry(): void;
}
