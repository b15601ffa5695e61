import type { IsoText } from '../iso-text.ts';

/** A stored source: an M3U list, an Xtream account or a Stalker portal. Which fields it has depends on its kind. */
export interface Playlist {
  _id: string;
  title?: string;
  /** The title at import. */
  filename?: string;
  /** Number of M3U channels. */
  count?: number;
  importDate?: IsoText;
  /** Last refresh, in epoch milliseconds. */
  updateDate?: number;
  /** Empty when never used. */
  lastUsage?: IsoText;
  /** Refresh once at every start. */
  autoRefresh?: boolean;

  /** Where an M3U list came from: an address or a path; a list from pasted text has neither. */
  url?: string;
  filePath?: string;

  /** Headers that the provider expects on requests and streams. */
  userAgent?: string;
  referrer?: string;
  origin?: string;

  /** M3U lists name channels by address or id, Stalker portals keep whole items. */
  favorites?: (string | PortalItemEntry)[];
  /** Newest first. */
  recentlyViewed?: (M3uRecentEntry | PortalItemEntry)[];
  /** Titles of M3U groups that the user hid. */
  hiddenGroupTitles?: string[];

  /**
   * Guide channels that the user chose, as `guideChannelKey`: by the name of the channel in an M3U list, by the provider's id
   * in other sources.
   */
  guideChannels?: Record<string, string>;

  /** Guide sources in use: detected ones that are not disabled, and manual ones. */
  epgUrls?: string[];
  detectedEpgUrls?: string[];
  /** May be paths of local files. */
  manualEpgUrls?: string[];
  disabledEpgUrls?: string[];

  /** Xtream account. */
  serverUrl?: string;
  /** Account of an Xtream server, or the optional login of a Stalker portal. */
  username?: string;
  password?: string;
  /** An IANA zone, `UTC`, or `UTC+hh:mm` and `UTC-hh:mm`. */
  serverTimezone?: string;

  /** Stalker portal. */
  portalUrl?: string;
  /** In the form `AA:BB:CC:DD:EE:FF`. */
  macAddress?: string;
  /** Absent: told from the portal's address. */
  isFullStalkerPortal?: boolean;
  stalkerSerialNumber?: string;
  stalkerDeviceId1?: string;
  stalkerDeviceId2?: string;
  stalkerSignature1?: string;
  stalkerSignature2?: string;
  /** The last session's token, and the fingerprint of the configuration it belongs to. */
  stalkerToken?: string;
  stalkerSessionIdentity?: string;
  /** In seconds. */
  stalkerWatchdogTimeout?: number;
  stalkerTimeslot?: number;
  stalkerAccountInfo?: StoredStalkerAccount;

  /** The channels of an M3U list; left out wherever they are not asked for. */
  playlist?: ParsedM3uPlaylist;
}

/** A source without its channels. */
export type PlaylistMeta = Omit<Playlist, 'playlist'>;

/** Fields to write into a stored source: null removes one, absent ones stay as they are. */
export type PlaylistChanges = { _id: string } & {
  [Field in Exclude<keyof PlaylistMeta, '_id'>]?: PlaylistMeta[Field] | null;
};

export interface ParsedM3uPlaylist {
  header: {
    attrs: Partial<Record<'x-tvg-url' | 'url-tvg' | 'tvg-url', string>>;
    /** The `#EXTM3U` line; empty when the list has none. */
    raw: string;
  };
  /** In the order of the file. */
  items: M3uChannel[];
}

/** An entry of an M3U list. Texts that the list does not give are empty. */
export interface M3uChannel {
  /** Given at import, kept over refreshes. */
  id: string;
  name: string;
  url: string;
  /** All lines of the entry, unchanged. */
  raw: string;
  /** `true` for a radio station. */
  radio: string;
  timeshift: string;
  /** Appended to the address while an earlier programme plays. */
  epgParams: string;
  group: { title: string };
  tvg: { id: string; name: string; url: string; logo: string; rec: string };
  catchup: { type: string; days: string; source: string };
  http: { 'user-agent': string; referrer: string; origin: string };
  drm?: ChannelDrm;
}

export interface ChannelDrm {
  /** Key system in lower case; may be empty when unsupported. */
  licenseType: string;
  /** Whether the stream can be played: only with clear keys. */
  supported: boolean;
  /** Key id to key, both as 32 hexadecimal digits; present when supported. */
  clearKeys?: Record<string, string>;
}

/** A recently viewed M3U channel. */
export interface M3uRecentEntry {
  source: 'm3u';
  /** The stream's address, as `url`. */
  id: string;
  url: string;
  title: string;
  channel_id: string;
  poster_url?: string;
  tvg_id?: string;
  tvg_name?: string;
  group_title?: string;
  category_id: 'live';
  added_at: IsoText;
}

/** A favourite or recently viewed item of a Stalker portal, with all keys that the portal gave it. */
export interface PortalItemEntry {
  [portalKey: string]: unknown;
  /** Tells this entry from an `M3uRecentEntry`. */
  source?: undefined;
  id?: string | number;
  cmd?: string;
  title?: string;
  name?: string;
  o_name?: string;
  category_id?: string | number;
  cover?: string;
  logo?: string;
  /** ISO text or epoch milliseconds. */
  added_at?: IsoText | number;
}

/** Account data of a Stalker portal as last read; date and status as the portal sent them. */
export interface StoredStalkerAccount {
  login?: string;
  expireDate?: string | number;
  tariffPlanName?: string;
  status?: string | number;
}

/** Where a new M3U list comes from. An address without a title gets its name from the list's file. */
export type M3uSource =
  | { url: string; title?: string; userAgent?: string }
  | { filePath: string; title: string }
  | { text: string; title: string };

export interface RefreshOutcome {
  playlistId: string;
  title: string;
  /** Skipped: deleted meanwhile, or neither address nor path to read again. */
  status: 'updated' | 'failed' | 'skipped';
  /** HTTP status or error code, when known. */
  failure?: { status?: number; code?: string };
}
