import type { PortalItemEntry } from '~common/playlists/playlist';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import type { PortalTitleInfo } from '~/library/metadata/vod-details';

/** A genre or category of a section. `*` stands for all of them. */
export interface StalkerCategory {
  category_id: string;
  category_name: string;
  /** The portal asks its own boxes for a PIN here. */
  censored?: boolean;
}

/** A channel or station, with whatever else the portal sends of it. */
export interface StalkerChannel extends PortalItemEntry {
  /** Empty where the portal gives none. */
  id: string | number;
  cmd: string;
  /** An absolute address, like `cover`. */
  screenshot_uri?: string;
}

/** A film or series of a list, as the portal sends it but for its pictures. */
export interface StalkerVodItem extends PortalItemEntry {
  screenshot_uri?: string;
  info?: Partial<StalkerItemInfo>;
}

/** What the page of a title shows. */
export interface StalkerItemInfo extends PortalTitleInfo {
  name: string;
  o_name?: string;
  movie_image: string;
  description: string;
  actors: string;
  director: string;
  releasedate: string;
  genre: string;
  rating_imdb: string;
  rating_kinopoisk: string;
}

/** A film or series that the user has opened. */
export interface StalkerCatalogItem extends PortalItemEntry {
  id: string;
  cmd: string;
  /** The portal's category; stored items may have the name of their section in its place. */
  category_id?: string;
  is_series?: true;
  info: StalkerItemInfo;
}

/** A season of a series, as the portal lists it or with what the season panel adds. */
export interface StalkerSeason {
  [portalKey: string]: unknown;
  id?: string | number;
  name?: string;
  /** Plays the season's episodes, together with their numbers. */
  cmd?: string;
  series?: unknown;

  /** Seasons of a series that is filed among the films: their episodes are lists of their own. */
  video_id?: string;
  season_number?: string;
  /** What the portal calls the season, where its series' title knows better. */
  providerSeasonKey?: string;
  providerSeasonNumber?: number;
}

/** An episode as the season panel shows it. */
export interface StalkerEpisode extends XtreamEpisode {
  /** Made of what names the episode in the portal. Positions and downloads are kept under it. */
  id: string;
  episode_num: number;
  title: string;
  container_extension: string;
  season: number;
  custom_sid: 'vod-series' | 'regular-series';
  info: { movie_image: string; plot?: string; duration?: string };

  /** Seasons with lists of their own: the number under which positions were kept before, and the portal's id. */
  legacyTrackingId?: number;
  originalId?: string;
  providerSeasonNumber?: number;
  /** All others: the command of their season. */
  originalCmd?: string;
}

/** Episodes that are played by one command and their number. */
export interface StalkerSeriesGroup {
  id: string;
  name: string;
  season?: number;
  cmd?: string;
  series: number[];
}
