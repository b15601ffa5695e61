/*
 * Names quality levels in two passes, as a repeated label shows only once all of them are known.
 */
import { formatBitrate, positiveNumberOrNull } from '../../controls/stats/stream-stats-rows';

export interface QualityLevel {
  height?: number | null;
  width?: number | null;
  bitrate?: number | null;
}

/** Names levels by their height, else by their bitrate; levels of the same height by both. */
export function formatQualityLevelLabels(levels: readonly QualityLevel[]): string[] {
  const labels = levels.map(({ height, width, bitrate }, index) => {
    // Without a height, 16:9 is assumed: a width of 1280 gives 720. With neither the result is 0,
    // which leads on to the bitrate and then to the position, counted from 1.
    const lines = positiveNumberOrNull(height) ?? ((positiveNumberOrNull(width) ?? 0) * 9) / 16;
    return lines > 0 ? `${Math.round(lines)}p` : (formatBitrate(bitrate) ?? String(index + 1));
  });
  return labels.map((label, index) => {
    const isUnique = labels.indexOf(label) === labels.lastIndexOf(label);
    const bitrate = formatBitrate(levels[index].bitrate);
    return isUnique || !bitrate ? label : `${label} (${bitrate})`;
  });
}
