/*
 * Turns raw stream figures into labelled rows of text. The figures go through formatters that
 * accept unknown values and give either text or null, and rows with null are dropped at the end.
 * Types are checked at run time by a few shared helpers, so that a figure of the wrong kind leads
 * to a missing row and not to NaN on the screen.
 */
import type { PlayerStreamStats } from '../../controller/player-controller';

export interface PlayerStreamStatsRow {
  labelKey: string;
  value: string;
}

type Value = string | null;

/** The figures of a stream as text; what is not known is left out. */
export function buildStreamStatsRows(stats: PlayerStreamStats | null): PlayerStreamStatsRow[] {
  if (!stats) return [];
  // The order of the keys is the order of the rows, and each key ends a translation key. A nominal
  // rate of 0 is dropped beforehand, as formatFrameRate would show it.
  const rows: Record<string, Value> = {
    RESOLUTION: joined(
      formatResolution(stats.width, stats.height),
      describeAspectRatio(stats.width, stats.height),
    ),
    FRAME_RATE: formatFrameRate(stats.fps),
    NOMINAL_FRAME_RATE: formatFrameRate(positiveNumberOrNull(stats.nominalFps)),
    STREAM_BITRATE: formatBitrate(stats.streamBitrateBps),
    VIDEO: joined(codecLabel(stats.videoCodec), formatBitrate(stats.videoBitrateBps)),
    AUDIO: joined(codecLabel(stats.audioCodec), formatBitrate(stats.audioBitrateBps)),
    AUDIO_CHANNELS: formatAudioChannels(stats.audioChannels),
    SAMPLE_RATE: formatSampleRate(stats.audioSampleRateHz),
    CONTAINER: trimmed(stats.container),
    BUFFER: formatBufferedSeconds(stats.bufferedAheadSeconds),
    DROPPED_FRAMES: formatDroppedFrames(stats.droppedFrames, stats.totalFrames),
  };
  return Object.entries(rows).flatMap(([name, value]) =>
    value === null ? [] : { labelKey: `EMBEDDED_MPV.PLAYER.STATS_${name}`, value },
  );
}

const ASPECT_RATIOS: Readonly<Record<string, number>> = {
  '1:1': 1,
  '5:4': 5 / 4,
  '4:3': 4 / 3,
  '3:2': 3 / 2,
  '16:10': 16 / 10,
  '16:9': 16 / 9,
  '2:1': 2,
  '21:9': 21 / 9,
  '2.35:1': 2.35,
  '2.39:1': 2.39,
  '9:16': 9 / 16,
};

/** The usual name of a picture's shape where it is within 1 % of one. */
export function describeAspectRatio(width: unknown, height: unknown): Value {
  const [w, h] = [positiveNumberOrNull(width), positiveNumberOrNull(height)];
  if (w === null || h === null) return null;
  const ratio = w / h;
  // The margin is relative to each named shape and several may fit, hence the sort. 960 × 400 is
  // 2.4, which is 0.01 from 2.39 and inside its margin of 0.0239, but 0.05 from 2.35 and outside
  // 0.0235.
  const [nearest] = Object.entries(ASPECT_RATIOS)
    .map(([name, value]) => ({ name, value, difference: Math.abs(ratio - value) }))
    .filter(({ value, difference }) => difference <= value / 100)
    .sort((a, b) => a.difference - b.difference);
  if (nearest) return nearest.name;
  // No name fits, so small whole terms are tried: 704 × 576 gives 11:9. If a term is above 32, the
  // ratio is given as a decimal.
  const divisor = greatestCommonDivisor(Math.round(w), Math.round(h)) || 1;
  const terms = [Math.round(w) / divisor, Math.round(h) / divisor];
  return terms.every((term) => term <= 32) ? terms.join(':') : `${ratio.toFixed(2)}:1`;
}

export function formatBitrate(bitsPerSecond: unknown): Value {
  const bits = positiveNumberOrNull(bitsPerSecond);
  if (bits === null) return null;
  if (bits < 1e6) return `${Math.round(bits / 1e3)} kbps`;
  // One decimal below 10 Mbps, none from there on: 5,432,100 gives 5.4 and 12,600,000 gives 13.
  return `${(bits / 1e6).toFixed(bits < 1e7 ? 1 : 0)} Mbps`;
}

export function positiveNumberOrNull(value: unknown): number | null {
  return isNumber(value) && value > 0 ? value : null;
}

function formatResolution(width: unknown, height: unknown): Value {
  const [w, h] = [positiveNumberOrNull(width), positiveNumberOrNull(height)];
  return w === null || h === null ? null : `${Math.round(w)} × ${Math.round(h)}`;
}

function formatFrameRate(fps: unknown): Value {
  if (!isNumber(fps) || fps < 0) return null;
  const whole = Math.round(fps);
  // Within 0.01 of a whole number the decimals go: 25.004 gives 25, but 23.976 gives 23.98.
  return `${Math.abs(fps - whole) <= 0.01 ? whole : fps.toFixed(2)} fps`;
}

/** Without the profile: avc1 of avc1.640028. */
function codecLabel(codec: unknown): Value {
  const text = trimmed(codec);
  return text && (text.split('.')[0] || text);
}

function formatAudioChannels(channels: unknown): Value {
  const text = trimmed(channels);
  // Text that is more than digits, such as 5.1(side), is taken as a name. A count may be a number
  // or digits, so 6 and '6' both give 5.1.
  if (text && !/^\d+$/.test(text)) {
    return /^(mono|stereo)$/i.test(text) ? text[0].toUpperCase() + text.slice(1).toLowerCase() : text;
  }
  const count = positiveNumberOrNull(text ? Number(text) : channels);
  if (count === null) return null;
  const names: Readonly<Record<number, string>> = { 1: 'Mono', 2: 'Stereo', 6: '5.1', 8: '7.1' };
  return names[Math.round(count)] ?? `${Math.round(count)} ch`;
}

function formatSampleRate(hertz: unknown): Value {
  const rate = positiveNumberOrNull(hertz);
  return rate === null ? null : `${Number((rate / 1000).toFixed(2))} kHz`;
}

function formatBufferedSeconds(seconds: unknown): Value {
  return isNumber(seconds) ? `${Math.max(0, seconds).toFixed(1)} s` : null;
}

function formatDroppedFrames(dropped: unknown, total: unknown): Value {
  if (!isNumber(dropped)) return null;
  const count = Math.max(0, Math.round(dropped));
  const all = positiveNumberOrNull(total);
  if (all === null) return String(count);
  const percent = (count / all) * 100;
  // A share above zero but under 0.01 % is told apart from none at all.
  return `${count} (${percent > 0 && percent < 0.01 ? '<0.01' : percent.toFixed(2)}%)`;
}

function joined(...parts: Value[]): Value {
  return parts.filter(Boolean).join(' · ') || null;
}

function trimmed(value: unknown): Value {
  return (typeof value === 'string' && value.trim()) || null;
}

function isNumber(value: unknown): value is number {
  // Unlike the global isFinite this converts nothing, so '5' and null are not numbers here, nor
  // are NaN and Infinity.
  return Number.isFinite(value);
}

function greatestCommonDivisor(a: number, b: number): number {
  // Euclid's method, which needs whole numbers, so the caller rounds first. From 704 and 576 the
  // remainders are 128, 64 and 0, which gives 64.
  return b === 0 ? a : greatestCommonDivisor(b, a % b);
}
