import type { ContentPlace } from './content-place.ts';
import type { IsoText } from './iso-text.ts';
import type { PlaybackContentInfo } from './players/player-records.ts';
import type { ChannelDrm, PortalItemEntry } from './playlists/playlist.ts';

/** What a Stalker portal is asked for an address with. */
export interface PortalLink {
  cmd: string;
  /** Absent for films and episodes. */
  type?: 'itv' | 'radio';
  /** The number of an episode. */
  series?: number;
}

/** What any player needs to play a stream. Never changed: a variant is a new record. */
export interface ResolvedPlayback {
  /** The address exactly as the player must ask for it. */
  streamUrl: string;
  title: string;
  thumbnail?: string | null;
  /** Absent: live exactly when there is no `contentInfo`. */
  isLive?: boolean;
  /** Where to begin, in seconds. */
  startTime?: number;
  headers?: Record<string, string>;
  /** These three win over `headers`, also when empty. */
  userAgent?: string;
  referer?: string;
  origin?: string;
  /** Films and episodes: under this their position is kept. */
  contentInfo?: PlaybackContentInfo;
  /** By this the parental lock ends it in other windows; absent for a stream of no source. */
  place?: ContentPlace;
  /** The entry of a Stalker portal: what its page is opened with. */
  portalItem?: PortalItemEntry;
  /** The same: by this they are found at a new address. */
  portalLink?: PortalLink;
  drm?: ChannelDrm;
  /** The audio codec that the provider names. */
  declaredAudioCodec?: string | null;
  /** The same live stream as MPEG-TS, where `streamUrl` is HLS. */
  liveAutoTsUrl?: string;
}

/** A copy of a film in some source. */
export interface TitleSourceRow {
  playlistId: string;
  playlistName: string;
  xtreamId: number;
  title: string;
  /** Fuzzy: equal only without the year in the title. */
  matchConfidence: 'exact' | 'fuzzy';
  year: number | null;
  posterUrl?: string;
  categoryNames: string[];
}

/** The copy of a film that the user prefers. */
export interface VodSourcePin {
  /** Names the film: `tmdb:<id>` or `title:<title>:<year>`. */
  matchKey: string;
  playlistId: string;
  /** The provider's id of the copy. */
  contentId: number;
  portalType: 'xtream';
  /** Absent on a new pin: it is stamped when stored. */
  updatedAt?: IsoText;
}
