/*
 * Answers the addresses of channels, films, radio and their segments. Each route pairs a pattern
 * with a handler, and the groups of the pattern arrive as the handler's arguments. A player
 * usually begins at `/stream/`, gets a list or manifest there and follows its addresses to
 * `/media/`, or back to `/stream/` for channels with a habit, so the addresses written here must
 * keep matching the patterns in the table. Continuous streams are poured straight from the loops
 * instead.
 */
import type { Catalogue } from '../catalogue/catalogue.ts';
import { FORMATS, channelStream } from '../catalogue/channels.ts';
import { programmesOf } from '../catalogue/programmes.ts';
import { failWith } from '../failures.ts';
import { pour, send, sendBuffer, sendFile, sendNotFound } from '../http.ts';
import type { Exchange, Route } from '../http.ts';
import { clearKey } from './clear-key.ts';
import { HABITS } from './habits.ts';
import {
  SCENES,
  endlessRadio,
  endlessScene,
  readMedia,
  sceneFile,
  sceneSegment,
  trackSegment,
} from './loops.ts';
import type { Scene } from './loops.ts';
import { dashManifest, hlsMaster, hlsSegments, segmentsIn, subtitleSegment } from './playlists.ts';

const HLS = 'application/vnd.apple.mpegurl';
const DASH = 'application/dash+xml';
const TRANSPORT_STREAM = 'video/mp2t';

/**
 * Live lists gain a segment every 4 seconds, so a cached copy would soon stall the player.
 */
const sendManifest = (exchange: Exchange, type: string, text: string) => {
  exchange.response.setHeader('Cache-Control', 'no-store');
  send(exchange, type, text);
};

/** In formats that browsers can't play, or only the picture of. */
const FOREIGN_FILMS: Partial<Record<string, [type: string, file: string]>> = {
  avi: ['video/x-msvideo', 'film.avi'],
  mkv: ['video/x-matroska', 'film-ac3.mkv'],
};

/** All films and episodes show the same two minutes; `mkv` and `avi` ones a part of them. */
export function sendFilm(exchange: Exchange, container: string): Promise<void> {
  // Any container not listed above gets the MP4 film.
  const [type, file] = FOREIGN_FILMS[container] ?? ['video/mp4', 'film.mp4'];
  return sendBuffer(exchange, type, readMedia(file));
}

/** A past programme of `seconds`, in its own colours so that nobody takes it for the live picture. */
export async function sendArchive(exchange: Exchange, format: string, seconds: number): Promise<void> {
  // Every other format, a missing one and `mpd` included, gets the recording as one transport
  // stream.
  if (format === 'm3u8') {
    sendManifest(
      exchange,
      HLS,
      hlsSegments({ seconds }, (number) => `/media/archive/${number}.ts`),
    );
    return;
  }
  await sendRecording(exchange, 'archive', seconds);
}

function sendRecording(exchange: Exchange, scene: Scene, seconds: number): Promise<void> {
  // The size is known before any data is made: 600 seconds are 150 segments, whose stored lengths
  // are added up. `read` then builds only the segments that a requested range touches.
  const { size, read } = sceneFile(scene, segmentsIn(seconds));
  return sendFile(exchange, TRANSPORT_STREAM, size, read);
}

/** A live channel as `ts`, `m3u8` or `mpd`; without one of these in its own form. */
export async function sendChannel(exchange: Exchange, id: number, ending = ''): Promise<void> {
  const { form, scene, fail, userAgent, referrer } = channelStream(id);
  // A missing or empty ending falls back to the format that belongs to the channel's form.
  const format = ending || FORMATS[form];
  const { headers } = exchange.request;
  // Only the conditions that the channel sets are checked, and each header must match exactly.
  // This comes before the failures, so a player with wrong headers gets the 403 in any case.
  if ((userAgent && headers['user-agent'] !== userAgent) || (referrer && headers.referer !== referrer)) {
    send(exchange, 'text/plain', `Only for ${userAgent} from ${referrer}\n`, 403);
    return;
  }
  // Enough to play for some seconds before it breaks off.
  const whole = format === 'ts' ? 250_000 : 0;
  // A truthy result ends the request here; otherwise the channel is sent as usual.
  if (fail && (await failWith(fail, exchange, { whole }))) return;
  if (format === 'ts') {
    exchange.response.writeHead(200, { 'Content-Type': TRANSPORT_STREAM });
    await pour(exchange, endlessScene(scene));
  } else if (format === 'mpd') {
    // The manifest describes the common tracks whatever the channel's scene is; only the
    // `protected` form adds the key id and so switches to the encrypted ones.
    sendManifest(exchange, DASH, dashManifest({}, form === 'protected' ? clearKey.id : undefined));
  } else if (form === 'tracks') {
    sendManifest(exchange, HLS, hlsMaster({}));
  } else {
    sendManifest(
      exchange,
      HLS,
      hlsSegments({}, (number) => `/media/${scene}/${number}.ts`),
    );
  }
}

/** A channel with a habit, or one of its segments. */
async function sendHabit(exchange: Exchange, name: string, format: string, segment?: number): Promise<void> {
  // The name comes from the address, and one such as `constructor` would otherwise find an
  // inherited property.
  const habit = Object.hasOwn(HABITS, name) ? HABITS[name] : undefined;
  if (!habit) return sendNotFound(exchange);
  const { scene, seconds, hasTransportStream } = habit;
  // `segment` is undefined when the list or the whole stream is requested. That is how `refused`
  // can hand out its list and still answer 403 for each segment in it.
  const failure = habit.fail?.(segment);
  if (failure && (await failWith(failure, exchange))) return;
  // Compared with `undefined` because segment 0 is a valid request.
  if (segment !== undefined) {
    await sendBuffer(exchange, TRANSPORT_STREAM, sceneSegment(scene, segment));
  } else if (format === 'm3u8') {
    sendManifest(
      exchange,
      HLS,
      hlsSegments({ seconds }, (number) => `/stream/${name}/${number}.ts`),
    );
  } else if (hasTransportStream) {
    exchange.response.writeHead(200, { 'Content-Type': TRANSPORT_STREAM });
    await pour(exchange, endlessScene(scene));
  } else {
    sendNotFound(exchange);
  }
}

/** How long the programme runs that a channel showed at that moment; never beyond now. */
function secondsLeftAt(catalogue: Catalogue, id: number, time: number): number {
  // Times are in seconds. With now at 10,000 and a start at 7,000, a programme that stops at 8,800
  // gives 1,800, and one that stops at 11,000 gives 3,000. An unknown channel or a gap in the
  // programmes counts up to now, and the result is never below 60.
  const channel = catalogue.channels.get(id);
  const [programme] = channel ? programmesOf(channel, time, time + 1) : [];
  return Math.max(60, Math.min(programme?.stop ?? Infinity, Date.now() / 1000) - time);
}

const isScene = (name: string): name is Scene => (SCENES as readonly string[]).includes(name);
/**
 * Track names become folders for `readMedia`, and the route's own pattern lets slashes through, so
 * only these exact names are accepted.
 */
const isTrack = (name: string) =>
  /^(tracks\/(360p|180p|english|german)|protected\/(360p|english))$/.test(name);

/**
 * The film addresses also fit the pattern for habits further down. As no habit is called `film`,
 * that route would answer them with 404, so they have to be matched first.
 */
export const streamRoutes = (catalogue: Catalogue): Route[] => [
  [
    /^\/stream\/(\d+)(?:\.(ts|m3u8|mpd))?$/,
    (exchange, id, format) => {
      // A missing, zero or unreadable `utc` fails the comparison and leads to the live channel.
      const time = Number(exchange.query.get('utc'));
      return time > 0
        ? sendArchive(exchange, format, secondsLeftAt(catalogue, Number(id), time))
        : sendChannel(exchange, Number(id), format);
    },
  ],
  [
    /^\/stream\/film\.(m3u8|mpd)$/,
    (exchange, format) =>
      format === 'mpd'
        ? sendManifest(exchange, DASH, dashManifest({ seconds: 120 }))
        : sendManifest(exchange, HLS, hlsMaster({ seconds: 120 })),
  ],
  [/^\/stream\/film\.ts$/, (exchange) => sendRecording(exchange, 'archive-hd', 600)],
  [/^\/stream\/([a-z]\w*)\.(ts|m3u8)$/, (exchange, name, format) => sendHabit(exchange, name, format)],
  [
    /^\/stream\/([a-z]\w*)\/(\d+)\.ts$/,
    (exchange, name, segment) => sendHabit(exchange, name, 'ts', Number(segment)),
  ],
  [
    /^\/radio\/(\d+)(?:\.(mp3|aac))?$/,
    async (exchange, _id, ending) => {
      // The number of the station isn't used: every station plays the same file in the requested
      // format.
      const format = ending || 'mp3';
      exchange.response.writeHead(200, { 'Content-Type': format === 'mp3' ? 'audio/mpeg' : 'audio/aac' });
      await pour(exchange, endlessRadio(`radio.${format}`));
    },
  ],
  [
    /^\/media\/([^/]+)\/(\d+)\.ts$/,
    (exchange, scene, number) =>
      isScene(scene)
        ? sendBuffer(exchange, TRANSPORT_STREAM, sceneSegment(scene, Number(number)))
        : sendNotFound(exchange),
  ],
  [
    /^\/media\/([^.]+)\/(init\.mp4|\d+\.m4s)$/,
    (exchange, track, file) => {
      if (!isTrack(track)) return sendNotFound(exchange);
      // `parseInt` stops at the dot, so `12.m4s` gives 12.
      const data = file === 'init.mp4' ? readMedia(track, file) : trackSegment(track, parseInt(file));
      return sendBuffer(exchange, 'video/mp4', data);
    },
  ],
  [
    /^\/media\/([^.]+)\.m3u8$/,
    (exchange, track) => {
      // Without `seconds` this is no positive number, which `hlsSegments` takes as a live list.
      const seconds = Number(exchange.query.get('seconds'));
      // Subtitles are handled before the check for tracks, which would turn them away, and their
      // list names no initialisation segment.
      if (/^subtitles\/(en|de)$/.test(track)) {
        return sendManifest(
          exchange,
          HLS,
          hlsSegments({ seconds }, (number) => `/media/${track}/${number}.vtt`),
        );
      }
      if (!isTrack(track)) return sendNotFound(exchange);
      const list = hlsSegments(
        { seconds },
        (number) => `/media/${track}/${number}.m4s`,
        `/media/${track}/init.mp4`,
      );
      return sendManifest(exchange, HLS, list);
    },
  ],
  [
    /^\/media\/subtitles\/(en|de)\/(\d+)\.vtt$/,
    (exchange, language, number) =>
      send(exchange, 'text/vtt; charset=utf-8', subtitleSegment(language, Number(number))),
  ],
];
