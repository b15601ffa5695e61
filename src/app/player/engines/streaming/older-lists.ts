import { lacksData } from '../stream-shortcomings';
import type { StreamRequest } from './stream-request';

/** In a row. Servers behind one address are often some pieces apart: a single one means nothing. */
const ENOUGH_OLDER_LISTS = 2;

/**
 * Takes each list of pieces as it comes, and tells whether it ends before an earlier one. A server that was started anew
 * counts from the beginning, and libraries wait for their next number, for hours if need be. So the stream begins anew
 * as soon as nothing is left to play.
 */
export function followOlderLists({
  media,
  signal,
  onRestart,
}: StreamRequest): (address: unknown, list: string) => boolean {
  const ends = new Map<unknown, number>();
  let olderLists = 0;
  const update = (): void => {
    if (olderLists >= ENOUGH_OLDER_LISTS && lacksData(media)) onRestart();
  };
  media.addEventListener('waiting', update, { signal });
  return (address, list) => {
    const end = endOf(list);
    const latest = ends.get(address);
    const isOlder = latest !== undefined && end < latest;
    if (isOlder) olderLists++;
    // The first list of another quality tells nothing.
    else if (latest !== undefined) olderLists = 0;
    if (!isOlder) ends.set(address, end);
    update();
    return isOlder;
  };
}

function endOf(list: string): number {
  const [, first = 0] = /^#EXT-X-MEDIA-SEQUENCE:(\d+)/m.exec(list) ?? [];
  return Number(first) + (list.match(/^#EXTINF/gm)?.length ?? 0);
}
