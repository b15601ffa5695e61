/*
 * Checks the text that stream figures turn into. The helper fills a partial set of figures up with
 * nulls and shortens the label keys, so a case names just what it sets and reads as one line per
 * row. The shapes of pictures are checked on their own at the end.
 */
import { describe, expect, it } from 'vitest';
import type { PlayerStreamStats } from '../../controller/player-controller';
import { buildStreamStatsRows, describeAspectRatio } from './stream-stats-rows';

const NOTHING: PlayerStreamStats = {
  width: null,
  height: null,
  fps: null,
  nominalFps: null,
  streamBitrateBps: null,
  videoBitrateBps: null,
  audioBitrateBps: null,
  videoCodec: null,
  audioCodec: null,
  audioChannels: null,
  audioSampleRateHz: null,
  container: null,
  bufferedAheadSeconds: null,
  droppedFrames: null,
  totalFrames: null,
};

function rows(stats: Partial<PlayerStreamStats>): string[] {
  return buildStreamStatsRows({ ...NOTHING, ...stats }).map(
    ({ labelKey, value }) => `${labelKey.replace('EMBEDDED_MPV.PLAYER.STATS_', '')}: ${value}`,
  );
}

describe('rows of stream figures', () => {
  it('lists everything that is known', () => {
    const all = rows({
      width: 960,
      height: 540,
      fps: 25.004,
      nominalFps: 25,
      streamBitrateBps: 5_432_100,
      videoBitrateBps: 4_500_000,
      audioBitrateBps: 128_000,
      videoCodec: 'avc1.640028',
      audioCodec: 'mp4a.40.2',
      audioChannels: 2,
      audioSampleRateHz: 44_100,
      container: ' HLS ',
      bufferedAheadSeconds: 12.34,
      droppedFrames: 3,
      totalFrames: 1000,
    });
    // The comparison includes the order, so this also fixes the sequence in which the rows are
    // shown.
    expect(all).toEqual([
      'RESOLUTION: 960 × 540 · 16:9',
      'FRAME_RATE: 25 fps',
      'NOMINAL_FRAME_RATE: 25 fps',
      'STREAM_BITRATE: 5.4 Mbps',
      'VIDEO: avc1 · 4.5 Mbps',
      'AUDIO: mp4a · 128 kbps',
      'AUDIO_CHANNELS: Stereo',
      'SAMPLE_RATE: 44.1 kHz',
      'CONTAINER: HLS',
      'BUFFER: 12.3 s',
      'DROPPED_FRAMES: 3 (0.30%)',
    ]);
  });

  // A height of 0 drops the size as well as the shape. A measured rate of 0 is kept, a nominal one
  // is not. One frame of 200,000 is 0.0005 %, which would otherwise read as 0.00.
  it.each<[Partial<PlayerStreamStats>, string[]]>([
    [{}, []],
    [{ width: 960, height: 0 }, []],
    [{ fps: 0, nominalFps: 0 }, ['FRAME_RATE: 0 fps']],
    [{ fps: 23.976 }, ['FRAME_RATE: 23.98 fps']],
    [{ streamBitrateBps: 12_600_000 }, ['STREAM_BITRATE: 13 Mbps']],
    [{ videoCodec: 'hevc' }, ['VIDEO: hevc']],
    [{ audioBitrateBps: 640_000 }, ['AUDIO: 640 kbps']],
    [{ audioChannels: '6' }, ['AUDIO_CHANNELS: 5.1']],
    [{ audioChannels: 'STEREO' }, ['AUDIO_CHANNELS: Stereo']],
    [{ audioChannels: '5.1(side)' }, ['AUDIO_CHANNELS: 5.1(side)']],
    [{ audioChannels: 3 }, ['AUDIO_CHANNELS: 3 ch']],
    [{ droppedFrames: 0, totalFrames: 500 }, ['DROPPED_FRAMES: 0 (0.00%)']],
    [{ droppedFrames: 1, totalFrames: 200_000 }, ['DROPPED_FRAMES: 1 (<0.01%)']],
    [{ droppedFrames: 4 }, ['DROPPED_FRAMES: 4']],
  ])('%j', (stats, expected) => expect(rows(stats)).toEqual(expected));
});

// 2340 × 1000 is within 1 % of both 21:9 and 2.35:1, and the nearer 21:9 wins. 704 × 576 has no
// named shape and is reduced by 64. 1917 and 1000 share no divisor, so a decimal is left.
it.each([
  [720, 576, '5:4'],
  [960, 400, '2.39:1'],
  [704, 576, '11:9'],
  [1000, 300, '10:3'],
  [2340, 1000, '21:9'],
  [1917, 1000, '1.92:1'],
])('a picture of %i × %i has the shape %s', (width, height, shape) =>
  expect(describeAspectRatio(width, height)).toBe(shape),
);
