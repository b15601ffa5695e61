import type { Page } from '@playwright/test';
import { waitForAnimations } from './pace.ts';

/** Presses a key that has a code, but no name that browsers know. */
export async function pressRemoteKey(page: Page, keyCode: number): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const key = { key: 'Unidentified', windowsVirtualKeyCode: keyCode };
  await browser.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
  await browser.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
  await browser.detach();
}

/** As if the program was installed on a set, which lets it end itself. Takes effect when a page is loaded. */
export const installOnSet = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const application = { exit: () => void (document.title = 'ended') };
    Object.assign(window, { tizen: { application: { getCurrentApplication: () => application } } });
  });

/**
 * Presses each arrow key on each control in sight, and the opposite one on where it leads. Answers what a user with a
 * remote control would stumble over: a leap, a way without return, something that changed, a control that can't be
 * reached, or a focus that isn't seen whole.
 */
export async function walkWithArrows(page: Page): Promise<string[]> {
  // While a dialog opens, its controls move.
  await waitForAnimations(page);
  // A page always has the focus somewhere in sight once it is there.
  await page.waitForFunction(() => {
    const isCovered = document.querySelector('#initial-splash:not(.hidden)') !== null;
    const focused = document.activeElement;
    const { top, bottom } = focused?.getBoundingClientRect() ?? new DOMRect();
    return !isCovered && focused?.matches('body, main') === false && top < innerHeight && bottom > 0;
  });
  // The first press tells the page that keys are used.
  await page.keyboard.press('Shift');
  // Answers that came late may have drawn everything anew meanwhile.
  return (await page.evaluate(walk)) ?? walkWithArrows(page);
}

/**
 * Runs in the page; null when that has changed under the walker. Keys that nobody took would act on the control, which
 * only a real press does: that counts as a change.
 */
async function walk(): Promise<string[] | null> {
  type Arrow = 'down' | 'right' | 'up' | 'left';
  const arrows: Record<Arrow, [opposite: Arrow, keyCode: number, sign: string]> = {
    down: ['up', 40, '↓'],
    right: ['left', 39, '→'],
    up: ['down', 38, '↑'],
    left: ['right', 37, '←'],
  };
  const controls =
    ':is(a[href], button, input, select, textarea, summary, [role=button], [role=combobox], [role=slider], [role=tab], [role=menuitem], [role=option]):not(:disabled, [aria-disabled=true], [data-tv-focus-ignore])';
  const faults = new Set<string>();

  const nameOf = (one: Element): string => {
    const text = one.ariaLabel || (one as HTMLInputElement).labels?.[0]?.textContent || one.textContent;
    const name = (text || (one as HTMLInputElement).placeholder || '').replace(/\s+/g, ' ').trim();
    return `${one.localName} "${name.slice(0, 40)}"`;
  };
  /** A title that opens its whole card is as large as the card. */
  const boxOf = (one: Element): DOMRect =>
    ((one.matches('[data-tv-card]') && (one as HTMLElement).offsetParent) || one).getBoundingClientRect();
  /** Whether somebody sees the control, or what lies on it, at a point of it. */
  const isSeenAt = (one: Element, x: number, y: number): boolean => {
    // The targets of buttons are larger than what is seen, for fingers.
    const hit = document
      .elementsFromPoint(x, y)
      .find((other) => !other.matches('.mat-mdc-button-touch-target'));
    const card = one.matches('[data-tv-card]') ? (one as HTMLElement).offsetParent : null;
    const frame = card ?? one.closest('label, mat-form-field, .mdc-checkbox') ?? one;
    if (!hit || frame.contains(hit) || hit.contains(frame)) return hit !== undefined;
    if (hit.closest('label')?.control === one) return true;
    // A button on a card.
    const other = hit.closest(controls);
    const [own, others] = [boxOf(one), other ? boxOf(other) : new DOMRect()];
    const isInside = others.left >= own.left - 1 && others.right <= own.right + 1;
    return other !== null && isInside && others.top >= own.top - 1 && others.bottom <= own.bottom + 1;
  };
  const isSeen = (one: Element): boolean => {
    const { left, top, width, height } = boxOf(one);
    return width > 0 && height > 0 && isSeenAt(one, left + width / 2, top + height / 2);
  };
  /** Of an open dialog or menu, else of the page. */
  const seenControls = (): HTMLElement[] => {
    const surfaces = '[role=dialog], [role=alertdialog], [role=menu], [role=listbox]';
    const surface = Array.from(document.querySelectorAll(surfaces)).findLast(
      (one) =>
        !one.closest('[inert], [aria-hidden=true]') && one.checkVisibility({ visibilityProperty: true }),
    );
    return Array.from((surface ?? document).querySelectorAll<HTMLElement>(controls)).filter((one) => {
      if (one.closest('[inert], [aria-hidden=true]') || !isSeen(one)) return false;
      // A control within another one belongs to it.
      return !one.parentElement?.closest('button, a[href], [role=tab], [role=option], [role=combobox]');
    });
  };

  const frames = async (count: number): Promise<void> => {
    for (let frame = 0; frame < count; frame++)
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  };
  // What came late may have pushed it down after the first key.
  document.activeElement?.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
  const scrolled = new Map<Element, [left: number, top: number]>();
  for (const one of document.querySelectorAll('*')) {
    if (one.scrollHeight > one.clientHeight || one.scrollWidth > one.clientWidth)
      scrolled.set(one, [one.scrollLeft, one.scrollTop]);
  }
  const isScrolled = (): boolean =>
    [...scrolled].some(([one, [left, top]]) => one.scrollLeft !== left || one.scrollTop !== top);
  /** Some frames take their time to scroll. */
  const comeToRest = async (): Promise<void> => {
    const places = (): string => [...scrolled.keys()].map((one) => [one.scrollLeft, one.scrollTop]).join();
    if (!isScrolled()) return;
    for (let before = ''; before !== places(); await frames(2)) before = places();
  };
  const scrollBack = async (): Promise<void> => {
    if (!isScrolled()) return;
    for (const [one, [left, top]] of scrolled) one.scrollTo({ left, top, behavior: 'instant' });
    await frames(2);
  };

  /** All that a key may change beside the focus. Players and clocks move by themselves. */
  const state = (): Map<Element | string, string> => {
    const found = new Map<Element | string, string>([['address', location.href]]);
    const fields =
      'input, textarea, select, [aria-selected], [aria-expanded], [aria-pressed], [aria-checked]';
    for (const one of document.querySelectorAll<HTMLInputElement>(fields)) {
      if (one.closest('app-player-timeline')) continue;
      const marks = ['selected', 'expanded', 'pressed', 'checked'].map((name) =>
        one.getAttribute(`aria-${name}`),
      );
      found.set(one, [one.value, one.checked, ...marks].join());
    }
    for (const media of document.querySelectorAll('video, audio') as NodeListOf<HTMLMediaElement>)
      found.set(media, `volume ${media.volume} ${media.muted}`);
    return found;
  };
  const changes = (before: Map<Element | string, string>): string[] => {
    const after = state();
    return [...before]
      .filter(([one, value]) => after.has(one) && after.get(one) !== value)
      .map(([one]) => (typeof one === 'string' ? one : nameOf(one)));
  };

  /** Whether something stands beside a slider in its row. */
  const hasNeighbour = (slider: Element): boolean => {
    const { top, bottom } = boxOf(slider);
    return all.some((one) => {
      const isBeside =
        one !== slider && one.closest('app-player-controls') === slider.closest('app-player-controls');
      return isBeside && boxOf(one).top < bottom && boxOf(one).bottom > top;
    });
  };

  const press = async (arrow: Arrow): Promise<Element | null> => {
    const target = document.activeElement ?? document.body;
    const [, keyCode] = arrows[arrow];
    const key = `Arrow${arrow[0].toUpperCase()}${arrow.slice(1)}`;
    const options = { key, code: key, keyCode, bubbles: true, cancelable: true, composed: true };
    const isFree = target.dispatchEvent(new KeyboardEvent('keydown', options));
    target.dispatchEvent(new KeyboardEvent('keyup', options));
    const isChoice = target.matches('input[type=radio], input[type=number], select');
    const isUpright = arrow === 'up' || arrow === 'down';
    const isPassed = target.matches('input[type=range]') && (isUpright || hasNeighbour(target));
    if (isFree && (isChoice || isPassed)) faults.add(`${arrows[arrow][2]} changes ${nameOf(target)}`);
    await new Promise((done) => setTimeout(done));
    await comeToRest();
    return document.activeElement;
  };

  /** What keeps the focus from being seen whole, with its ring. */
  const hiding = (one: Element): string => {
    const { left, top, right, bottom, width, height } = boxOf(one);
    if (width === 0) return 'is nowhere';
    const [x, y] = [Math.min(3, width / 2), Math.min(3, height / 2)];
    const [centerX, centerY] = [(left + right) / 2, (top + bottom) / 2];
    const points = [
      [centerX, centerY],
      [left + x, centerY],
      [right - x, centerY],
      [centerX, top + y],
      [centerX, bottom - y],
    ];
    if (points.some(([x, y]) => !isSeenAt(one, x, y))) return 'is not seen whole';
    const around: Element[] = [...one.children];
    for (let outer: Element | null = one; outer && around.length < 9; outer = outer.parentElement)
      around.push(outer);
    const rings = around.flatMap((element) =>
      [undefined, '::before', '::after'].map((part) => ({ element, style: getComputedStyle(element, part) })),
    );
    const ring = rings.find(
      ({ style }) => style.outlineStyle !== 'none' && parseFloat(style.outlineWidth) >= 4,
    );
    if (!ring) return 'has no ring';
    const reach = parseFloat(ring.style.outlineOffset) + parseFloat(ring.style.outlineWidth);
    const own = boxOf(ring.element);
    const outer = {
      left: own.left - reach,
      top: own.top - reach,
      right: own.right + reach,
      bottom: own.bottom + reach,
    };
    const window = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
    const isCutBy = (frame: typeof window): boolean =>
      [
        frame.left - outer.left,
        frame.top - outer.top,
        outer.right - frame.right,
        outer.bottom - frame.bottom,
      ].some((beyond) => beyond > 2);
    let isCut = isCutBy(window);
    for (
      let frame = ring.element.parentElement;
      frame && frame !== document.fullscreenElement && frame !== document.body;
      frame = frame.parentElement
    )
      isCut ||= getComputedStyle(frame).overflow !== 'visible' && isCutBy(boxOf(frame));
    return isCut ? `has a ring that is cut` : '';
  };

  /** A control that lies wholly between two others, in line with the first. */
  const passedOver = (
    from: DOMRect,
    to: DOMRect,
    arrow: Arrow,
    others: [Element, DOMRect][],
  ): Element | undefined => {
    const isUpright = arrow === 'up' || arrow === 'down';
    const [start, end] = isUpright ? (['top', 'bottom'] as const) : (['left', 'right'] as const);
    const [near, far] = arrow === 'down' || arrow === 'right' ? [from, to] : [to, from];
    const [sideStart, sideEnd] = isUpright ? (['left', 'right'] as const) : (['top', 'bottom'] as const);
    return others.find(([, box]) => {
      const shared = Math.min(box[sideEnd], from[sideEnd]) - Math.max(box[sideStart], from[sideStart]);
      const size = Math.min(box[sideEnd] - box[sideStart], from[sideEnd] - from[sideStart]);
      return box[start] >= near[end] - 1 && box[end] <= far[start] + 1 && shared > size / 2;
    })?.[0];
  };

  const all = seenControls();
  const focused = document.activeElement as HTMLElement;
  const begin = all.includes(focused) ? focused : ((await press('down')) as HTMLElement);
  await scrollBack();
  const ways = new Map<Element, Set<Element>>();
  const where = (one: Element): string => nameOf(one);

  const walkFrom = async (control: HTMLElement): Promise<void> => {
    const next = new Set<Element>();
    ways.set(control, next);
    for (const arrow of Object.keys(arrows) as Arrow[]) {
      await scrollBack();
      if (!control.isConnected) return;
      control.focus({ preventScroll: true });
      // As if the user had gone through the text.
      if (/^(text|search|url|password)$/.test((control as HTMLInputElement).type)) {
        const { value } = control as HTMLInputElement;
        const place = arrow === 'right' || arrow === 'down' ? value.length : 0;
        (control as HTMLInputElement).setSelectionRange(place, place);
      }
      if (document.activeElement !== control) {
        faults.add(`${where(control)} takes no focus`);
        return;
      }
      const boxes = all.map((one): [Element, DOMRect] => [one, boxOf(one)]);
      const from = boxOf(control);
      const before = state();
      const [opposite, , sign] = arrows[arrow];
      const to = await press(arrow);
      const step = `${sign} from ${where(control)}`;
      if (!to || to === document.body) {
        faults.add(`${step} loses the focus`);
        continue;
      }
      const changed = changes(before);
      if (changed.length > 0) faults.add(`${step} changes ${changed.join(' and ')}`);
      if (to === control) continue;
      next.add(to);
      const hidden = hiding(to);
      if (hidden) faults.add(`${where(to)} ${hidden}`);
      // Players are entered at their main button, lists at what is chosen.
      if (!isScrolled() && !to.matches('[data-main-action], [aria-current=true]')) {
        const passed = passedOver(from, boxOf(to), arrow, boxes);
        if (passed) faults.add(`${step} leaps over ${where(passed)} to ${where(to)}`);
      }
      const back = await press(opposite);
      const isBack = back === control || (back && !control.isConnected && nameOf(back) === nameOf(control));
      if (!isBack) faults.add(`${step} leads to ${where(to)}, and back to ${back && where(back)}`);
    }
  };
  for (const control of new Set([begin, ...all])) await walkFrom(control);
  // A player shows some of its buttons late; the way to others may lead through them.
  await scrollBack();
  for (const control of seenControls()) if (!ways.has(control)) await walkFrom(control);

  /** Where the arrows lead from the ends of what is scrolled: nobody walks through a long list here. */
  const leaveFrames = async (): Promise<void> => {
    for (const frame of scrolled.keys()) {
      const inside = all.filter((one) => frame.contains(one));
      if (inside.length === 0 || !/auto|scroll/.test(getComputedStyle(frame).overflowY)) continue;
      for (const arrow of ['down', 'up'] as const) {
        await scrollBack();
        frame.scrollTo({ top: arrow === 'down' ? frame.scrollHeight : 0, behavior: 'instant' });
        await frames(10);
        const last = seenControls().filter((one) => frame.contains(one));
        const end = arrow === 'down' ? last.at(-1) : last[0];
        if (!end) continue;
        end.focus({ preventScroll: true });
        const to = await press(arrow);
        for (const one of inside) if (to) ways.get(one)?.add(to);
      }
    }
  };
  await leaveFrames();
  if (!begin.isConnected) return null;
  const reached = new Set<Element>([begin]);
  for (const one of reached) for (const next of ways.get(one) ?? []) reached.add(next);
  await scrollBack();
  for (const one of all)
    if (one.isConnected && isSeen(one) && !reached.has(one)) faults.add(`${where(one)} can't be reached`);
  await scrollBack();
  return [...faults];
}
