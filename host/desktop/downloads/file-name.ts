import type { DownloadContentType } from '../../../common/downloads/download.ts';

const MEDIA_ENDING =
  /\.(?:mp4|mkv|avi|mov|m4v|ts|m2ts|webm|mpe?g|wmv|flv|vob|3gp|og[gmv]|mp3|aac|m4a|flac)$/i;

/** No system takes them all; signs that turn the direction of writing make one ending look like another. */
const FORBIDDEN = /[<>:"/\\|?*\p{Cc}\u200e\u200f\u2028-\u202e\u2066-\u2069\ufeff]+/gu;
const DEVICE = /^(?:con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i;
/** Systems allow 255 with everything that is added. */
const MOST_BYTES = 200;

/** The title as the name of a file, valid on every system, and the ending of the stream. */
export function downloadFileName(
  title: string,
  url: string,
  contentType: DownloadContentType,
): { stem: string; ending: string } {
  const ending = MEDIA_ENDING.exec(URL.parse(url)?.pathname ?? '')?.[0].toLowerCase();
  return {
    stem: safeFileStem(title, 'Video'),
    ending: ending ?? (contentType === 'catchup' ? '.ts' : '.mp4'),
  };
}

/** The name of a file without its ending, as near to the text as all systems allow. */
export function safeFileStem(text: string, whenEmpty: string): string {
  const readable = text
    .normalize('NFC')
    .replace(FORBIDDEN, ' ')
    .replace(/\s+/g, ' ')
    .replace(/^[. ]+/, '');
  return cutTo(readable.replace(DEVICE, '_$&'), MOST_BYTES).replace(/[. ]+$/, '') || whenEmpty;
}

/** Never ends within a character, however many signs it is made of. */
function cutTo(text: string, mostBytes: number): string {
  let cut = '';
  for (const { segment } of new Intl.Segmenter().segment(text)) {
    if (Buffer.byteLength(cut) + Buffer.byteLength(segment) > mostBytes) break;
    cut += segment;
  }
  return cut;
}
