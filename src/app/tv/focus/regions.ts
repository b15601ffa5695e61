import { cardOf, hiddenPart, isScrolledAway, placeFor } from './scroll-frame';
import {
  encloses,
  findNearestInDirection,
  findWrapAroundTarget,
  type FocusCandidate,
  type FocusDirection,
  type FocusRect,
  isInLine,
} from './spatial-target';

export const PLAYER = 'app-player-controls, app-audio-player';
/** The list with which a page begins. */
export const LIST_START = '[data-tv-start]';
export const MAIN_ACTION = '[data-main-action]';
/** These are entered at what is chosen there, from the side. */
export const CHOICE = 'aside, nav, [role="navigation"], [role="tablist"]';
export const CHOSEN = '[aria-current]:not([aria-current="false"]), [role="tab"][aria-selected="true"]';
/** Who has searched wants what was found, not the buttons above it. */
const SEARCHED = '[role="banner"] [type="search"]:not(:placeholder-shown)';
const REGION = `main, [role="banner"], [appRailFocus], ${CHOICE}, ${PLAYER}`;

/** So much below the last control is no text worth scrolling to. */
const PAGE_MARGIN = 40;

/** What an arrow key leads to: a control, or more of what a region hides. */
export type NextStep = { control: HTMLElement } | { scroll: Element } | null;

/**
 * The page as it lies around a control: regions within regions, such as a row of cards in a page beside a list. A region
 * is what is marked as one, and what scrolls. Lives for one press.
 */
export class FocusRegions {
  private readonly regions = new Map<Element, Element>();
  private readonly places = new Map<Element, FocusRect>();
  private readonly seen = new Map<Element, boolean>();

  /** `entryOf` tells which control a region was left from, if it wants to be entered there. */
  constructor(
    private readonly root: Element,
    private readonly members: ReadonlySet<Element>,
    private readonly current: Element,
    private readonly entryOf: (region: Element) => Element | undefined,
  ) {}

  /**
   * The next control in the innermost region; then what that region hides; then the same in the region around it, where
   * the one that was left counts as one thing with its own edges, as each other region does.
   */
  next(direction: FocusDirection): NextStep {
    const own = this.placeOf(this.current, direction);
    let [left, from] = [this.current, own];
    for (let region = this.around(left); ; region = this.around(region)) {
      const things = this.thingsIn(region, left, direction);
      // What lies over the region that is left, such as a notice, is beyond none of its borders.
      const over = things.filter(({ rect }) => encloses(from, rect));
      const next =
        findNearestInDirection(from, things, direction, own) ?? findNearestInDirection(own, over, direction);
      if (next) return this.enter(next, direction);
      if (hiddenPart(region, direction) > PAGE_MARGIN) return { scroll: region };
      if (region === this.root) break;
      [left, from] = [region, this.placeOf(region, direction)];
    }
    const end = this.otherEnd(own, direction);
    return end && this.enter(end, direction);
  }

  /** Whether nothing in its region stands beside the control. */
  get isAlone(): boolean {
    const own = this.placeOf(this.current, 'right');
    const things = this.thingsIn(this.around(this.current), this.current, 'right');
    return !things.some(({ rect }) => isInLine(own, rect, 'right'));
  }

  /** Rows lead round in their region, and dialogs as a whole: their buttons lie below lists of any length. */
  private otherEnd(own: FocusRect, direction: FocusDirection): Element | null {
    const isUpright = direction === 'up' || direction === 'down';
    if (isUpright && !this.root.matches('[role="dialog"]')) return null;
    const region = isUpright ? this.root : this.around(this.current);
    const line = isUpright ? { ...own, left: -Infinity, right: Infinity } : own;
    return findWrapAroundTarget(line, this.thingsIn(region, this.current, direction), direction);
  }

  private enter(thing: Element, direction: FocusDirection): NextStep {
    if (this.members.has(thing)) return { control: thing as HTMLElement };
    const inside = [...this.members].filter((member) => thing.contains(member) && this.isSeen(member));
    const left = this.entryOf(thing);
    if (left && inside.includes(left)) return { control: left as HTMLElement };
    const isFromSide = direction === 'left' || direction === 'right';
    const isChoice = thing.matches(isFromSide ? CHOICE : '[role="tablist"]');
    const found = this.current.matches(SEARCHED) ? `${LIST_START} *` : null;
    const wanted = thing.matches(PLAYER) ? MAIN_ACTION : isChoice ? CHOSEN : found;
    const entry = wanted && inside.find((member) => member.matches(wanted));
    if (entry) return { control: entry as HTMLElement };
    const things = this.thingsIn(thing, this.current, direction);
    const own = this.placeOf(this.current, direction);
    return this.enter(findNearestInDirection(own, things, direction) ?? inside[0], direction);
  }

  /** The controls and regions that lie directly in a region, but for the one that is left. */
  private thingsIn(region: Element, left: Element, direction: FocusDirection): FocusCandidate<Element>[] {
    const things = new Set<Element>();
    const own = this.wholePlaceOf(this.current);
    for (const member of this.members) {
      if (!region.contains(member) || left.contains(member) || !this.isSeen(member)) continue;
      let thing = member;
      for (let outer = this.around(member); outer !== region; outer = this.around(outer)) {
        // Who lies over a region sees what is in it.
        if (!encloses(this.wholePlaceOf(outer), own)) thing = outer;
      }
      things.add(thing);
    }
    return this.placed([...things], direction);
  }

  private placed(things: Element[], direction: FocusDirection): FocusCandidate<Element>[] {
    return things.map((element) => ({ element, rect: this.placeOf(element, direction) }));
  }

  /** Buttons that lie on a card are reached sideways: for that the card ends where they begin. */
  private placeOf(element: Element, direction: FocusDirection): FocusRect {
    const place = this.wholePlaceOf(element);
    if (direction === 'up' || direction === 'down' || !this.members.has(element)) return place;
    const card = cardOf(element) ?? element.parentElement;
    const onIt = [...this.members]
      .filter((member) => member !== element && card?.contains(member))
      .map((member) => this.wholePlaceOf(member))
      .filter((rect) => encloses(place, rect));
    if (onIt.length === 0) return place;
    const start = Math.min(...onIt.map(({ left }) => left));
    const end = Math.max(...onIt.map(({ right }) => right));
    return start - place.left >= place.right - end ? { ...place, right: start } : { ...place, left: end };
  }

  private wholePlaceOf(element: Element): FocusRect {
    const place = this.places.get(element) ?? placeFor(element, this.current);
    this.places.set(element, place);
    return place;
  }

  private isSeen(member: Element): boolean {
    const isSeen = this.seen.get(member) ?? !isScrolledAway(member, this.current);
    this.seen.set(member, isSeen);
    return isSeen;
  }

  /** The innermost region that an element lies in. */
  private around(element: Element): Element {
    const parent = element.parentElement ?? this.root;
    const isFound = (): boolean => parent === this.root || isRegion(parent);
    const region = this.regions.get(element) ?? (isFound() ? parent : this.around(parent));
    this.regions.set(element, region);
    return region;
  }
}

function isRegion(element: Element): boolean {
  if (element.matches(REGION)) return true;
  return (['up', 'down', 'left', 'right'] as const).some((direction) => hiddenPart(element, direction) > 1);
}
