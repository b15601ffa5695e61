import { DestroyRef, DOCUMENT, inject, Injectable, signal } from '@angular/core';
import { isTextField, openSurfaces } from '~/core/dom/page-state';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { RemoteKeysService, type RemoteKeyAction } from '../remote-keys.service';
import { TvRuntimeService } from '../tv-runtime.service';
import { keepsArrowKey } from './field-keys';
import { isScrolledAway, placeFor, scrollFrameAround, scrollTowards } from './scroll-frame';
import {
  findNearestInDirection,
  isFocusCandidateVisible,
  pickSpatialTarget,
  type FocusCandidate,
  type FocusDirection,
} from './spatial-target';

const DIRECTIONS: readonly (RemoteKeyAction | null)[] = ['up', 'down', 'left', 'right'];

/** Only one of a set of tabs or options is a tab stop, but the remote reaches each of them. */
const NO_TAB_STOP = '[tabindex="-1"]:not([role="tab"], [role="radio"], [type="radio"])';
/** A marked control may be a frame around the real one. */
const FRAMED = '[tivoxFocusable] input, [tivoxFocusable] [role="switch"]';
const LINKS_AND_BUTTONS = 'a[href], button, [role="button"], [role="tab"]';
const FIELDS = 'input, select, textarea, [role="combobox"]';
const GROUP_MEMBERS = `:is(${LINKS_AND_BUTTONS}, ${FIELDS}):not([tivoxFocusable], ${NO_TAB_STOP}, ${FRAMED})`;
const DIALOG_MEMBERS = `:is(${LINKS_AND_BUTTONS}, ${FIELDS}, [tabindex]):not(${NO_TAB_STOP}, ${FRAMED})`;

const RAIL = '[appRailFocus], [role="tablist"]';
const PLAYER = 'app-player-controls, app-audio-player';
/** These stand beside the rest of the page. */
const COLUMN = `aside, app-workspace-shell-rail, ${PLAYER}`;
const REGION = `app-workspace-shell-header, ${COLUMN}`;
const MAIN_ACTION = '[data-main-action]';
const PAGE_STARTS = `${MAIN_ACTION}, [data-row] *, [data-tv-start] *`;

/** Notices come and go outside of every page. */
const NOTICE_BUTTONS = 'mat-snack-bar-container button';

const OUT_OF_REACH = ':disabled, [data-tv-focus-ignore]';

/** These open or change their choice at an arrow key, whether somebody has acted on it or not. */
const MOVES_ITSELF = '[aria-haspopup], [role="combobox"], [role="radiogroup"], [role="tablist"]';

/** Enter would send the form that these belong to. */
const TICKED = '[type="checkbox"], [type="radio"]';

/** These take the focus for their keys. What somebody sees is which of their controls has it. */
const FRAMES = 'body, main, [role="region"], [role="dialog"], [role="alertdialog"]';

/** After each key: what it leads to may come late, and take the focused control away. */
const LOOK_EVERY_MS = 250;
const LOOKS = 120;
/** Until then a page may still get the control that it begins with. */
const PATIENT_LOOKS = 6;
/** It comes later than that while placeholders stand for it, or while the title that has the focus starts to play. */
const STILL_COMING = 'main .skeleton, [role="region"]:focus app-stream-loading';

/** So much below the last control is no text worth scrolling to. */
const PAGE_MARGIN = 40;

interface Registration {
  element: HTMLElement;
  /** For a region: whether its links and buttons take part now. */
  isActiveGroup?: () => boolean;
}

/**
 * Moves the focus with the arrow keys of a remote control. Controls and regions take part once they are
 * registered; what a region holds is looked up at each press, so that a changing page costs nothing.
 */
@Injectable({ providedIn: 'root' })
export class FocusService {
  private readonly document = inject(DOCUMENT);
  private readonly keys = inject(RemoteKeysService);
  private readonly registrations = new Set<Registration>();
  /** The control that had the focus last. */
  private readonly focused = signal<HTMLElement | null>(null);
  /** Whether the last move has yet to be seen. */
  private isDrawing = false;
  private readonly nextLook = new RestartableTimer();

  readonly enabled = inject(TvRuntimeService).tvFocusEnabled;
  /** Whether the end of a row leads back to its start. */
  readonly wrap = signal(true);

  constructor() {
    if (!this.enabled()) return;
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => {
      listening.abort();
      this.nextLook.stop();
    });
    this.lookAfterFocus();
    const early = { capture: true, signal: listening.signal };
    this.document.addEventListener('keydown', () => this.lookAfterFocus(), early);
    this.document.addEventListener('keydown', (event) => this.onKey(event, false), early);
    this.document.addEventListener('keydown', (event) => this.onKey(event, true), {
      signal: listening.signal,
    });
    this.document.addEventListener('focusin', ({ target }) => this.mark(target), early);
    this.document.addEventListener('focusout', () => this.unmark(), early);
  }

  /** Makes a control reachable until the returned function is called. */
  register(element: HTMLElement): () => void {
    return this.add({ element });
  }

  /** Makes every link, button and field of a region reachable, while it is active, until the returned function is called. */
  registerGroup(region: HTMLElement, isActive: () => boolean): () => void {
    return this.add({ element: region, isActiveGroup: isActive });
  }

  isRegistered(element: HTMLElement): boolean {
    return this.registered().has(element);
  }

  /** Focuses a control, unless it is hidden or lies behind an open dialog. */
  focus(element: HTMLElement): boolean {
    return this.members().has(element) && canTakeFocus(element) && moveFocusTo(element);
  }

  /**
   * Focuses the next control in a direction, or the first one when none has the focus. What a scrolled frame
   * hides comes before what lies beyond the frame; text without a control is scrolled into view.
   */
  move(direction: FocusDirection): boolean {
    const members = this.members();
    const current = closestOf(members, this.document.activeElement);
    const others = [...members].filter((member) => member !== current && canTakeFocus(member));
    if (!current) return moveFocusTo(this.firstOfPage(others) ?? linkOfPage(others) ?? others.at(0));

    const from = placeFor(current, current);
    const isSideways = direction === 'left' || direction === 'right';
    const isAlongRail = isSideways && current.closest(RAIL) !== null;
    const candidates = others
      .filter(
        (element) =>
          !isPastRegion(element, current, isSideways) && !isPastRegion(current, element, isSideways),
      )
      .map((element) => ({ element, rect: placeFor(element, current), group: groupFor(element, current) }))
      // The end of one rail doesn't lead into another one.
      .filter(({ group }) => !(isAlongRail && group === 'rail'));
    const scroll = scrollFrameAround(current, direction);
    // The page behind a player that fills the screen stays where it is.
    if (scroll && !scroll.frame.contains(this.document.fullscreenElement)) {
      const framed = candidates.filter(({ element }) => scroll.frame.contains(element));
      if (moveFocusTo(findNearestInDirection(from, framed, direction))) return true;
      if (scroll.hidden > PAGE_MARGIN) {
        scrollTowards(scroll.frame, direction);
        return true;
      }
    }
    // What other frames hide lies elsewhere than it seems, such as above its list, between other controls.
    const seen = candidates.filter(({ element }) => !isScrolledAway(element, current));
    const next =
      findNearestInDirection(from, seen, direction) ??
      pickSpatialTarget(from, candidates, direction, this.wrap());
    return moveFocusTo(next && (isSideways ? entryTo(next, current, others) : next));
  }

  /** The page begins with its main button, else with the row that is chosen or plays, else with its first one in sight. */
  private firstOfPage(members: readonly HTMLElement[], takesAny = true): HTMLElement | undefined {
    const { activeElement, body } = this.document;
    const start = openSurfaces().length > 0 ? body : this.document.querySelector('main');
    const page = activeElement === body ? start : activeElement;
    const own = members.filter((member) => page?.contains(member)).sort(inDocumentOrder);
    const seen = own.filter((member) => !isScrolledAway(member, body));
    // The player of the chosen episode is still to come.
    const isTitle = page?.matches('[role="region"]') ?? false;
    // That of a player is meant only where it has the page to itself, not beside a list.
    const isMain = (one: HTMLElement): boolean =>
      one.matches(MAIN_ACTION) && (page === activeElement || !one.closest(PLAYER));
    return (
      seen.find(isMain) ??
      // A group that is chosen stands before the channel that plays.
      own.findLast((member) => member.matches('[aria-current="true"]') && (takesAny || !isTitle)) ??
      seen.find((member) => member.matches(PAGE_STARTS)) ??
      (takesAny ? (seen.at(0) ?? own.at(0)) : undefined)
    );
  }

  /** Some control has the focus at any time, or nobody sees where the next key begins. */
  private lookAfterFocus(looks = 0): void {
    this.nextLook.start(LOOK_EVERY_MS, () => {
      if (this.isFocusUnseen()) {
        const members = [...this.members()].filter(canTakeFocus);
        const isPatient = looks < PATIENT_LOOKS || this.document.querySelector(STILL_COMING) !== null;
        moveFocusTo(this.firstOfPage(members, !isPatient));
      }
      if (looks < LOOKS) this.lookAfterFocus(looks + 1);
    });
  }

  private isFocusUnseen(): boolean {
    const { activeElement, body, fullscreenElement } = this.document;
    // There the keys belong to the picture.
    if (fullscreenElement && openSurfaces().length === 0) return false;
    const focused = activeElement ?? body;
    // A page of text is scrolled with the arrow keys.
    return focused.matches(FRAMES) && closestOf(this.members(), focused) === null;
  }

  /** A held key repeats faster than slow sets draw, and would outrun the picture. */
  private moveInSight(direction: FocusDirection, isRepeated: boolean): boolean {
    if (isRepeated && this.isDrawing) return true;
    if (!this.move(direction)) return false;
    this.isDrawing = true;
    requestAnimationFrame(() => setTimeout(() => (this.isDrawing = false)));
    return true;
  }

  private add(registration: Registration): () => void {
    if (!this.enabled()) return () => undefined;
    this.registrations.add(registration);
    return () => {
      this.registrations.delete(registration);
      const focused = this.focused();
      if (!focused || !registration.element.contains(focused) || this.isRegistered(focused)) return;
      this.unmark();
      this.focused.set(null);
    };
  }

  private registered(): Set<HTMLElement> {
    const elements = new Set<HTMLElement>();
    for (const { element, isActiveGroup } of this.registrations) {
      if (!isActiveGroup) elements.add(element);
      else if (isActiveGroup()) {
        for (const member of element.querySelectorAll<HTMLElement>(GROUP_MEMBERS)) elements.add(member);
      }
    }
    for (const button of this.document.querySelectorAll<HTMLElement>(NOTICE_BUTTONS)) elements.add(button);
    return elements;
  }

  /** What counts now: everything in the open dialog or menu, else what is registered and not behind a player. */
  private members(): Set<HTMLElement> {
    const surfaces = openSurfaces();
    const surface = surfaces.findLast(
      (one) => !surfaces.some((other) => other !== one && other.contains(one)),
    );
    if (surface) return new Set(surface.querySelectorAll<HTMLElement>(DIALOG_MEMBERS));
    const stage = this.document.fullscreenElement;
    const registered = this.registered();
    return stage ? new Set([...registered].filter((element) => stage.contains(element))) : registered;
  }

  private onKey(event: KeyboardEvent, isLate: boolean): void {
    const { target } = event;
    if (event.defaultPrevented || event.isComposing || event.ctrlKey || event.metaKey || event.altKey) return;
    const action = this.keys.normalize(event);
    if (action === 'ok' && isLate) {
      if (event.key !== 'Enter') sendEnter(event);
      else if (target instanceof HTMLElement && target.matches(TICKED)) pressInstead(event, target);
    }
    // A text field hears the key first: the list below it may want it. Others would act on it after us.
    if (!isDirection(action) || isTextField(target) !== isLate) return;
    if (target instanceof Element && keepsArrowKey(target, action)) return;
    if (!this.moveInSight(action, event.repeat)) return;
    event.preventDefault();
    if (target instanceof Element && target.closest(MOVES_ITSELF)) event.stopPropagation();
  }

  private mark(target: EventTarget | null): void {
    const member = target instanceof Element ? closestOf(this.members(), target) : null;
    if (!member) return;
    this.focused.set(member);
    if (member === target) member.classList.add('tv-focused');
  }

  private unmark(): void {
    this.focused()?.classList.remove('tv-focused');
  }
}

/** Where the way into a page begins that has no controls yet. */
function linkOfPage(members: readonly HTMLElement[]): HTMLElement | undefined {
  return members.find((member) => member.matches('[aria-current="page"]'));
}

function inDocumentOrder(one: HTMLElement, other: HTMLElement): number {
  return one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
}

function isDirection(action: RemoteKeyAction | null): action is FocusDirection {
  return DIRECTIONS.includes(action);
}

/** Some remotes have an OK key of their own, which no control knows. */
function sendEnter(event: KeyboardEvent): void {
  const { target } = event;
  const enter = { key: 'Enter', code: 'Enter', keyCode: 13, bubbles: true, cancelable: true };
  const isFree = target?.dispatchEvent(new KeyboardEvent('keydown', enter));
  if (isFree && target instanceof HTMLElement && !isTextField(target)) target.click();
  event.preventDefault();
}

function pressInstead(event: KeyboardEvent, control: HTMLElement): void {
  event.preventDefault();
  control.click();
}

function canTakeFocus(element: HTMLElement): boolean {
  const isFocusable = element.tabIndex >= 0 || element.hasAttribute('tabindex');
  return isFocusable && isFocusCandidateVisible(element) && !element.closest(OUT_OF_REACH);
}

/** Focuses an element, if there is one, and scrolls no more than it takes to see it. */
export function moveFocusTo(element: HTMLElement | null | undefined): boolean {
  element?.focus({ preventScroll: true });
  element?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' });
  return element != null;
}

function groupFor(element: Element, current: Element): FocusCandidate['group'] {
  const group = element.closest(`${RAIL}, ${COLUMN}`);
  if (!group || group.contains(current)) return undefined;
  return group.matches(RAIL) ? 'rail' : 'column';
}

/** What stands beside a region is neither above nor below its controls, and what stands above or below it not beside them. */
function isPastRegion(element: Element, member: Element, isSideways: boolean): boolean {
  const region = member.closest(REGION);
  if (!region || region.contains(element)) return false;
  const [box, around] = [element.getBoundingClientRect(), region.getBoundingClientRect()];
  return isSideways
    ? box.bottom <= around.top || box.top >= around.bottom
    : box.right <= around.left || box.left >= around.right;
}

/** A column is entered at what is chosen there, and a player at its main button: it fills the screen. */
function entryTo(next: HTMLElement, current: Element, members: readonly HTMLElement[]): HTMLElement {
  const column = next.closest(COLUMN);
  if (!column || column.contains(current)) return next;
  const entry = column.matches(PLAYER) ? MAIN_ACTION : '[aria-current]:not([aria-current="false"])';
  return members.find((member) => member.matches(entry) && column.contains(member)) ?? next;
}

function closestOf(members: ReadonlySet<Element>, start: Element | null): HTMLElement | null {
  for (let element = start; element; element = element.parentElement) {
    if (members.has(element)) return element as HTMLElement;
  }
  return null;
}
