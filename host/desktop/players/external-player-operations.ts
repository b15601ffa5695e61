/*
 * Takes a page's wish to open a stream in mpv or VLC and passes it to the sessions. The request is
 * first reduced to a plain stream, which throws before a player is chosen or started. Then a
 * player object is picked, the last one of that name where it may be used again, and the sessions
 * play the stream in it. The record of last players is shared by both names' operations and also
 * decides whether a failed player is closed.
 */
import type { ExternalPlayerOperations } from '../../../common/bridge/player-operations.ts';
import { splitOptionLines } from '../../../common/settings/player-options.ts';
import type { HostOperations } from '../bridge/host-operation.ts';
import type { HostSettings } from '../settings-operations.ts';
import { MpvProcess } from './mpv-process.ts';
import type { ExternalPlayer, PlayedStream, PlayerName } from './player-process.ts';
import type { PlayerSessions } from './player-sessions.ts';
import { VlcProcess } from './vlc-process.ts';

export function externalPlayerOperations(
  settings: HostSettings,
  sessions: PlayerSessions,
): HostOperations<ExternalPlayerOperations> {
  const last: Partial<Record<PlayerName, ExternalPlayer>> = {};

  function playerFor(name: PlayerName): ExternalPlayer {
    const { current } = settings;
    const reuses = name === 'mpv' ? current.mpvReuseInstance : current.vlcReuseInstance;
    const previous = last[name];
    // VLC stays open after its stream, also after one that it could not play.
    if (previous?.isRunning && (reuses || !sessions.isBusy(previous))) return previous;
    // Settings are read here, so a changed path or changed arguments reach only a new player
    // object; one that is used again keeps what it was made with.
    const player =
      name === 'mpv'
        ? new MpvProcess(current.mpvPlayerPath, splitOptionLines(current.mpvPlayerArguments))
        : new VlcProcess(current.vlcPlayerPath, splitOptionLines(current.vlcPlayerArguments));
    return (last[name] = player);
  }

  const openIn =
    (name: PlayerName): HostOperations<ExternalPlayerOperations>['openInMpv'] =>
    (
      streamUrl,
      title,
      thumbnail,
      userAgent,
      referer,
      origin,
      contentInfo,
      startTime,
      headers,
      place,
      url = streamUrl,
      isGoodOnce,
    ) => {
      // The player gets url, which falls back to streamUrl only when it is undefined; the sessions
      // are told streamUrl in either case.
      const request = { url, title, userAgent, referer, origin, startTime, headers, isGoodOnce };
      const stream = playedStream(request);
      const player = playerFor(name);
      return sessions
        .play(name, player, stream, { streamUrl, thumbnail, contentInfo, place })
        .catch((error: unknown) => {
          // The last one stays for the next try.
          if (player !== last[name]) void player.close();
          throw error;
        });
    };

  return {
    openInMpv: openIn('mpv'),
    openInVlc: openIn('vlc'),
    getExternalPlayerSessions: () => sessions.open,
    closeExternalPlayerSession: (id) => sessions.close(id),
  };
}

/** Players open much more than streams: files, devices, and lists that name others. */
const STREAM = /^(?:https?|rtmps?|rtsp|udp|rtp|mms):\/\//i;

type StreamRequest = Omit<PlayedStream, 'headers'> & { origin?: string; headers?: Record<string, string> };

/** What a player gets of a page's request. Throws when the address is no stream's. */
export function playedStream({ origin, headers = {}, ...request }: StreamRequest): PlayedStream {
  // As browsers read an address.
  const url = request.url
    .trim()
    .replaceAll(/[\t\r\n]/g, '')
    .replaceAll(' ', '%20');
  if (!STREAM.test(url)) throw new Error('Only addresses of streams can be opened in a player');
  // Keys are in lower case, so User-Agent and user-agent are one header. Where a request holds
  // both, the later one wins with its own spelling.
  const all = new Map(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), { name, value }]));
  // Reading also removes, so a header with a field of its own is not sent a second time among the
  // others.
  const take = (name: string) => {
    const value = all.get(name)?.value;
    all.delete(name);
    return value;
  };
  const userAgent = take('user-agent');
  const referer = take('referer');
  // Set after the copy, so it replaces an origin header in whatever case that was written. Without
  // an origin, the request's own header stays.
  if (origin) all.set('origin', { name: 'Origin', value: origin });
  return {
    url,
    title: oneLine(request.title),
    userAgent: oneLine(request.userAgent || userAgent),
    referer: oneLine(request.referer || referer),
    startTime: request.startTime,
    isGoodOnce: request.isGoodOnce,
    headers: Object.fromEntries([...all.values()].map(({ name, value }) => [oneLine(name), oneLine(value)])),
  };
}

/** A line feed would begin another header. */
function oneLine(text = ''): string {
  // Any run of white space becomes one space: "a=1\r\nX-More: 2" turns into "a=1 X-More: 2". An
  // undefined text gives an empty one.
  return text.replace(/\s+/g, ' ').trim();
}
