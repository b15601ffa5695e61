/*
 * Checks which ways out of a playback failure are offered, in what order and with which priority.
 * A helper builds a failure from defaults, runs it through buildViewRecommendations and shortens
 * each result to a string such as "mpv primary". The table pairs such lists with the expected
 * ones, and a single assertion compares them.
 */
import { expect, it } from 'vitest';
import { buildDiagnosticMetadata, createPlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import type { PlaybackDiagnosticInput } from '../../diagnostics/playback-diagnostic';
import { buildViewRecommendations, type ViewFailure } from './view-recommendations';

const streamUrl = 'http://tv.example/film.m3u8';

/**
 * Defaults describe an HLS stream that failed in html5, with external players at hand, no embedded
 * mpv, no launches so far and one other copy. The address is taken out of the overrides so that
 * metadata and playback share it. The rest is spread last and replaces whole values: a case that
 * changes player must also set failedPlayers.
 */
function recommend(
  code: PlaybackDiagnosticInput['code'],
  { streamUrl: url = streamUrl, ...failure }: Partial<ViewFailure> & { streamUrl?: string } = {},
): string[] {
  const metadata = buildDiagnosticMetadata({ url });
  return buildViewRecommendations({
    diagnostic: createPlaybackDiagnostic({ code, source: 'hls', metadata }),
    playback: { streamUrl: url, title: 'Film' },
    player: 'html5',
    failedPlayers: new Set(['html5']),
    hasEmbeddedMpv: false,
    hasExternalPlayers: true,
    externalAttempts: { mpv: 0, vlc: 0 },
    alternativeSourceCount: 1,
    ...failure,
  }).map((one) => `${one.action === 'player' ? one.target : one.action} ${one.priority}`);
}

/**
 * With this in the playback, mpv and VLC must stay out of the list even when externalAttempts
 * counts a launch, which otherwise brings both in.
 */
const drm = { licenseType: 'clearkey', supported: true, clearKeys: {} };

// The lists are computed while the table is built, so an exception in one call stops the whole
// file from loading. An example of making room: videojs, alternative-source and mpv fill the three
// places; after one mpv launch VLC replaces alternative-source, the last entry that is no external
// player, and then moves ahead of mpv with 0 attempts against 1.
it.each<[string, string[], string[]]>([
  [
    'offers external players for what the page cannot decode',
    recommend('unsupported-codec'),
    ['mpv primary', 'vlc secondary', 'alternative-source secondary'],
  ],
  [
    'offers first the player that has them in the page',
    recommend('unsupported-codec', { hasEmbeddedMpv: true }),
    ['embedded-mpv primary', 'mpv secondary', 'vlc secondary'],
  ],
  [
    'offers that one neither again nor against a lost connection',
    [
      ...recommend('unsupported-codec', {
        hasEmbeddedMpv: true,
        failedPlayers: new Set(['html5', 'embedded-mpv']),
        alternativeSourceCount: 0,
      }),
      ...recommend('network-error', { hasEmbeddedMpv: true, alternativeSourceCount: 0 }),
    ],
    ['mpv primary', 'vlc secondary', 'retry primary'],
  ],
  [
    'offers a player of the browser after mpv itself has failed',
    recommend('unknown-playback-error', {
      hasEmbeddedMpv: true,
      player: 'embedded-mpv',
      failedPlayers: new Set(['embedded-mpv']),
      alternativeSourceCount: 0,
    }),
    ['retry primary', 'videojs secondary'],
  ],
  [
    'then puts the one first that was not tried',
    recommend('unsupported-codec', { externalAttempts: { mpv: 1, vlc: 0 } }),
    ['vlc primary', 'mpv secondary', 'alternative-source secondary'],
  ],
  [
    'has room for one external player',
    recommend('drm-or-encryption'),
    ['videojs primary', 'alternative-source secondary', 'mpv secondary'],
  ],
  [
    'makes room for the other once that was tried',
    recommend('drm-or-encryption', { externalAttempts: { mpv: 1, vlc: 0 } }),
    ['videojs primary', 'vlc secondary', 'mpv secondary'],
  ],
  [
    'keeps the one that was tried beside the player in the page',
    recommend('media-decode-error', { hasEmbeddedMpv: true, externalAttempts: { mpv: 1, vlc: 0 } }),
    ['embedded-mpv primary', 'vlc secondary', 'mpv secondary'],
  ],
  [
    'offers no player that has failed, and to load a damaged channel again',
    recommend('media-decode-error', { failedPlayers: new Set(['html5', 'videojs']) }),
    ['retry primary', 'mpv secondary', 'vlc secondary'],
  ],
  [
    'keeps protected streams in the page, also after a launch',
    recommend('unsupported-codec', {
      playback: { streamUrl, title: 'Film', drm },
      externalAttempts: { mpv: 1, vlc: 0 },
    }),
    ['alternative-source primary'],
  ],
  [
    'knows of no other player in a browser',
    recommend('unsupported-codec', { hasExternalPlayers: false, alternativeSourceCount: 0 }),
    [],
  ],
  [
    'tries once more when the network failed',
    recommend('network-error'),
    ['retry primary', 'alternative-source secondary'],
  ],
])('%s', (_, recommendations, expected) => {
  // Order and length count too, so an extra or swapped entry fails.
  expect(recommendations).toEqual(expected);
});
