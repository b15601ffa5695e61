/*
 * Plays a DASH stream with Shaka Player and offers its sounds, qualities and figures. Listeners
 * and the manifest filter are put on a new player before it attaches and loads, so that the first
 * requests are already seen. What the manifest says is kept in a closure and goes into the
 * diagnostics of later errors. Ids of tracks are no lasting names but places in the list as the
 * player gives it at that moment. An abort of the request's signal destroys the player.
 */
import type shaka from 'shaka-player/dist/shaka-player.dash-es2021.js';
import { noteReadable } from '../../diagnostics/browser-access';
import {
  asDashErrorLike,
  createDashDiagnostic,
  createDashUnsupportedDiagnostic,
  createUnsupportedDrmDiagnostic,
  dashDispositionOfSeverity,
  isDashLoadInterrupted,
} from '../../diagnostics/dash-error';
import { drmSystemOfKeySystem } from '../../diagnostics/stream-facts';
import type { DiagnosticMetadata } from '../../diagnostics/playback-diagnostic';
import { formatQualityLevelLabels } from '../tracks/quality-level-labels';
import { NO_TRACKS, trackLabel, type StreamTracks } from '../tracks/stream-tracks';
import { followLongPauses } from './live-return';
import { readManifestFacts, type ManifestFacts } from './manifest-facts';
import { metadataOf, type StreamRequest } from './stream-request';

type Player = shaka.Player;
type Variant = shaka.extern.Track;

const MIME_TYPE = 'application/dash+xml';
const TRACK_EVENTS = ['trackschanged', 'adaptation', 'variantchanged'];

/**
 * Holds the promise and not the module, so streams opened at the same time share one import.
 */
let library: Promise<typeof shaka> | undefined;

export async function openDash(request: StreamRequest): Promise<StreamTracks | null> {
  const { media, url, isLive, startTime, drm, signal, onIssue, onTracksChange } = request;
  if (drm && !drm.supported) {
    onIssue(createUnsupportedDrmDiagnostic(drm.licenseType, metadataOf(request, MIME_TYPE)));
    return NO_TRACKS;
  }
  const { Player } = await loadLibrary();
  // An abort during the import fires before the listener below exists and would not be heard
  // there.
  if (signal.aborted) return null;
  if (!Player.isBrowserSupported()) {
    onIssue(createDashUnsupportedDiagnostic(metadataOf(request, MIME_TYPE)));
    return NO_TRACKS;
  }

  const player = new Player();
  signal.addEventListener('abort', () => player.destroy());
  for (const name of TRACK_EVENTS) player.addEventListener(name, onTracksChange);
  const metadata = followManifest(player, request);
  // `Object(error)` lets the severity be read off anything, even null. Without a given disposition
  // the severity decides, and where that yields none, nothing is reported.
  const report = (error: unknown, disposition = dashDispositionOfSeverity(Object(error).severity)): void => {
    const dashError = asDashErrorLike(error);
    if (!disposition || (dashError && isDashLoadInterrupted(dashError))) return;
    const issue = createDashDiagnostic(dashError, metadata(), disposition);
    // What was loaded before is still shown, until the player ends with its failure.
    if (issue) onIssue(issue);
  };
  player.addEventListener('error', (event) => report((event as CustomEvent).detail));
  if (isLive) followLongPauses(media, signal, { comeBack: () => player.goToLive() });
  if (drm) player.configure('drm.clearKeys', drm.clearKeys);
  try {
    await player.attach(media);
    // A start of 0 becomes null, which leaves the place to the player: the live edge, or the
    // beginning of a film.
    await player.load(url, startTime || null);
  } catch (error) {
    // A failed load is terminal whatever its severity says. One that was merely interrupted is
    // still passed over by `report`.
    report(error, 'terminal');
  }
  return tracksOf(player);
}

/** The page needs the library's polyfills once. */
function loadLibrary(): Promise<typeof shaka> {
  library ??= import('shaka-player/dist/shaka-player.dash-es2021.js').then(({ default: loaded }) => {
    loaded.polyfill.installAll();
    // It hands itself the keys of a stream as such an address, but this build cannot read them.
    loaded.net.NetworkingEngine.registerScheme('data', loaded.net.HttpFetchPlugin.parse);
    return loaded;
  });
  // Lets the next stream try the import again. The promise returned below still rejects for those
  // who wait on it now.
  library.catch(() => (library = undefined));
  return library;
}

/** What the newest manifest says of the stream, also when nothing of it can be played. */
function followManifest(player: Player, request: StreamRequest): () => DiagnosticMetadata {
  const MANIFEST = 0;
  let facts: ManifestFacts | null = null;
  player.getNetworkingEngine()?.registerResponseFilter((type, { data }) => {
    // A manifest that cannot be read leaves the facts of the one before in place.
    if (type === MANIFEST) facts = readManifestFacts(data) ?? facts;
    noteReadable(request.url);
  });
  const configured = drmSystemOfKeySystem(request.drm?.licenseType);
  return () => {
    // The system of the request counts even when the manifest does not name it; the set keeps it
    // from being listed twice.
    const drmSystems = new Set([...(facts?.drmSystems ?? []), ...(configured ? [configured] : [])]);
    return metadataOf(request, MIME_TYPE, { ...facts, drmSystems: [...drmSystems] });
  };
}

function tracksOf(player: Player): StreamTracks {
  // A variant is active also while the player chooses by itself. This tells the two apart: a
  // quality is marked as selected only after the user has fixed it.
  let isQualityFixed = false;
  const activeVariant = (): Variant | undefined => player.getVariantTracks().find(({ active }) => active);
  return {
    audio: {
      list: () =>
        player.getAudioTracks().map(({ label, language, active }, id) => ({
          id,
          label: trackLabel(label, language),
          selected: active,
        })),
      select: (id) => {
        const track = player.getAudioTracks().at(id);
        if (track) player.selectAudioTrack(track);
      },
    },
    quality: {
      list: () => {
        // `select` must build its list by the same function, or an id would lead to another
        // quality than the one shown.
        const variants = qualityVariants(player.getVariantTracks());
        const labels = formatQualityLevelLabels(
          variants.map(({ height, width, bandwidth }) => ({ height, width, bitrate: bandwidth })),
        );
        return variants.map(({ active }, id) => ({
          id,
          label: labels[id],
          selected: isQualityFixed && active,
        }));
      },
      select: (id) => {
        // The id -1 turns the automatic choice on again. Any other id without a variant, as from a
        // list that has since become shorter, changes nothing.
        const variant = id === -1 ? undefined : qualityVariants(player.getVariantTracks())[id];
        if (!variant && id !== -1) return;
        isQualityFixed = variant !== undefined;
        // Comes before the choice of a variant: with adaptation still on, the player could soon
        // switch away from it.
        player.configure('abr.enabled', !isQualityFixed);
        // The second argument drops what is buffered, so the new quality is seen without first
        // playing out the old one.
        if (variant) player.selectVariantTrack(variant, true);
      },
    },
    readStats: () => {
      const variant = activeVariant();
      return variant
        ? {
            container: variant.mimeType,
            width: variant.width,
            height: variant.height,
            nominalFps: variant.frameRate,
            streamBitrateBps: variant.bandwidth,
            videoBitrateBps: variant.videoBandwidth,
            audioBitrateBps: variant.audioBandwidth,
            videoCodec: variant.videoCodec,
            audioCodec: variant.audioCodec,
            audioChannels: variant.channelsCount,
            audioSampleRateHz: variant.audioSamplingRate,
          }
        : null;
    },
  };
}

/** A variant is a picture with a sound. Those with the sound that plays now differ in quality only. */
function qualityVariants(variants: readonly Variant[]): Variant[] {
  // Given 1080 and 720 lines, each with sounds 1 and 2, and 720 with sound 2 active, the two
  // variants with sound 2 stay, 1080 first. Without an id of the sound its language decides, and
  // while nothing is active all variants stay. At equal height the higher bandwidth comes first.
  const active = variants.find((variant) => variant.active);
  return variants
    .filter((variant) =>
      active?.audioId == null
        ? !active || variant.language === active.language
        : variant.audioId === active.audioId,
    )
    .sort((a, b) => (b.height ?? 0) - (a.height ?? 0) || b.bandwidth - a.bandwidth);
}
