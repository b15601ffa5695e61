export type FocusDirection = 'up' | 'down' | 'left' | 'right';

export type FocusRect = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

export interface FocusCandidate<E = HTMLElement> {
  element: E;
  rect: FocusRect;
}

/** Borders and rounded positions overlap by so much. */
const OVERLAP = 2;

/** What lies off to the side costs more than what is far. */
const ASIDE_COST = 3;
/** Among equals the one counts that begins at the same edge. */
const EDGE_COST = 0.01;

/** Things in one row may be so far from being in line. */
const ROW_GAP = 24;

/** A rectangle as seen by somebody who looks in a direction: how far away it begins and ends, and what it covers. */
function seenTowards({ left, top, right, bottom }: FocusRect, direction: FocusDirection) {
  switch (direction) {
    case 'right':
      return { near: left, far: right, start: top, end: bottom };
    case 'left':
      return { near: -right, far: -left, start: top, end: bottom };
    case 'down':
      return { near: top, far: bottom, start: left, end: right };
    case 'up':
      return { near: -bottom, far: -top, start: left, end: right };
  }
}

/** How far two rectangles are from being in line. */
function gapAside(one: FocusRect, other: FocusRect, direction: FocusDirection): number {
  const [a, b] = [seenTowards(one, direction), seenTowards(other, direction)];
  return Math.max(0, a.start - b.end, b.start - a.end);
}

/**
 * What lies next in a direction, measured from edge to edge. Who leaves a region looks from its border, `from`; what lies
 * there side by side is then told apart by the control itself.
 */
export function findNearestInDirection<E>(
  from: FocusRect,
  candidates: readonly FocusCandidate<E>[],
  direction: FocusDirection,
  control = from,
): E | null {
  const border = seenTowards(from, direction).far;
  const { start } = seenTowards(control, direction);
  const isSideways = direction === 'left' || direction === 'right';
  return cheapest(candidates, ({ rect }) => {
    const seen = seenTowards(rect, direction);
    const [ahead, aside] = [seen.near - border, gapAside(from, rect, direction)];
    // What reaches into the control, such as a strip along an edge, lies where its middle is.
    if (ahead < -OVERLAP && (aside > 0 || (seen.near + seen.far) / 2 < border)) return Infinity;
    // Rows lie above each other: what is further off to the side than ahead is not beside, but in another one.
    if (isSideways && aside > Math.max(ahead, ROW_GAP)) return Infinity;
    const byControl = gapAside(control, rect, direction) / 2 + EDGE_COST * Math.abs(seen.start - start);
    return Math.max(0, ahead) + ASIDE_COST * aside + byControl;
  });
}

/** From the end of a row to its start. */
export function findWrapAroundTarget<E>(
  current: FocusRect,
  candidates: readonly FocusCandidate<E>[],
  direction: FocusDirection,
): E | null {
  const { near } = seenTowards(current, direction);
  return cheapest(candidates, ({ rect }) => {
    const seen = seenTowards(rect, direction);
    return seen.far <= near + OVERLAP && isInLine(current, rect, direction) ? seen.near : Infinity;
  });
}

/** Whether two rectangles stand side by side, as seen in that direction. */
export function isInLine(one: FocusRect, other: FocusRect, direction: FocusDirection): boolean {
  const [a, b] = [seenTowards(one, direction), seenTowards(other, direction)];
  return Math.min(a.end, b.end) - Math.max(a.start, b.start) > OVERLAP;
}

/** The first of the candidates with the lowest cost; what costs an infinity doesn't count. */
function cheapest<E>(
  candidates: readonly FocusCandidate<E>[],
  cost: (candidate: FocusCandidate<E>) => number,
): E | null {
  let best: E | null = null;
  let lowest = Infinity;
  for (const candidate of candidates) {
    const price = cost(candidate);
    if (price < lowest) [best, lowest] = [candidate.element, price];
  }
  return best;
}

export function encloses(outer: FocusRect, inner: FocusRect): boolean {
  return (
    outer.left <= inner.left &&
    outer.right >= inner.right &&
    outer.top <= inner.top &&
    outer.bottom >= inner.bottom
  );
}
