import { lacksData } from '../stream-shortcomings';
import type { StreamRequest } from './stream-request';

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
  let wasOlder = false;
  const update = (): void => {
    if (wasOlder && lacksData(media)) onRestart();
  };
  media.addEventListener('waiting', update, { signal });
  return (address, list) => {
    const end = endOf(list);
    const latest = Math.max(end, ends.get(address) ?? 0);
    ends.set(address, latest);
    const isOlder = end < latest;
    wasOlder ||= isOlder;
    update();
    return isOlder;
  };
}

function endOf(list: string): number {
  const [, first = 0] = /^#EXT-X-MEDIA-SEQUENCE:(\d+)/m.exec(list) ?? [];
  return Number(first) + (list.match(/^#EXTINF/gm)?.length ?? 0);
}
