import type { XtreamContentRow } from '~common/portals/xtream-records';

/** The page takes each part by itself, and draws and scrolls in between. */
const POSITIONS_IN_A_PART = 1000;

/** Reads a stored list whole. The next part is asked for while one is on its way. */
export async function readInParts(
  ask: (slice: { after: number; positions: number }) => Promise<XtreamContentRow[]>,
): Promise<XtreamContentRow[]> {
  const titles: XtreamContentRow[] = [];
  const lastPosition = (): number => titles.at(-1)?.position ?? -1;
  const askBehind = (after: number): Promise<XtreamContentRow[]> => {
    const part = ask({ after, positions: POSITIONS_IN_A_PART });
    // When the part before it fails, nobody waits for this one.
    part.catch(() => undefined);
    return part;
  };
  let after = -1;
  let next = askBehind(after);
  for (;;) {
    const coming = next;
    after = Math.max(after + POSITIONS_IN_A_PART, lastPosition());
    next = askBehind(after);
    const part = await coming;
    if (part.length === 0) return titles;
    // A part reaches into the next one where titles are withheld before it.
    const last = lastPosition();
    for (const title of part) if ((title.position ?? 0) > last) titles.push(title);
  }
}
