import type { DownloadItem } from '~common/downloads/download';

type Episode = Pick<DownloadItem, 'contentType' | 'title' | 'seasonNumber' | 'episodeNumber'>;

const twoDigits = (number: number): string => String(number).padStart(2, '0');
const isNumber = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;

const episodeCode = (season: number, episode: number): string =>
  `S${twoDigits(season)}E${twoDigits(episode)}`;

/** "Show - S01E05 - Pilot"; the downloads read the series back from it. */
export const formatEpisodeDownloadTitle = (
  series: string,
  season: number,
  episode: number,
  title: string,
): string => [series, episodeCode(season, episode), title].filter(Boolean).join(' - ');

/** "S01E05"; empty for all but episodes with numbers. */
export function downloadEpisodeLabel({ contentType, seasonNumber, episodeNumber }: Episode): string {
  const hasCode = contentType === 'episode' && isNumber(seasonNumber) && isNumber(episodeNumber);
  return hasCode ? episodeCode(seasonNumber, episodeNumber) : '';
}

/** Undefined when the title has no code behind it. */
export function seriesTitleFromEpisodeTitle({ contentType, title }: Episode): string | undefined {
  return contentType === 'episode' ? /^(.+?) - S\d{2,}E\d{2,}(?: - |$)/.exec(title)?.[1] : undefined;
}

/** Empty for all but episodes. */
export function downloadSeriesTitle(item: Episode): string {
  return item.contentType === 'episode' ? (seriesTitleFromEpisodeTitle(item) ?? item.title) : '';
}
