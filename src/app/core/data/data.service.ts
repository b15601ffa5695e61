import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession, PlaybackContentInfo } from '~common/players/player-records';
import type { Playlist, PlaylistMeta, RefreshOutcome } from '~common/playlists/playlist';
import type { StalkerRequest, XtreamAnswer, XtreamRequest } from '~common/portals/portal-requests';
import { APP_ENVIRONMENT } from '~/core/environment';

export const XTREAM_REQUEST = 'XTREAM_REQUEST';
export const STALKER_REQUEST = 'STALKER_REQUEST';
export const CONNECTIVITY_GUARD_RESET = 'CONNECTIVITY_GUARD_RESET';
export const PLAYLIST_PARSE_PLAYLIST_BY_URL = 'PLAYLIST:PARSE_PLAYLIST_BY_URL';
export const PLAYLIST_UPDATE = 'PLAYLIST:UPDATE';
export const AUTO_UPDATE = 'AUTO_UPDATE';
export const OPEN_MPV_PLAYER = 'OPEN_MPV_PLAYER';
export const OPEN_VLC_PLAYER = 'OPEN_VLC_PLAYER';

/** Types of the answers to an `XTREAM_REQUEST`. */
export const XTREAM_RESPONSE = 'XTREAM_RESPONSE';
export const ERROR = 'ERROR';

/** Every request by its type. What only the desktop version can do answers undefined in the web version. */
export interface DataRequests {
  /** A failure is an answer of the type `ERROR`; only a failed probe rejects. Probes and tests have no type. */
  [XTREAM_REQUEST]: {
    payload: XtreamRequest;
    answer: XtreamAnswer & { type?: typeof XTREAM_RESPONSE | typeof ERROR };
  };
  /**
   * The portal's JSON, unread. Rejects with an error that may carry the HTTP `status`, and shows nothing of it: whoever
   * asks may get an answer with a new login. What runs in the `background` waits behind what the user does.
   */
  [STALKER_REQUEST]: { payload: StalkerRequest & { background?: boolean }; answer: unknown };
  /** Lets requests through to a host that was skipped after repeated failures. */
  [CONNECTIVITY_GUARD_RESET]: { payload: { url: string }; answer: { reset: boolean } };
  /** Adds an M3U list. Shows its failures itself and never rejects; true when the list was added. */
  [PLAYLIST_PARSE_PLAYLIST_BY_URL]: {
    payload: { url: string; title?: string; userAgent?: string; isTemporary?: boolean };
    answer: boolean;
  };
  /** Reads a stored M3U list again. Shows its outcome itself and never rejects. */
  [PLAYLIST_UPDATE]: {
    payload: { id: string; title: string; url: string; userAgent?: string };
    answer: void;
  };
  /** Reads several stored lists again, as at every start. Shows its outcome itself and never rejects. */
  [AUTO_UPDATE]: { payload: PlaylistMeta[]; answer: { outcomes: RefreshOutcome[] } | undefined };
  /** Shows a failed launch itself, and rejects. */
  [OPEN_MPV_PLAYER]: { payload: ExternalPlayerLaunchPayload; answer: ExternalPlayerSession | undefined };
  [OPEN_VLC_PLAYER]: { payload: ExternalPlayerLaunchPayload; answer: ExternalPlayerSession | undefined };
}

export type DataRequestType = keyof DataRequests;

/** One function for each request: the form in which an implementation keeps them. */
export type DataRequestHandlers = {
  [Type in DataRequestType]: (
    payload: DataRequests[Type]['payload'],
  ) => Promise<DataRequests[Type]['answer']>;
};

/** A stream for a player in a window of its own. */
export interface ExternalPlayerLaunchPayload extends Pick<
  ResolvedPlayback,
  'place' | 'portalItem' | 'portalLink'
> {
  url: string;
  title?: string;
  thumbnail?: string | null;
  'user-agent'?: string;
  referer?: string | null;
  origin?: string | null;
  headers?: Record<string, string> | null;
  /** Films and episodes only. */
  contentInfo?: PlaybackContentInfo;
  /** In seconds. */
  startTime?: number;
}

/** What pages ask of the program behind them: the desktop host, or the web backend. */
export abstract class DataService {
  abstract sendIpcEvent<Type extends DataRequestType>(
    type: Type,
    payload: DataRequests[Type]['payload'],
  ): Promise<DataRequests[Type]['answer']>;

  /** Reads an M3U list without storing it. Rejects with an error that may carry the HTTP `status`. */
  abstract fetchPlaylistFromUrl(url: string, userAgent?: string): Promise<Playlist>;

  getAppVersion(): string {
    return APP_ENVIRONMENT.version;
  }
}
