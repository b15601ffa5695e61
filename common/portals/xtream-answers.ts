import type { TitleMetadata } from '../title-metadata.ts';

// Servers write numbers also as text, and leave fields out or send null instead.
type LooseText = string | null;
type LooseNumber = string | number | null;

export interface XtreamCredentials {
  serverUrl: string;
  username: string;
  password: string;
  /** Absent: that of a usual player. */
  userAgent?: string;
  /** An IANA zone, `UTC`, or `UTC+hh:mm` and `UTC-hh:mm`. */
  serverTimezone?: string;
  /** Stream formats that the account allows; absent before the account was asked. */
  allowedOutputFormats?: string[];
}

export type XtreamPortalStatus = 'active' | 'inactive' | 'expired' | 'unavailable';

export interface XtreamAccountInfo {
  user_info?: {
    username?: LooseText;
    message?: LooseText;
    auth?: LooseNumber | boolean;
    status?: LooseText;
    /** Epoch seconds, as the other dates here. */
    exp_date?: LooseNumber;
    created_at?: LooseNumber;
    is_trial?: LooseNumber;
    active_cons?: LooseNumber;
    max_connections?: LooseNumber;
    allowed_output_formats?: string | string[] | null;
  };
  server_info?: {
    url?: LooseText;
    port?: LooseNumber;
    https_port?: LooseNumber;
    rtmp_port?: LooseNumber;
    server_protocol?: LooseText;
    timezone?: LooseText;
    /** The server's clock, in its own time zone. */
    time_now?: LooseText;
    timestamp_now?: LooseNumber;
  };
}

export interface XtreamLiveStream {
  stream_id: string | number;
  name?: LooseText;
  stream_icon?: LooseText;
  epg_channel_id?: LooseText;
  category_id?: LooseNumber;
  added?: LooseNumber;
  /** 1 where earlier programmes can be played. */
  tv_archive?: LooseNumber;
  /** In days. */
  tv_archive_duration?: LooseNumber;
}

export interface XtreamVodStream {
  stream_id: string | number;
  name?: LooseText;
  title?: LooseText;
  stream_icon?: LooseText;
  category_id?: LooseNumber;
  added?: LooseNumber;
  rating?: LooseNumber;
  container_extension?: LooseText;
}

export interface XtreamSeriesItem {
  series_id: string | number;
  name?: LooseText;
  cover?: LooseText;
  category_id?: LooseNumber;
  /** Epoch seconds. */
  last_modified?: LooseNumber;
  plot?: LooseText;
  cast?: LooseText;
  director?: LooseText;
  genre?: LooseText;
  releaseDate?: LooseText;
  rating?: LooseNumber;
  rating_5based?: LooseNumber;
  backdrop_path?: string[] | null;
  youtube_trailer?: LooseText;
  /** In minutes. */
  episode_run_time?: LooseNumber;
}

export interface XtreamVodInfo {
  /** Absent when the server has no details. */
  info?: XtreamVodDetails;
  movie_data?: {
    stream_id?: LooseNumber;
    name?: LooseText;
    container_extension?: LooseText;
    category_id?: LooseNumber;
    added?: LooseNumber;
  };
}

export interface XtreamVodDetails extends TitleMetadata {
  name?: LooseText;
  /** The title in its own language. */
  o_name?: LooseText;
  description?: LooseText;
  plot?: LooseText;
  movie_image?: LooseText;
  cover_big?: LooseText;
  backdrop_path?: string[] | null;
  releasedate?: LooseText;
  genre?: LooseText;
  country?: LooseText;
  director?: LooseText;
  actors?: LooseText;
  cast?: LooseText;
  status?: LooseText;
  /** Text such as `01:45:00`. */
  duration?: LooseText;
  duration_secs?: LooseNumber;
  /** In minutes. */
  episode_run_time?: LooseNumber;
  rating?: LooseNumber;
  rating_imdb?: LooseNumber;
  rating_kinopoisk?: LooseNumber;
  youtube_trailer?: LooseText;
  /** Codec details: a record, a list or a text. */
  audio?: unknown;
  video?: unknown;
}

export interface XtreamSeriesInfo {
  /** Absent when the server has no details. */
  info?: XtreamSeriesDetails;
  seasons?: XtreamSeason[];
  /** By season number. */
  episodes?: Record<string, XtreamEpisode[]>;
  /** Not the server's: the id that the details were asked for, and texts and posters by season number. */
  series_id?: string | number;
  tmdb_season_overviews?: Record<string, string>;
  tmdb_season_posters?: Record<string, string>;
}

export interface XtreamSeriesDetails extends TitleMetadata, Omit<XtreamSeriesItem, 'series_id'> {}

export interface XtreamSeason {
  season_number?: LooseNumber;
  name?: LooseText;
  overview?: LooseText;
  cover?: LooseText;
  cover_big?: LooseText;
}

/** An episode; those of Stalker portals are brought into the same form. */
export interface XtreamEpisode {
  id: string | number;
  episode_num: string | number;
  title?: LooseText | number;
  season?: LooseNumber;
  container_extension?: LooseText;
  info?: XtreamEpisodeDetails;
  custom_sid?: LooseText;
  added?: LooseNumber;
  direct_source?: LooseText;
}

export interface XtreamEpisodeDetails {
  movie_image?: LooseText;
  plot?: LooseText;
  /** Text such as `45 min` or `00:45:00`. */
  duration?: LooseText;
  duration_secs?: LooseNumber;
  releasedate?: LooseText;
  rating?: LooseNumber;
  /** Codec details: a record, a list or a text. */
  audio?: unknown;
}

/** A guide entry after reading: every field is text, empty when the server gives none. */
export interface XtreamEpgListing {
  id: string;
  epg_id: string;
  title: string;
  description: string;
  lang: string;
  /** ISO 8601 text in UTC, as `end` and `stop`, which are the same. */
  start: string;
  end: string;
  stop: string;
  channel_id: string;
  /** Epoch seconds as text. */
  start_timestamp: string;
  stop_timestamp: string;
}
