/*
 * Builds addresses of pictures and trailers from the loose values of metadata answers, and gives
 * null where there is nothing to build from. The picture functions differ in the width that they
 * hand to `pictureUrl`. `youtubeEmbedUrl` lets `videoId` find the id in a link, or pass plain text
 * through, and then tests its form.
 */
import { getTmdbStandInUrl } from '~/core/environment';

type Path = string | null | undefined;

const YOUTUBE_HOSTS = ['youtube.com', 'youtube-nocookie.com'];

function pictureUrl(width: number, path: Path): string | null {
  if (!path) return null;
  const host = getTmdbStandInUrl() || 'https://image.tmdb.org';
  // The path brings its own slash: width 500 and "/heat.jpg" end in "/t/p/w500/heat.jpg".
  return `${host}/t/p/w${width}${path}`;
}

export const tmdbPosterUrl = (path: Path): string | null => pictureUrl(500, path);
export const tmdbSmallPosterUrl = (path: Path): string | null => pictureUrl(342, path);
export const tmdbBackdropUrl = (path: Path): string | null => pictureUrl(1280, path);
export const tmdbProfileUrl = (path: Path): string | null => pictureUrl(185, path);
export const tmdbStillUrl = (path: Path): string | null => pictureUrl(300, path);

/** Where a trailer plays without cookies: for a link of any form, or a video's id. */
export function youtubeEmbedUrl(trailer: string | null | undefined): string | null {
  const id = videoId((trailer ?? '').trim());
  return id !== null && /^[\w-]{6,}$/.test(id) ? `https://www.youtube-nocookie.com/embed/${id}` : null;
}

function videoId(text: string): string | null {
  if (!/[/.]/.test(text)) return text;
  const address = /^https?:/i.test(text) ? text : `https://${text.replace(/^\/\//, '')}`;
  if (!URL.canParse(address)) return null;
  const { hostname, pathname, searchParams } = new URL(address);
  const host = hostname.replace(/^(?:www|m|music)\./, '');
  const [folder, id] = pathname.split('/').slice(1);
  if (host === 'youtu.be') return folder;
  if (!YOUTUBE_HOSTS.includes(host)) return null;
  return ['embed', 'shorts'].includes(folder) ? id : searchParams.get('v');
}
