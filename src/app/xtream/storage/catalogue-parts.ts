import type { XtreamContentRow } from '~common/portals/xtream-records';
import { readAhead } from '~/core/async/read-ahead';

/** The page takes each part by itself, and draws and scrolls in between. */
const POSITIONS_IN_A_PART = 1000;

/** Reads a stored list whole. */
export async function readInParts(
  ask: (slice: { after: number; positions: number }) => Promise<XtreamContentRow[]>,
): Promise<XtreamContentRow[]> {
  const titles: XtreamContentRow[] = [];
  const lastPosition = (): number => titles.at(-1)?.position ?? -1;
  let after = -1 - POSITIONS_IN_A_PART;
  const parts = readAhead(() => {
    after = Math.max(after + POSITIONS_IN_A_PART, lastPosition());
    return ask({ after, positions: POSITIONS_IN_A_PART });
  });
  for await (const part of parts) {
    if (part.length === 0) break;
    // A part reaches into the next one where titles are withheld before it.
    const last = lastPosition();
    for (const title of part) if ((title.position ?? 0) > last) titles.push(title);
  }
  return titles;
}
