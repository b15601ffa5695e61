import { isElementShown } from '~/core/dom/page-state';

export type FocusDirection = 'up' | 'down' | 'left' | 'right';

export type FocusRect = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

export interface FocusCandidate<E = HTMLElement> {
  element: E;
  rect: FocusRect;
  /**
   * Of what the current control is not in: a row of cards, which counts as reaching over the whole width, or a
   * player, which does so over the height.
   */
  group?: 'rail' | 'player';
}

/** Centres closer than this count as being in line. */
const MINIMUM_STEP = 1;

/** What lies off to the side costs more than what is far. Above, below or beside a long control it hardly counts. */
const ASIDE_COST = 2;
const ALONGSIDE_COST = 0.1;

/** How far the centre of a rectangle lies in a direction, how far off to the side, and what the latter costs. */
function distances(
  from: FocusRect,
  { rect: to, group }: Omit<FocusCandidate, 'element'>,
  direction: FocusDirection,
) {
  const x = (to.left + to.right - from.left - from.right) / 2;
  const y = (to.top + to.bottom - from.top - from.bottom) / 2;
  const isHorizontal = direction === 'left' || direction === 'right';
  const along = isHorizontal ? x : y;
  const aside = Math.abs(isHorizontal ? y : x);
  const lengthOf = ({ left, top, right, bottom }: FocusRect): number =>
    isHorizontal ? bottom - top : right - left;
  const isAlongside =
    group === (isHorizontal ? 'player' : 'rail') || aside < Math.max(lengthOf(from), lengthOf(to)) / 2;
  return {
    ahead: direction === 'left' || direction === 'up' ? -along : along,
    aside,
    asideCost: aside * (isAlongside ? ALONGSIDE_COST : ASIDE_COST),
  };
}

function sharesBand(a: FocusRect, b: FocusRect, direction: FocusDirection): boolean {
  return direction === 'left' || direction === 'right'
    ? Math.min(a.bottom, b.bottom) > Math.max(a.top, b.top)
    : Math.min(a.right, b.right) > Math.max(a.left, b.left);
}

/** The first of the candidates with the lowest cost; those without a cost don't count. */
function cheapest<E>(
  candidates: readonly FocusCandidate<E>[],
  cost: (candidate: FocusCandidate<E>) => number | null,
) {
  let best: FocusCandidate<E> | null = null;
  let lowest = Infinity;
  for (const candidate of candidates) {
    const price = cost(candidate);
    if (price !== null && price < lowest) [best, lowest] = [candidate, price];
  }
  return best;
}

export function findNearestInDirection<E>(
  current: FocusRect,
  candidates: readonly FocusCandidate<E>[],
  direction: FocusDirection,
): E | null {
  const nearest = cheapest(candidates, (candidate) => {
    const { ahead, asideCost } = distances(current, candidate, direction);
    return ahead > MINIMUM_STEP && !isOverOrUnder(current, candidate.rect, direction)
      ? ahead + asideCost
      : null;
  });
  if (nearest?.group !== 'rail') return nearest?.element ?? null;
  // A button that lies on a card is reached from the card.
  const card = candidates.find((one) => one !== nearest && encloses(one.rect, nearest.rect));
  return (card ?? nearest).element;
}

/** A button over the end of a long row is not beside that row, though its centre is. */
function isOverOrUnder(
  current: FocusRect,
  { left, right, top, bottom }: FocusRect,
  direction: FocusDirection,
) {
  if (direction === 'up' || direction === 'down') return false;
  const isWithin = left >= current.left && right <= current.right;
  return isWithin && (bottom <= current.top || top >= current.bottom);
}

function encloses(outer: FocusRect, inner: FocusRect): boolean {
  return (
    outer.left <= inner.left &&
    outer.right >= inner.right &&
    outer.top <= inner.top &&
    outer.bottom >= inner.bottom
  );
}

/** From the end of a row or column to its other end. */
export function findWrapAroundTarget<E>(
  current: FocusRect,
  candidates: readonly FocusCandidate<E>[],
  direction: FocusDirection,
): E | null {
  const furthest = cheapest(candidates, (candidate) => {
    const { ahead, aside } = distances(current, candidate, direction);
    return -ahead > MINIMUM_STEP && sharesBand(current, candidate.rect, direction) ? ahead + aside : null;
  });
  return furthest?.element ?? null;
}

export function pickSpatialTarget<E>(
  current: FocusRect,
  candidates: readonly FocusCandidate<E>[],
  direction: FocusDirection,
  wrap = false,
): E | null {
  return (
    findNearestInDirection(current, candidates, direction) ??
    (wrap ? findWrapAroundTarget(current, candidates, direction) : null)
  );
}

export function isFocusCandidateVisible(element: HTMLElement): boolean {
  if (!isElementShown(element)) return false;
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0;
}
