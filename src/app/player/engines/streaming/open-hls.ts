/*
 * Plays HLS with hls.js, and also films served in pieces by a loader of their own. The listeners
 * are put on before the source is loaded, and share the state of this one opening: declared
 * levels, refusals and unreadable pieces. From these the error handler decides when to give up
 * although the library would go on, stops the loading and reports. Damage that only the browser's
 * decoder finds comes by the element's `error` event instead. An abort destroys the library's
 * instance.
 */
import type Hls from 'hls.js';
import type { FragmentLoaderConstructor, HlsConfig, LoadPolicy, RetryConfig } from 'hls.js';
import workerFile from 'hls.js/dist/hls.worker.js' with { loader: 'file' };
import { noteReadable } from '../../diagnostics/browser-access';
import { createHlsDiagnostic, classifyHlsError } from '../../diagnostics/hls-error';
import { sentInsteadOfPlaylist } from '../../diagnostics/playback-diagnostic';
import { collectStreamCodecs } from '../../diagnostics/stream-facts';
import { formatQualityLevelLabels } from '../tracks/quality-level-labels';
import { trackLabel, type StreamTracks } from '../tracks/stream-tracks';
import type { FilmByTime } from './film-by-time';
import { filmLoader } from './film-loader';
import { followLongPauses } from './live-return';
import { followOlderLists } from './older-lists';
import { Refusals } from './refusals';
import { metadataOf, type StreamRequest } from './stream-request';

const MIME_TYPE = 'application/x-mpegURL';
const SECONDS_DECODED_AHEAD = 1;
/** At the start, before any good one: then this is no stream. */
const MOST_UNREADABLE_PIECES = 2;
/** The library may go on trying the same one. */
const MOST_READING_ERRORS = 12;

/** Plays what the address leads to, or a film of another kind that is read in parts. */
export async function openHls(request: StreamRequest, film?: FilmByTime): Promise<StreamTracks | null> {
  const { default: Hls, LoadStats } = await import('hls.js');
  const { media, url, isLive, startTime, signal, onIssue, onTracksChange } = request;
  if (signal.aborted || !Hls.isSupported()) return null;
  // A start of -1 leaves the place to the library. A film needs its own loader for playlist and
  // pieces alike; other streams keep the usual one, and only their pieces are listened to.
  const hls = new Hls({
    startPosition: startTime || -1,
    workerPath: new URL(workerFile, document.baseURI).href,
    ...(film
      ? { loader: filmLoader(film, LoadStats) }
      : { fLoader: listeningLoader(Hls, (data) => request.carried?.read(data)) }),
    ...patientPolicies(Hls),
  });
  signal.addEventListener('abort', () => hls.destroy());
  media.addEventListener('error', () => skipDamage(hls, media), { signal });

  // The library forgets those that the browser cannot play.
  let declaredLevels: readonly unknown[] = [];
  hls.on(Hls.Events.MANIFEST_LOADED, (_, { levels }) => {
    declaredLevels = levels;
    noteReadable(url);
  });
  const takeList = followOlderLists(request);
  // Lists are compared within one level, as each has its own playlist.
  hls.on(Hls.Events.LEVEL_LOADED, (_, { level, details }) => takeList(level, details.m3u8));
  const refusals = new Refusals();
  hls.on(Hls.Events.FRAG_LOADED, () => refusals.forget());
  const unreadablePieces = new Set<unknown>();
  let readingErrors = 0;
  // Once the element has data, the number of unreadable pieces no longer makes an error fatal.
  let hasReadAny = false;
  media.addEventListener('loadeddata', () => (hasReadAny = true), { signal });
  hls.on(Hls.Events.ERROR, (_, error) => {
    if (error.details === Hls.ErrorDetails.FRAG_PARSING_ERROR) {
      readingErrors++;
      // A set, so that a piece tried again counts once.
      unreadablePieces.add(error.frag?.sn);
      // The library takes the tracks as told by this piece, and would append the next ones to no buffer.
      if (!hasReadAny && error.frag) hls.startLoad(error.frag.end);
    }
    // The third different piece is enough, or the thirteenth error where the library stays with
    // one or two pieces.
    const isUnreadable =
      !hasReadAny && (unreadablePieces.size > MOST_UNREADABLE_PIECES || readingErrors > MOST_READING_ERRORS);
    const isRefused = refusals.isFinal(error.response?.code ?? 0);
    const fatal = error.fatal || isRefused || isUnreadable;
    // The library does not know of the verdicts reached here and would go on with its retries,
    // which have no limit.
    if (fatal) hls.stopLoad();
    // Levels that the library dropped are included, so the diagnostic can name the very codecs
    // that the browser cannot play.
    const metadata = metadataOf(request, MIME_TYPE, collectStreamCodecs([...declaredLevels, ...hls.levels]));
    const issue = createHlsDiagnostic(classifyHlsError({ ...error, fatal }), metadata);
    const isNoPlaylist = error.details === Hls.ErrorDetails.MANIFEST_PARSING_ERROR;
    const sentInstead = isNoPlaylist ? sentInsteadOfPlaylist(error.response?.data) : undefined;
    if (issue) onIssue({ ...issue, sentInstead });
  });
  for (const name of [
    Hls.Events.AUDIO_TRACKS_UPDATED,
    Hls.Events.AUDIO_TRACK_SWITCHING,
    Hls.Events.LEVELS_UPDATED,
    Hls.Events.LEVEL_SWITCHED,
  ] as const) {
    hls.on(name, onTracksChange);
  }
  // It makes the elements of the tracks just after the later one of these.
  for (const name of [Hls.Events.SUBTITLE_TRACKS_UPDATED, Hls.Events.MEDIA_ATTACHED] as const) {
    hls.on(name, () => queueMicrotask(() => markDefaults(hls)));
  }
  const comeBack = (): void => {
    // There is no live position before a live playlist is known; then the place stays as it is.
    media.currentTime = hls.liveSyncPosition ?? media.currentTime;
  };
  if (isLive) followLongPauses(media, signal, { comeBack });
  hls.loadSource(url);
  hls.attachMedia(media);
  return tracksOf(hls);
}

function markDefaults(hls: Hls): void {
  // Tracks that have no element yet are passed over.
  for (const track of hls.subtitleTracks) if (track.trackNode) track.trackNode.default = track.default;
}

/** The browser gives up at a damaged piece. What comes behind it is good. */
function skipDamage(hls: Hls, media: HTMLMediaElement): void {
  // Network errors and sources of the wrong kind are not cured by a jump, and are left alone.
  if (media.error?.code !== MediaError.MEDIA_ERR_DECODE) return;
  // The decoder runs ahead of the picture. At 11.5 seconds, with pieces of 6, it looks for 12.5:
  // the piece that ends at 12 is passed over, and the one from 12 to 18 is taken as damaged.
  const decoded = media.currentTime + SECONDS_DECODED_AHEAD;
  const piece = hls.latestLevelDetails?.fragments.find(({ end }) => end > decoded);
  // An element does not play on after an error; attaching anew gives it a fresh source.
  hls.detachMedia();
  hls.attachMedia(media);
  if (!piece) return;
  hls.startLoad(piece.end);
  // The fresh source puts the element back to its beginning, so the place is set once the metadata
  // is there. Loading from `piece.end` alone would not move the picture.
  media.addEventListener('loadedmetadata', () => (media.currentTime = piece.end), { once: true });
}

/** Lets `listen` see each segment as it comes: later the library's worker has it. */
function listeningLoader(
  { DefaultConfig }: typeof Hls,
  listen: (data: unknown) => void,
): FragmentLoaderConstructor {
  const Loader = DefaultConfig.loader as unknown as FragmentLoaderConstructor;
  return class extends Loader {
    override load(...[context, config, callbacks]: Parameters<InstanceType<typeof Loader>['load']>): void {
      const onSuccess: typeof callbacks.onSuccess = (response, ...more) => {
        listen(response.data);
        callbacks.onSuccess(response, ...more);
      };
      // Only success is intercepted; the other callbacks reach the library unchanged.
      super.load(context, config, { ...callbacks, onSuccess });
    }
  };
}

/** As long as the engine has patience, a server that is away or busy may come back. What it refuses stays refused. */
const RETRIES: RetryConfig = {
  maxNumRetry: Infinity,
  retryDelayMs: 1000,
  maxRetryDelayMs: 4000,
  // A timeout, a code of 0 for no answer, and 503 are tried again; 404 is not, nor is an error
  // that has neither a timeout nor a response.
  shouldRetry: (_config, _count, isTimeout, response) =>
    isTimeout || response?.code === 0 || (response?.code ?? 0) >= 500,
};

function patientPolicies({ DefaultConfig }: typeof Hls): Partial<HlsConfig> {
  // Only the retries are replaced; the time limits stay those of the library. As it doubles the
  // delay each time, the waits are 1, 2, 4 and then again 4 seconds.
  const patient = ({ default: policy }: LoadPolicy): LoadPolicy => ({
    default: policy && { ...policy, errorRetry: RETRIES, timeoutRetry: RETRIES },
  });
  return {
    playlistLoadPolicy: patient(DefaultConfig.playlistLoadPolicy),
    fragLoadPolicy: patient(DefaultConfig.fragLoadPolicy),
  };
}

function tracksOf(hls: Hls): StreamTracks {
  return {
    audio: {
      list: () =>
        hls.audioTracks.map(({ name, lang }, id) => ({
          id,
          label: trackLabel(name, lang),
          selected: id === hls.audioTrack,
        })),
      select: (id) => {
        if (hls.audioTracks[id]) hls.audioTrack = id;
      },
    },
    quality: {
      // While the library chooses by itself `manualLevel` is -1, so no quality is marked as
      // selected.
      list: () =>
        formatQualityLevelLabels(hls.levels).map((label, id) => ({
          id,
          label,
          selected: id === hls.manualLevel,
        })),
      select: (id) => {
        // The id -1 gives the choice back to the library. `nextLevel` changes over from the next
        // piece on, so the picture goes on without the break that `currentLevel` would cause.
        if (id === -1 || hls.levels[id]) hls.nextLevel = id;
      },
    },
    readStats: () => {
      // Before a piece is shown there is no current level, and the one being loaded stands in for
      // it.
      const level = hls.levels.at(hls.currentLevel >= 0 ? hls.currentLevel : hls.loadLevel);
      const audio = hls.audioTracks.at(hls.audioTrack);
      // Where the sound comes in the same pieces as the picture there may be no audio track; its
      // codec is then taken from the level, while bitrate and channels stay undefined.
      return {
        container: 'HLS',
        width: level?.width,
        height: level?.height,
        nominalFps: level?.frameRate,
        streamBitrateBps: level?.bitrate,
        videoCodec: level?.videoCodec,
        audioCodec: audio?.audioCodec ?? level?.audioCodec,
        audioBitrateBps: audio?.bitrate,
        audioChannels: audio?.channels,
      };
    },
  };
}
