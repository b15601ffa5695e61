/*
 * Checks which ways out of a failure are offered, and in what order. A table row names only what
 * matters to it; contextOf fills in the rest and builds diagnostic and capabilities with the real
 * functions, and recommend flattens the answer to one string. The later tests look at the full
 * objects and at capability lists that contradict themselves.
 */
import { expect, it } from 'vitest';
import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  type PlaybackIssueCode,
} from './playback-diagnostic';
import {
  buildPlaybackRecommendations,
  buildTargetCapabilities,
  type PlaybackRecommendationContext,
  type RecommendationTarget,
} from './playback-recommendations';
import type { PlaybackSourceKind } from './playback-source-kind';

interface Case {
  code: PlaybackIssueCode;
  kind?: PlaybackSourceKind;
  active?: RecommendationTarget;
  tried?: RecommendationTarget[];
  copies?: number;
  /**
   * Makes mpv and vlc unavailable.
   */
  isWeb?: boolean;
  /**
   * Sets both facts that keep a stream from external players: its protection and the transferable
   * flag.
   */
  isProtected?: boolean;
  dashUnsupported?: boolean;
}

function contextOf(given: Case): PlaybackRecommendationContext {
  // The active player is not added to `tried`, so rows without it also show that the player that
  // failed is left out by itself.
  const { code, kind = 'hls', active = 'videojs', tried = [], copies = 1 } = given;
  // The source has to follow the kind, since the exception for unsupported DASH holds only for a
  // diagnostic from shaka.
  return {
    diagnostic: createPlaybackDiagnostic({
      code,
      source: kind === 'dash' ? 'shaka' : 'hls',
      metadata: buildDiagnosticMetadata({ url: 'http://tv.example/1' }),
      runtimeSupport: given.dashUnsupported ? 'dash-browser-unsupported' : undefined,
    }),
    activeTarget: active,
    attemptedTargets: new Set(tried),
    targetCapabilities: buildTargetCapabilities(kind, !given.isWeb),
    source: {
      kind,
      isLive: false,
      drm: given.isProtected ? 'untransferable' : 'none',
      externalTransferable: !given.isProtected,
    },
    alternativeSourceCount: copies,
  };
}

const recommend = (context: PlaybackRecommendationContext): string =>
  buildPlaybackRecommendations(context)
    .map((way) => (way.action === 'player' ? way.target : way.action))
    .join(' ');

// With two copies and a decode error four candidates remain, and the limit of three cuts off the
// copy. In the artplayer rows videojs is the other engine, as html5 shares the HLS library with
// artplayer. A count of 1.5 copies is treated like none.
it.each<[string, Case]>([
  ['retry', { code: 'network-error', copies: 0 }],
  ['retry', { code: 'network-error', copies: 1.5 }],
  ['retry alternative-source', { code: 'unknown-playback-error' }],
  ['html5 mpv vlc', { code: 'media-decode-error', copies: 2 }],
  ['html5 mpv vlc', { code: 'media-decode-error', tried: ['videojs'] }],
  ['videojs mpv vlc', { code: 'media-decode-error', active: 'artplayer', tried: ['html5', 'artplayer'] }],
  [
    'mpv vlc alternative-source',
    { code: 'media-decode-error', active: 'artplayer', tried: ['html5', 'videojs'] },
  ],
  ['mpv vlc alternative-source', { code: 'media-decode-error', kind: 'mpegts' }],
  ['vlc alternative-source', { code: 'unsupported-codec', tried: ['mpv'] }],
  ['alternative-source', { code: 'unsupported-codec', isWeb: true }],
  ['mpv vlc alternative-source', { code: 'browser-access-error' }],
  ['videojs alternative-source mpv', { code: 'drm-or-encryption', active: 'html5' }],
  ['alternative-source', { code: 'drm-or-encryption', kind: 'dash', active: 'html5', isProtected: true }],
  ['', { code: 'drm-or-encryption', kind: 'dash', active: 'html5', isProtected: true, copies: 0 }],
  ['retry alternative-source', { code: 'media-decode-error', kind: 'dash', active: 'videojs' }],
  [
    'mpv vlc alternative-source',
    { code: 'unknown-playback-error', kind: 'dash', active: 'html5', dashUnsupported: true },
  ],
])('offers "%s" after %j', (ways, given) => {
  expect(recommend(contextOf(given))).toBe(ways);
});

it('puts one way first and gives its reason', () => {
  // The single other copy would be fourth here, so it is missing from the result.
  expect(buildPlaybackRecommendations(contextOf({ code: 'media-decode-error' }))).toEqual([
    { action: 'player', target: 'html5', reason: 'different-engine-family', priority: 'primary' },
    {
      action: 'player',
      target: 'mpv',
      reason: 'external-codec-or-container-support',
      priority: 'secondary',
    },
    {
      action: 'player',
      target: 'vlc',
      reason: 'external-codec-or-container-support',
      priority: 'secondary',
    },
  ]);
});

it('names no player when what they can do contradicts itself', () => {
  const context = contextOf({ code: 'unsupported-codec', kind: 'dash', active: 'html5' });
  const [videojs, ...others] = context.targetCapabilities;
  // The lists are one target short, of the right length but with html5 twice, and with videojs
  // available although it has no engine for DASH. Without these changes the answer would be mpv,
  // vlc and the other copy.
  const lists = [others, [...others, others[0]], [{ ...videojs, available: true }, ...others]];
  for (const targetCapabilities of lists) {
    expect(recommend({ ...context, targetCapabilities })).toBe('retry alternative-source');
  }
});
