import { isElementShown } from '~/core/dom/page-state';

export type FocusDirection = 'up' | 'down' | 'left' | 'right';

export type FocusRect = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

export interface FocusCandidate<E = HTMLElement> {
  element: E;
  rect: FocusRect;
  /**
   * Of what the current control is not in: a row of cards, which counts as reaching over the whole width, or a
   * column such as a list beside the page or a player, which does so over the height.
   */
  group?: 'rail' | 'column';
}

/** Centres closer than this count as being in line. */
const MINIMUM_STEP = 1;

/** What lies off to the side costs more than what is far. Above, below or beside a long control it hardly counts. */
const ASIDE_COST = 2;
const ALONGSIDE_COST = 0.1;

/**
 * How far a rectangle lies in a direction, how far off to the side, and what the latter costs. Sideways the edges count:
 * the long rows of a list are no further away than its narrow buttons.
 */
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
  const gap = direction === 'left' ? from.left - to.right : to.left - from.right;
  const lengthOf = ({ left, top, right, bottom }: FocusRect): number =>
    isHorizontal ? bottom - top : right - left;
  const isAlongside =
    group === (isHorizontal ? 'column' : 'rail') || aside < Math.max(lengthOf(from), lengthOf(to)) / 2;
  const ahead = direction === 'left' || direction === 'up' ? -along : along;
  return {
    ahead: isHorizontal && ahead > MINIMUM_STEP ? Math.max(gap, 0) + 2 * MINIMUM_STEP : ahead,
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
  if (!nearest) return null;
  // A button that lies on a card is reached from the card.
  const card = candidates.find((one) => one !== nearest && encloses(one.rect, nearest.rect));
  return (card ?? nearest).element;
}

/** A button over the end of a long row, or over another button, is not beside it, though its centre may be. */
function isOverOrUnder(current: FocusRect, other: FocusRect, direction: FocusDirection): boolean {
  if (direction === 'up' || direction === 'down') return false;
  const shared = Math.min(current.right, other.right) - Math.max(current.left, other.left);
  const shorter = Math.min(current.right - current.left, other.right - other.left);
  return shared > shorter / 2 && !sharesBand(current, other, direction);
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
