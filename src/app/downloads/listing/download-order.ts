import type { DownloadItem } from '~common/downloads/download';

type Order = (a: DownloadItem, b: DownloadItem) => number;

/** A time that can't be read counts as the first one of all. */
export const timeOf = (text: string | undefined): number => Date.parse(text ?? '') || 0;

/** Ids that the host gave come first; all others keep an order of their own. */
export function compareDownloadIds(a: number, b: number, isDescending = false): number {
  const [isRegularA, isRegularB] = [a, b].map((id) => Number.isSafeInteger(id) && id > 0);
  if (isRegularA !== isRegularB) return isRegularA ? -1 : 1;
  if (isRegularA) return isDescending ? b - a : a - b;
  return String(a).localeCompare(String(b));
}

function compareNumbers(a: number | undefined, b: number | undefined): number {
  const place = (value: number | undefined): number =>
    Number.isSafeInteger(value) && Number(value) >= 0 ? Number(value) : Infinity;
  return place(a) === place(b) ? 0 : place(a) - place(b);
}

export const compareOldestDownloadFirst: Order = (a, b) =>
  timeOf(a.createdAt) - timeOf(b.createdAt) || compareDownloadIds(a.id, b.id);

export const compareNewestDownloadFirst: Order = (a, b) =>
  timeOf(b.createdAt) - timeOf(a.createdAt) || compareDownloadIds(a.id, b.id, true);

export const compareEpisodeDownloads: Order = (a, b) =>
  compareNumbers(a.seasonNumber, b.seasonNumber) ||
  compareNumbers(a.episodeNumber, b.episodeNumber) ||
  compareOldestDownloadFirst(a, b);
