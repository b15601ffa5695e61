/*
 * Checks how quality levels are named from whatever is known of them.
 */
import { expect, it } from 'vitest';
import { formatQualityLevelLabels, type QualityLevel } from './quality-level-labels';

// A height of 0 counts as unknown, so the fifth level gets its position. Equal heights gain a
// bitrate where there is one.
it.each<[QualityLevel[], string[]]>([
  [
    [{ height: 1080 }, { width: 1280 }, { bitrate: 800_000 }, { bitrate: 1_500_000 }, { height: 0 }],
    ['1080p', '720p', '800 kbps', '1.5 Mbps', '5'],
  ],
  [
    [{ height: 720, bitrate: 3_000_000 }, { height: 720, bitrate: 1_500_000 }, { height: 720 }],
    ['720p (3.0 Mbps)', '720p (1.5 Mbps)', '720p'],
  ],
])('names the levels %j', (levels, labels) => {
  expect(formatQualityLevelLabels(levels)).toEqual(labels);
});
