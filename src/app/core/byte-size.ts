import { formatUnit, type Unit } from './locale/formats';

/** The size in units of 1024, the largest unit at most the last one. */
function inLargestUnit(bytes: number, units: readonly Unit[]): { value: number; unit: Unit } {
  let value = bytes;
  let index = 0;
  while (value >= 1024 && index < units.length - 1) {
    value /= 1024;
    index++;
  }
  return { value, unit: units[index] };
}

const isSize = (bytes: number | null | undefined): bytes is number =>
  Number.isFinite(bytes) && Number(bytes) > 0;

/** As short as it goes: "1.5 KB", "2 GB". */
export function formatBytes(bytes: number | null | undefined): string {
  if (!isSize(bytes)) return formatUnit(0, 'byte');
  const { value, unit } = inLargestUnit(bytes, ['byte', 'kilobyte', 'megabyte', 'gigabyte']);
  return formatUnit(Math.round(value * 10) / 10, unit);
}

/** Keeps its width while a download grows: "1.0 MB", "15 MB". */
export function formatDownloadSize(bytes: number | null | undefined): string {
  if (!isSize(bytes)) return formatUnit(0, 'byte');
  const { value, unit } = inLargestUnit(bytes, ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte']);
  return formatUnit(value, unit, value >= 10 ? 0 : 1);
}
