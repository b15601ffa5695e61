import { isDashUrl, streamContainerOf } from '../players/stream-container.ts';
import type { ContentType } from '../portals/xtream-records.ts';
import { SEASON_WORDS } from '../text/seasons.ts';
import type { M3uChannel } from './playlist.ts';

/** A transport stream is live more often than not. */
const MOVIE_FILES: ReadonlySet<string> = new Set(
  'avi asf divx flv m2ts m4v mkv mov mp4 mpeg mpg rm rmvb vob webm wmv'.split(' '),
);
const SOUND_FILES: ReadonlySet<string> = new Set('aac flac m4a mp3 oga ogg opus'.split(' '));
const MOVIE_FOLDERS: ReadonlySet<string> = new Set(['movie', 'movies', 'vod', 'series']);

const GAP = '[\\s._-]*';
const WORD = `(?:${[...SEASON_WORDS, ...'episode episodio folge серия эпизод bölüm odcinek aflevering'.split(' ')].join('|')})`;
const EPISODE_NAMES = [
  /(?<![a-z\d])s\d{1,2}[\s._-]*e\d{1,3}(?![a-z\d])/i,
  // 1920X1080 is a size.
  /(?<!\d)\d{1,2}x\d{2,3}(?!\d)/,
  new RegExp(`(?<!\\p{L})${WORD}${GAP}\\d{1,3}(?!\\d)`, 'iu'),
  new RegExp(`(?<![\\p{L}\\p{N}])\\d{1,2}${GAP}(?:st|nd|rd|th|ой|ои|й|и|я)?${GAP}${WORD}(?!\\p{L})`, 'iu'),
];

type Channel = Pick<M3uChannel, 'url' | 'name' | 'radio'> | null | undefined;

export function isDashChannel(channel: Pick<M3uChannel, 'url'> | null | undefined): boolean {
  return isDashUrl(channel?.url);
}

/** Whether an entry has no picture: it says so itself, or its address does. */
export function isRadioChannel({ radio, url }: Pick<M3uChannel, 'url' | 'radio'>): boolean {
  return radio === 'true' || SOUND_FILES.has(streamContainerOf(url ?? ''));
}

/** Whether an entry looks like a film or an episode rather than a live channel. */
export function isVodChannel(channel: Channel): boolean {
  if (!channel?.url || channel.radio === 'true') return false;
  const container = streamContainerOf(channel.url);
  if (container === 'mpd') return false;
  return MOVIE_FILES.has(container) || foldersOf(channel.url).some((folder) => MOVIE_FOLDERS.has(folder));
}

export function isMovieChannel(channel: Channel): boolean {
  return (
    isVodChannel(channel) &&
    !foldersOf(channel?.url ?? '').includes('series') &&
    !EPISODE_NAMES.some((pattern) => pattern.test(channel?.name ?? ''))
  );
}

/** Among which titles of accounts an entry belongs. */
export function contentTypeOf(channel: Channel): ContentType {
  if (!isVodChannel(channel)) return 'live';
  return isMovieChannel(channel) ? 'movie' : 'series';
}

/** The pieces of the path. Lists have 100,000 addresses: making a URL of each takes several times as long. */
function foldersOf(url: string): string[] {
  const [address] = url.split(/[?#]/, 1);
  return address
    .replace(/^(?:[a-z][a-z\d+.-]*:)?\/\/[^/]*/i, '')
    .toLowerCase()
    .split('/');
}
