/*
 * Works out what to offer after a failure: another try, another copy of the content or another
 * player. buildTargetCapabilities describes the players for a kind of stream, and its list comes
 * back in the context of buildPlaybackRecommendations. There the list is checked, the issue code
 * picks candidates in order of preference, and players that are unavailable or whose engine has
 * already failed are dropped. If the list does not pass the check, no player is offered and only a
 * retry or another copy remains.
 */
import type { InlinePlayerTarget, PagePlayer, PlaybackDiagnostic } from './playback-diagnostic';
import {
  engineFamilyForTarget,
  type PlaybackEngineFamily,
  type PlaybackSourceKind,
} from './playback-source-kind';

export type PlaybackRecommendationReason =
  | 'retry-transient-failure'
  | 'retry-unknown-failure'
  | 'alternative-source-available'
  | 'different-engine-family'
  | 'external-codec-or-container-support'
  | 'external-browser-access'
  | 'compatible-drm-path';

export type ExternalPlayerTarget = 'mpv' | 'vlc';
export type RecommendationTarget = PagePlayer | ExternalPlayerTarget;

type Candidate =
  | { action: 'retry' | 'alternative-source'; reason: PlaybackRecommendationReason }
  | { action: 'player'; target: RecommendationTarget; reason: PlaybackRecommendationReason };

/** A way out of a failure. */
export type PlaybackRecommendation = Candidate & { priority: 'primary' | 'secondary' };

const INLINE_TARGETS: readonly InlinePlayerTarget[] = ['videojs', 'html5', 'artplayer'];
const EXTERNAL_TARGETS: readonly ExternalPlayerTarget[] = ['mpv', 'vlc'];
/**
 * The embedded player is not among these, though its type allows it as a target, so it gets no
 * capability.
 */
const RECOMMENDATION_TARGETS: readonly RecommendationTarget[] = [...INLINE_TARGETS, ...EXTERNAL_TARGETS];

export type PlaybackTargetCapability =
  | { kind: 'external'; target: ExternalPlayerTarget; available: boolean }
  | {
      kind: 'inline';
      target: InlinePlayerTarget;
      available: boolean;
      /** What would decode the stream there; null when nothing can. */
      engineFamily: PlaybackEngineFamily | null;
    };

export interface PlaybackRecommendationContext {
  diagnostic: PlaybackDiagnostic;
  /** The one that failed. */
  activeTarget: RecommendationTarget;
  /** All that were tried with this content. */
  attemptedTargets: ReadonlySet<RecommendationTarget>;
  /** See `buildTargetCapabilities`. */
  targetCapabilities: readonly PlaybackTargetCapability[];
  source: {
    kind: PlaybackSourceKind;
    isLive: boolean;
    drm: 'none' | 'untransferable';
    /** Whether address and headers are all that another program needs. */
    externalTransferable: boolean;
  };
  /** Other copies of the same content. */
  alternativeSourceCount: number;
}

/** What each player could do with a stream of this kind. */
export function buildTargetCapabilities(
  sourceKind: PlaybackSourceKind,
  managedExternalPlayersAvailable: boolean,
): PlaybackTargetCapability[] {
  // For `dash` videojs gets the family null and is unavailable, while html5 and artplayer both get
  // dash-library.
  return [
    ...INLINE_TARGETS.map((target) => {
      const engineFamily = engineFamilyForTarget(sourceKind, target);
      return { kind: 'inline' as const, target, available: engineFamily !== null, engineFamily };
    }),
    ...EXTERNAL_TARGETS.map((target) => ({
      kind: 'external' as const,
      target,
      available: managedExternalPlayersAvailable,
    })),
  ];
}

/** The best three at most, the best first. */
export function buildPlaybackRecommendations(
  context: PlaybackRecommendationContext,
): PlaybackRecommendation[] {
  const capabilities = checkedCapabilities(context);
  // Filtering comes before the cut, so a dropped player makes room: after an HLS decode error in
  // artplayer with videojs already tried, videojs falls out and another copy moves up to third
  // place.
  return listRecommendationCandidates(context, capabilities)
    .filter(
      (candidate) => candidate.action !== 'player' || isWorthTrying(candidate.target, context, capabilities),
    )
    .slice(0, 3)
    .map((candidate, index) => ({ ...candidate, priority: index === 0 ? 'primary' : 'secondary' }));
}

type Capabilities = ReadonlyMap<RecommendationTarget, PlaybackTargetCapability>;

/** Null when they contradict what is known of the stream, or of the player that just tried to play it. */
function checkedCapabilities(context: PlaybackRecommendationContext): Capabilities | null {
  const { targetCapabilities, activeTarget, source } = context;
  // A doubled target overwrites its earlier entry, so the map is then smaller than the list.
  // Comparing both sizes below finds gaps as well as duplicates.
  const capabilities = new Map(targetCapabilities.map((capability) => [capability.target, capability]));
  const isComplete =
    targetCapabilities.length === RECOMMENDATION_TARGETS.length &&
    capabilities.size === RECOMMENDATION_TARGETS.length;
  // An inline entry must name the very family that the table gives for this kind, and cannot be
  // available without one. A family marked as unavailable is accepted.
  const isConsistent = targetCapabilities.every(
    (capability) =>
      capability.kind === 'external' ||
      (capability.engineFamily === engineFamilyForTarget(source.kind, capability.target) &&
        (capability.engineFamily !== null || !capability.available)),
  );
  // The active player must be an available inline one. With mpv, vlc or the embedded player active
  // the result is therefore null too, and no player is suggested.
  return isComplete && isConsistent && familyOf(activeTarget, capabilities) ? capabilities : null;
}

function familyOf(
  target: RecommendationTarget,
  capabilities: Capabilities | null,
): PlaybackEngineFamily | null {
  const capability = capabilities?.get(target);
  return capability?.kind === 'inline' && capability.available ? capability.engineFamily : null;
}

/** All that could help with this kind of failure, whether it was tried before or not. */
function listRecommendationCandidates(
  context: PlaybackRecommendationContext,
  capabilities: Capabilities | null,
): Candidate[] {
  const { diagnostic, source, activeTarget, alternativeSourceCount } = context;
  const { code } = diagnostic;
  // Anything but a whole positive number, such as 1.5 or NaN, counts as no copy.
  const alternative: Candidate[] =
    Number.isSafeInteger(alternativeSourceCount) && alternativeSourceCount > 0
      ? [{ action: 'alternative-source', reason: 'alternative-source-available' }]
      : [];
  const retry = (reason: PlaybackRecommendationReason): Candidate => ({ action: 'retry', reason });
  const externalPlayers = (reason: PlaybackRecommendationReason): Candidate[] =>
    EXTERNAL_TARGETS.map((target) => ({ action: 'player', target, reason }));
  // Gives nothing for MPEG-TS, DASH and native media: their inline players share one engine, so
  // OTHER_ENGINE has no entry for them.
  const otherEngine = (reason: PlaybackRecommendationReason): Candidate[] => {
    const family = familyOf(activeTarget, capabilities);
    const target = family && OTHER_ENGINE[family];
    return target ? [{ action: 'player', target, reason }] : [];
  };

  // All three signs must agree. An unknown error then passes the retry below and reaches the
  // default case, where mpv and vlc come first.
  const isDashUnsupported =
    diagnostic.runtimeSupport === 'dash-browser-unsupported' &&
    diagnostic.source === 'shaka' &&
    source.kind === 'dash';
  // These two codes are settled before the capabilities are looked at, so their reason stays the
  // same when the list was rejected. From there on a rejected list ends in a retry, whatever the
  // code.
  if (code === 'part-missing') return [retry('retry-transient-failure')];
  if (code === 'network-error') return [retry('retry-transient-failure'), ...alternative];
  if (!capabilities || (code === 'unknown-playback-error' && !isDashUnsupported)) {
    return [retry('retry-unknown-failure'), ...alternative];
  }
  switch (code) {
    case 'browser-access-error':
      return [...externalPlayers('external-browser-access'), ...alternative];
    case 'media-decode-error':
      return [
        // The damaged moment of a channel has passed by then.
        ...(source.isLive ? [retry('retry-transient-failure')] : []),
        ...otherEngine('different-engine-family'),
        ...externalPlayers('external-codec-or-container-support'),
        ...alternative,
      ];
    // The other copy stands before the external players, so when all four candidates remain the
    // limit costs vlc its place and not the copy.
    case 'drm-or-encryption':
      return [
        ...otherEngine('compatible-drm-path'),
        ...alternative,
        ...externalPlayers('compatible-drm-path'),
      ];
    // Takes unsupported containers and codecs, and the unknown error of a browser that cannot play
    // DASH.
    default:
      return [
        ...(isMissingMpegSound(diagnostic) ? otherEngine('different-engine-family') : []),
        ...externalPlayers('external-codec-or-container-support'),
        ...alternative,
      ];
  }
}

/** Browsers play it, but the first framework does not hand it to them. */
const isMissingMpegSound = ({ source, missing, audioCodecs }: PlaybackDiagnostic): boolean =>
  source === 'vhs' && missing === 'sound' && audioCodecs.includes('mp2');

/** Two libraries play the same HLS streams, and one may get over what the other does not. */
const OTHER_ENGINE: Partial<Record<PlaybackEngineFamily, InlinePlayerTarget>> = {
  'framework-streaming': 'html5',
  'hls-library': 'videojs',
};

function isWorthTrying(
  target: RecommendationTarget,
  { activeTarget, attemptedTargets, source }: PlaybackRecommendationContext,
  capabilities: Capabilities | null,
): boolean {
  const capability = capabilities?.get(target);
  // The active player is compared by itself because attemptedTargets need not contain it. Without
  // capabilities every player is refused.
  if (!capability?.available || target === activeTarget || attemptedTargets.has(target)) return false;
  // Either fact alone rules out mpv and vlc, which leaves a protected DASH stream with other
  // copies at most.
  if (capability.kind === 'external') return source.externalTransferable && source.drm === 'none';
  // An engine that failed in one player is spent for the others: after artplayer was tried on HLS,
  // html5 is refused as well. Tried external players give null here, which matches no candidate,
  // since an available inline entry always has a family once the list is checked.
  const failedFamilies = [...attemptedTargets].map((attempted) => familyOf(attempted, capabilities));
  return !failedFamilies.includes(capability.engineFamily);
}
