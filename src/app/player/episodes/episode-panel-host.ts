/*
 * Derives from the playback and its series what the drawer shows, as signals that build on each
 * other: first the id of the playing episode, then the seasons in which it is marked, then the
 * template, which depends on both. The sources are called inside these signals, so a change
 * reaches the drawer as long as they read signals themselves.
 */
import { computed, type Signal, signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { FullscreenChannelPanelHost } from '../side-panel/fullscreen-channel-panel';
import {
  buildEpisodePanelSeasons,
  type EpisodePanelContent,
  type EpisodePanelSeason,
} from './episode-panel-seasons';

/** Read anew whenever something changes. */
export interface EpisodePanelSources {
  template: FullscreenChannelPanelHost['panelTemplate'];
  playback: () => ResolvedPlayback;
  seriesEpisodes: () => EpisodePanelContent['episodesBySeason'];
  playbackPositions: () => EpisodePanelContent['playbackPositions'];
  seasonLoadStates: () => EpisodePanelContent['seasonLoadStates'];
  seasonPosters?: () => EpisodePanelContent['seasonPosters'];
  /**
   * Trimmed before use, so ' ' counts as no title and the fallback is taken.
   */
  seriesTitle: () => string;
  /** When the series has none. */
  fallbackTitle: () => string;
}

export interface EpisodePanelHost extends FullscreenChannelPanelHost {
  readonly seasons: Signal<EpisodePanelSeason[]>;
  readonly playingEpisodeId: Signal<number | null>;
}

/** Lends the episodes of the playing series to the drawer of the player. Films and channels have none. */
export function createEpisodePanelHost(sources: EpisodePanelSources): EpisodePanelHost {
  const playingEpisodeId = computed(() => {
    const { contentInfo, isLive } = sources.playback();
    // A live stream counts as no episode, whatever its content type says. With null no row is
    // marked as playing either, since the ids are compared as numbers.
    return contentInfo?.contentType === 'episode' && !isLive ? contentInfo.contentXtreamId : null;
  });
  const seasons = computed(() =>
    buildEpisodePanelSeasons({
      episodesBySeason: sources.seriesEpisodes(),
      currentEpisodeId: playingEpisodeId(),
      playbackPositions: sources.playbackPositions(),
      seasonLoadStates: sources.seasonLoadStates(),
      seasonPosters: sources.seasonPosters?.(),
    }),
  );
  return {
    playingEpisodeId,
    seasons,
    panelTemplate: computed(() => {
      // Seasons alone are not enough: while a film plays they may be filled, yet no template is
      // given out.
      const hasEpisodes = playingEpisodeId() !== null && seasons().length > 0;
      return hasEpisodes ? sources.template() : undefined;
    }),
    panelTitle: computed(() => sources.seriesTitle().trim() || sources.fallbackTitle()),
    panelSearchEnabled: signal(false).asReadonly(),
    panelKind: 'episodes',
  };
}
