import type { ResolvedPlayback } from '~common/playback-records';
import { WEB_PLAYERS } from '~common/settings/settings-rules';
import { isLivePlayback, isPlaybackExternallyTransferable } from '../../controller/resolved-playback';
import type {
  PagePlayer,
  PlaybackDiagnostic,
  PlaybackIssueCode,
} from '../../diagnostics/playback-diagnostic';
import {
  buildPlaybackRecommendations,
  buildTargetCapabilities,
  type ExternalPlayerTarget,
  type PlaybackRecommendation,
  type PlaybackRecommendationContext,
} from '../../diagnostics/playback-recommendations';
import {
  engineFamilyForTarget,
  playbackSourceKindOf,
  playbackSourceKindOfDiagnostic,
} from '../../diagnostics/playback-source-kind';

const EXTERNAL_PLAYERS: readonly ExternalPlayerTarget[] = ['mpv', 'vlc'];
const MOST_RECOMMENDATIONS = 3;

/** A failure on screen, with all that decides what can be done about it. */
export interface ViewFailure {
  diagnostic: PlaybackDiagnostic;
  playback: ResolvedPlayback;
  /** The player that failed just now. */
  player: PagePlayer;
  /** All that failed with this content. */
  failedPlayers: ReadonlySet<PagePlayer>;
  hasEmbeddedMpv: boolean;
  hasExternalPlayers: boolean;
  /** How often each was launched for this content, and came to an end or plays. */
  externalAttempts: Readonly<Record<ExternalPlayerTarget, number>>;
  alternativeSourceCount: number;
}

/** The ways out of a failure. An external player stays among them after it was tried, and brings the other one along. */
export function buildViewRecommendations(failure: ViewFailure): PlaybackRecommendation[] {
  const { externalAttempts } = failure;
  const context = recommendationContext(failure);
  const recommendations = [
    ...(helpsEmbeddedMpv(failure) ? [EMBEDDED_MPV] : []),
    ...buildPlaybackRecommendations(context),
    ...browserPlayerAfter(failure),
  ].slice(0, MOST_RECOMMENDATIONS);
  if (EXTERNAL_PLAYERS.some((player) => externalAttempts[player] > 0)) {
    for (const player of EXTERNAL_PLAYERS) addExternalPlayer(recommendations, player, context);
  }
  return leastTriedFirst(recommendations, externalAttempts).map((recommendation, index) => ({
    ...recommendation,
    priority: index === 0 ? 'primary' : 'secondary',
  }));
}

/** Plays here what browsers can't, so that nobody has to leave the page. */
const EMBEDDED_MPV: PlaybackRecommendation = {
  action: 'player',
  target: 'embedded-mpv',
  reason: 'external-codec-or-container-support',
  priority: 'primary',
};
const PLAYED_BY_MPV: readonly PlaybackIssueCode[] = [
  'unsupported-codec',
  'unsupported-container',
  'media-decode-error',
];

function helpsEmbeddedMpv({ diagnostic, playback, failedPlayers, hasEmbeddedMpv }: ViewFailure): boolean {
  return (
    hasEmbeddedMpv &&
    !failedPlayers.has('embedded-mpv') &&
    PLAYED_BY_MPV.includes(diagnostic.code) &&
    isPlaybackExternallyTransferable(playback)
  );
}

/** When mpv itself has failed, that says nothing about the stream. */
function browserPlayerAfter({ diagnostic, playback, player, failedPlayers }: ViewFailure) {
  if (player !== 'embedded-mpv' || diagnostic.code !== 'unknown-playback-error') return [];
  const kind = playbackSourceKindOf(playback.streamUrl);
  const target = WEB_PLAYERS.find((one) => !failedPlayers.has(one) && engineFamilyForTarget(kind, one));
  if (!target) return [];
  const way: PlaybackRecommendation = {
    action: 'player',
    target,
    reason: 'different-engine-family',
    priority: 'secondary',
  };
  return [way];
}

function recommendationContext(failure: ViewFailure): PlaybackRecommendationContext {
  const { diagnostic, playback, player, failedPlayers, hasExternalPlayers, alternativeSourceCount } = failure;
  const kind = playbackSourceKindOfDiagnostic(diagnostic);
  const externalTransferable = isPlaybackExternallyTransferable(playback);
  return {
    diagnostic,
    activeTarget: player,
    attemptedTargets: failedPlayers,
    targetCapabilities: buildTargetCapabilities(kind, hasExternalPlayers),
    source: {
      kind,
      isLive: isLivePlayback(playback),
      drm: externalTransferable ? 'none' : 'untransferable',
      externalTransferable,
    },
    alternativeSourceCount,
  };
}

/** Where it would help and was only left out for want of room, it takes the place of something else than the first. */
function addExternalPlayer(
  recommendations: PlaybackRecommendation[],
  player: ExternalPlayerTarget,
  context: PlaybackRecommendationContext,
): void {
  if (recommendations.some((one) => externalPlayerOf(one) === player)) return;
  const others = EXTERNAL_PLAYERS.filter((other) => other !== player);
  const attemptedTargets = new Set([...context.attemptedTargets, ...others]);
  const added = buildPlaybackRecommendations({ ...context, attemptedTargets }).find(
    (one) => externalPlayerOf(one) === player,
  );
  if (!added) return;
  if (recommendations.length >= MOST_RECOMMENDATIONS) {
    const dispensable = recommendations.findLastIndex((one) => !externalPlayerOf(one));
    if (dispensable < 1) return;
    recommendations.splice(dispensable, 1);
  }
  recommendations.push(added);
}

/** External players change places among themselves only. */
function leastTriedFirst(
  recommendations: readonly PlaybackRecommendation[],
  attempts: ViewFailure['externalAttempts'],
): PlaybackRecommendation[] {
  const attemptsOf = (one: PlaybackRecommendation): number => attempts[externalPlayerOf(one) ?? 'mpv'];
  const ordered = recommendations.filter(externalPlayerOf).sort((a, b) => attemptsOf(a) - attemptsOf(b));
  return recommendations.map((one) => (externalPlayerOf(one) && ordered.shift()) || one);
}

/** The external player that a recommendation is about. */
export function externalPlayerOf(recommendation: PlaybackRecommendation): ExternalPlayerTarget | undefined {
  return recommendation.action === 'player'
    ? EXTERNAL_PLAYERS.find((player) => player === recommendation.target)
    : undefined;
}
