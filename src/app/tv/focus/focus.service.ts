import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { hasModifier, isElementShown, isTextField, openSurfaces } from '~/core/dom/page-state';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { RemoteKeysService, type RemoteKeyAction } from '../remote-keys.service';
import { TvRuntimeService } from '../tv-runtime.service';
import { isSlider, keepsArrowKey } from './field-keys';
import { CHOICE, CHOSEN, FocusRegions, LIST_START, MAIN_ACTION, PLAYER } from './regions';
import { cardOf, isScrolledAway, scrollTowards } from './scroll-frame';
import type { FocusDirection } from './spatial-target';

const OPPOSITE: Readonly<Record<FocusDirection, FocusDirection>> = {
  up: 'down',
  down: 'up',
  left: 'right',
  right: 'left',
};

/** Everything that can be used takes part. What has a tab stop only for its keys, such as a list, does not. */
const ROLES = [
  'button',
  'checkbox',
  'combobox',
  'link',
  'menuitem',
  'option',
  'radio',
  'slider',
  'switch',
  'tab',
];
const CONTROLS = [
  'a[href], button, input, select, summary, textarea',
  ...ROLES.map((role) => `[role="${role}"][tabindex]`),
].join();
/** A field leads through its list of options itself. */
const OUT_OF_REACH = ':disabled, [role="option"][tabindex="-1"]';

/** What a channel brings with it: a player, or why there is none. */
const STAGE = `${PLAYER}, app-playback-diagnostic-panel`;
const STAGE_STARTS = `${MAIN_ACTION}, app-playback-diagnostic-panel button`;
const PAGE_STARTS = `${MAIN_ACTION}, [data-row] *, ${LIST_START} *`;
/** A region with this mark is entered where it was left. */
const REMEMBERING = '[data-tv-memory]';
/** A player that fills the screen takes the arrow keys for its picture while no control has the focus. */
const PICTURE_KEYS = '[data-tv-picture-keys]';

/** These open or change their choice at an arrow key, whether somebody has acted on it or not. */
const MOVES_ITSELF = '[aria-haspopup], [role="combobox"], [role="radiogroup"], [role="tablist"]';

/** Enter would send the form that these belong to. */
const TICKED = '[type="checkbox"], [type="radio"]';

/** These take the focus for their keys. What somebody sees is which of their controls has it. */
const FRAMES = 'body, main, [role="region"], [role="dialog"], [role="alertdialog"], [data-setting-id]';

/** After each key: what it leads to may come late, and take the focused control away. */
const LOOK_EVERY_MS = 250;
const LOOKS = 120;
/** Until then a page may still get the control that it begins with. */
const PATIENT_LOOKS = 6;
/** It comes later than that while placeholders stand for it, or while the title that has the focus starts to play. */
const STILL_COMING = 'main .skeleton, [role="region"]:focus app-stream-loading';

/** A press that led from one control to another. Long lists use the elements of rows that are gone for others. */
interface Move {
  from: HTMLElement;
  name: string;
  /** The list that was left, and what was chosen there. */
  list: Element | null;
  choice: string;
  to: HTMLElement;
  direction: FocusDirection;
}

interface Given {
  control: HTMLElement;
  place: DOMRect;
}

/** Moves the focus with the arrow keys of a remote control, to whatever can be seen and used. */
@Injectable({ providedIn: 'root' })
export class FocusService {
  private readonly document = inject(DOCUMENT);
  private readonly keys = inject(RemoteKeysService);
  /** The way to where the focus is. The opposite arrow leads back on it. */
  private way: Move[] = [];
  /** Where regions were left. */
  private readonly entries = new WeakMap<Element, { control: Element; name: string }>();
  /** The control with which a page began and where it stood, until a key is pressed. */
  private given: Given | null = null;
  /** Whether it was a player that had the focus last. */
  private wasOnStage = false;
  /** A slider that takes the arrow keys until OK is pressed again. */
  private held: Element | null = null;
  /** Whether the last move has yet to be seen. */
  private isDrawing = false;
  private readonly nextLook = new RestartableTimer();

  readonly enabled = inject(TvRuntimeService).tvFocusEnabled;

  constructor() {
    if (!this.enabled()) return;
    this.document.documentElement.dataset['tv'] = '';
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => {
      listening.abort();
      this.nextLook.stop();
    });
    this.lookAfterFocus();
    const early = { capture: true, signal: listening.signal };
    const onAnyKey = (): void => {
      this.given = null;
      this.lookAfterFocus();
    };
    this.document.addEventListener('keydown', onAnyKey, early);
    this.document.addEventListener('keydown', (event) => this.onKey(event, false), early);
    this.document.addEventListener('keydown', (event) => this.onKey(event, true), {
      signal: listening.signal,
    });
    this.document.addEventListener('focusin', ({ target }) => this.onFocus(target as Element), early);
    this.document.addEventListener('focusout', () => this.hold(null), early);
  }

  /** Focuses what an arrow key leads to, or the first control when none has the focus. */
  private move(direction: FocusDirection): void {
    const members = this.members();
    const current = closestOf(members, this.document.activeElement);
    if (!current) {
      const others = [...members];
      moveFocusTo(this.firstOfPage(others) ?? linkOfPage(others) ?? others.at(0));
      return;
    }
    const last = this.way.at(-1);
    if (last?.to === current && last.direction === OPPOSITE[direction]) {
      this.way.pop();
      const back = placeOfReturn(last, members);
      if (back) {
        this.go(back);
        return;
      }
    }
    const next = new FocusRegions(this.root(), members, current, (region) => this.entryOf(region)).next(
      direction,
    );
    if (!next) return;
    if ('scroll' in next) {
      scrollTowards(next.scroll, direction);
      return;
    }
    const list = current.closest(CHOICE);
    const left = { from: current, name: nameOf(current), list, choice: choiceIn(list) };
    this.way.push({ ...left, to: next.control, direction });
    this.go(next.control);
    enterText(next.control, direction);
  }

  private go(control: HTMLElement): void {
    // Whoever gets the focus in another way begins a new one.
    const { way } = this;
    moveFocusTo(control);
    this.way = way;
    cardOf(control)?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' });
  }

  private entryOf(region: Element): Element | undefined {
    const entry = this.entries.get(region);
    return entry && nameOf(entry.control) === entry.name ? entry.control : undefined;
  }

  /** The page begins with its main button, else with the row that is chosen or plays, else with its first one in sight. */
  private firstOfPage(members: readonly HTMLElement[], takesAny = true): HTMLElement | undefined {
    const { activeElement, body } = this.document;
    const start = (openSurfaces().length === 0 && this.document.querySelector('main')) || body;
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

  /** A button that went away when it was pressed leaves the focus to where it was reached from. */
  private lastOfWay(members: readonly HTMLElement[]): HTMLElement | undefined {
    return this.way.findLast(({ from }) => from.closest('main') && members.includes(from))?.from;
  }

  /** What gets the focus when its control has gone. */
  private successor(members: readonly HTMLElement[], isPatient: boolean): HTMLElement | undefined {
    if (this.wasOnStage) {
      const start = members.find((member) => member.closest(STAGE) && member.matches(STAGE_STARTS));
      // The player of the next channel may be still to come.
      if (start || this.document.querySelector('app-stream-loading')) return start;
    }
    return this.lastOfWay(members) ?? this.firstOfPage(members, !isPatient);
  }

  /** Some control has the focus at any time, or nobody sees where the next key begins. */
  private lookAfterFocus(looks = 0): void {
    this.nextLook.start(LOOK_EVERY_MS, () => {
      const { given } = this;
      if (given && given.control === this.document.activeElement && isPushed(given)) given.control.blur();
      if (this.isFocusUnseen()) {
        const isPatient = looks < PATIENT_LOOKS || this.document.querySelector(STILL_COMING) !== null;
        const control = this.successor([...this.members()], isPatient);
        moveFocusTo(control);
        this.given = control ? { control, place: control.getBoundingClientRect() } : null;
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

  /** What fills the screen or lies over the rest. */
  private root(): Element {
    const surfaces = openSurfaces();
    const surface = surfaces.findLast(
      (one) => !surfaces.some((other) => other !== one && other.contains(one)),
    );
    return surface ?? this.document.fullscreenElement ?? this.document.body;
  }

  private members(): Set<HTMLElement> {
    const controls = this.root().querySelectorAll<HTMLElement>(CONTROLS);
    return new Set(Array.from(controls).filter(canTakeFocus));
  }

  private onKey(event: KeyboardEvent, isLate: boolean): void {
    const { target } = event;
    if (event.defaultPrevented || hasModifier(event)) return;
    if (!(target instanceof HTMLElement)) return;
    const action = this.keys.normalize(event);
    if (!isLate && this.holds(target, action)) event.preventDefault();
    else if (action === 'ok' && isLate) {
      if (event.key !== 'Enter') sendEnter(event);
      else if (target.matches(TICKED)) pressInstead(event, target);
    }
    // A text field hears the key first: the list below it may want it. Others would act on it after us.
    if (!isDirection(action) || isTextField(target) !== isLate || this.isLeftTo(target, action)) return;
    // A held key repeats faster than slow sets draw, and would outrun the picture.
    if (!event.repeat || !this.isDrawing) {
      this.move(action);
      this.isDrawing = true;
      requestAnimationFrame(() => setTimeout(() => (this.isDrawing = false)));
    }
    // Also where it leads nowhere: a key that moves the focus never changes anything.
    event.preventDefault();
    if (target.closest(MOVES_ITSELF)) event.stopPropagation();
  }

  /** Whether an arrow key belongs to the control that has the focus, or to a picture that fills the screen. */
  private isLeftTo(target: HTMLElement, direction: FocusDirection): boolean {
    if (!isSlider(target)) {
      const stage = this.document.fullscreenElement;
      const isPicture = stage?.querySelector(PICTURE_KEYS) && openSurfaces().length === 0;
      return isPicture ? !stage?.querySelector(':focus') : keepsArrowKey(target, direction);
    }
    return keepsArrowKey(target, direction) && (this.held === target || this.isAlone(target));
  }

  /** Beside other controls a slider takes the arrow keys between two presses of OK. */
  private holds(target: HTMLElement, action: RemoteKeyAction | null): boolean {
    if (this.held === target && (action === 'ok' || action === 'back')) this.hold(null);
    else if (action === 'ok' && isSlider(target) && !this.isAlone(target)) this.hold(target);
    else return false;
    return true;
  }

  private hold(slider: Element | null): void {
    this.held?.classList.remove('tv-held');
    this.held = slider;
    slider?.classList.add('tv-held');
  }

  private isAlone(slider: HTMLElement): boolean {
    return new FocusRegions(this.root(), this.members(), slider, () => undefined).isAlone;
  }

  private onFocus(target: Element): void {
    const isOnStage = target.closest(STAGE) !== null;
    const entry = this.way.find(({ to }) => to.closest(STAGE));
    // The next channel has a player of its own, and the way to it is the same.
    this.way = isOnStage && this.wasOnStage && entry ? [{ ...entry, to: target as HTMLElement }] : [];
    this.wasOnStage = isOnStage;
    const member = target.closest(CONTROLS);
    const region = member?.closest(REMEMBERING);
    if (member && region) this.entries.set(region, { control: member, name: nameOf(member) });
  }
}

/** Whether what came later hides the control, or stands before it in the list with which the page begins. */
function isPushed({ control, place }: Given): boolean {
  const { left, top } = control.getBoundingClientRect();
  const isMoved = left !== place.left || top !== place.top;
  return isScrolledAway(control, document.body) || (isMoved && control.closest(LIST_START) !== null);
}

/** Buttons of different rows may look the same. */
function nameOf(control: Element): string {
  return `${control.ariaLabel} ${control.textContent}`;
}

function choiceIn(list: Element | null): string {
  return Array.from(list?.querySelectorAll(CHOSEN) ?? [], ({ textContent }) => textContent).join('\n');
}

/** Where a move began; or what is chosen by now, if that has changed. */
function placeOfReturn(
  { from, name, list, choice }: Move,
  members: ReadonlySet<HTMLElement>,
): HTMLElement | undefined {
  if (choiceIn(list) !== choice)
    return [...members].findLast(
      (member) => list?.contains(member) && member.matches('[aria-current="true"]'),
    );
  return members.has(from) && nameOf(from) === name ? from : undefined;
}

/** Where the way into a page begins that has no controls yet. */
function linkOfPage(members: readonly HTMLElement[]): HTMLElement | undefined {
  return members.find((member) => member.matches('[aria-current="page"]'));
}

function inDocumentOrder(one: HTMLElement, other: HTMLElement): number {
  return one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
}

function isDirection(action: RemoteKeyAction | null): action is FocusDirection {
  return action !== null && action in OPPOSITE;
}

/** The caret comes in where the arrow does, so the opposite one leads out again. */
function enterText(field: HTMLElement, direction: FocusDirection): void {
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
  // Some kinds of fields don't tell.
  if (!isTextField(field) || field.selectionStart === null) return;
  const place = direction === 'left' || direction === 'up' ? field.value.length : 0;
  field.setSelectionRange(place, place);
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
  if (element.matches(OUT_OF_REACH) || !isElementShown(element)) return false;
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0;
}

/** Focuses an element, if there is one, and scrolls no more than it takes to see it. */
export function moveFocusTo(element: HTMLElement | null | undefined): boolean {
  element?.focus({ preventScroll: true });
  element?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' });
  return element != null;
}

function closestOf(members: ReadonlySet<Element>, start: Element | null): HTMLElement | null {
  for (let element = start; element; element = element.parentElement) {
    if (members.has(element)) return element as HTMLElement;
  }
  return null;
}
