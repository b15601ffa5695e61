/*
 * Sends the arrow and OK keys of a TV remote to a page of controls with made-up positions, and
 * looks at where the focus ends. The page is opened under a given user agent; after that, key
 * events go to whatever has the focus, so each press starts where the one before it ended. On this
 * page `appRailFocus` is a bare attribute that marks a region, because its directive is not
 * imported and would otherwise handle sideways keys itself.
 */
import { Component, signal } from '@angular/core';
import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { TV_USER_AGENT } from '../tv-runtime.service';
import { FocusService } from './focus.service';

/** A page whose elements lie where `data-at` says: left, top, width and height, 20 px unless given. */
@Component({
  selector: 'app-test-page',
  template: `
    <nav data-at="0,0,40,400">
      <a id="home" href="#" data-at="0,0">Home</a>
      <a id="here" href="#" aria-current="page" data-at="0,50">Here</a>
      <button id="off" disabled data-at="0,100">Off</button>
      <a id="more" href="#" data-at="0,150">More</a>
    </nav>
    <input id="search" data-at="100,0" (keydown.arrowdown)="onSearchKey($event)" />
    <section id="page" appRailFocus data-at="100,100,220,20">
      @if (isScrolled()) {
        <button id="scrolled-out" data-at="-200,100">Scrolled out</button>
      }
      <button id="card" data-at="100,100">Card</button>
      <button id="row" data-main-action data-at="200,100">Row</button>
      <label data-at="300,100"
        ><input id="box" type="checkbox" data-at="300,100" (click)="pressed()" /> Box</label
      >
    </section>
    <aside data-tv-memory data-at="100,200,400,20">
      <button id="first" data-at="100,200">First</button>
      <button id="second" data-at="150,200">Second</button>
      <input id="volume" type="range" data-at="200,200" />
    </aside>
    <aside data-at="100,250"><input id="place" type="range" data-at="100,250" /></aside>
    @if (hasDialog()) {
      <div role="dialog" data-at="100,300">
        <button id="cancel" data-at="100,300">Cancel</button>
        <button id="exit" data-at="200,300">Exit</button>
      </div>
    }
  `,
})
class TestPageComponent {
  readonly isScrolled = signal(false);
  readonly hasDialog = signal(false);
  /**
   * Each component makes its own spies, so calls counted in one test do not carry over to the
   * next.
   */
  readonly pressed = vi.fn();
  readonly onSearchKey = vi.fn();
}

let fixture: ComponentFixture<TestPageComponent>;

async function open(userAgent: string): Promise<void> {
  // The user agent has to be provided before the first `inject`, which fixes the providers of the
  // module.
  TestBed.configureTestingModule({ providers: [{ provide: TV_USER_AGENT, useValue: userAgent }] });
  // Nothing on the test page injects the service, so it has to be created here.
  TestBed.inject(FocusService);
  fixture = TestBed.createComponent(TestPageComponent);
  await fixture.whenStable();
}

const find = (id: string): HTMLElement => document.getElementById(id)!;

/**
 * Answers whether the key was taken: `dispatchEvent` returns false once a listener calls
 * `preventDefault`, which only works because the event is cancelable. Without a focused control
 * the event goes to the body.
 */
function press(key: string, options: KeyboardEventInit = {}): boolean {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options });
  return !(document.activeElement ?? document.body).dispatchEvent(event);
}

/** Where the focus is after these arrow keys. */
function walk(start: string, ...arrows: string[]): string | undefined {
  find(start).focus();
  arrows.forEach((arrow) => press(`Arrow${arrow}`));
  return document.activeElement?.id;
}

beforeEach(() => {
  // Replaces measured layout, so that distances depend on `data-at` alone. "100,100" becomes a box
  // from 100 to 120 both ways; an element without the attribute gets an empty box at 0,0.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    const at = this.dataset['at']?.split(',').map(Number);
    const [left, top, width = 20, height = 20] = at ?? [0, 0, 0, 0];
    return { left, top, right: left + width, bottom: top + height, width, height } as DOMRect;
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  // The root element outlives the component, so a mark left on it would reach the next test.
  delete document.documentElement.dataset['tv'];
});

describe('on a TV', () => {
  beforeEach(() => open('Mozilla/5.0 (Web0S; Linux/SmartTV)'));

  it('begins with the main button of a page that has the focus itself', () => {
    // The section holds the focus itself here. Card comes first in it, yet Row is expected,
    // because of `data-main-action`.
    find('page').tabIndex = 0;
    find('page').focus();
    press('ArrowDown');
    expect(document.activeElement).toBe(find('row'));
  });

  it('begins in the content when nothing has the focus, at the row that plays', () => {
    // The link Here is also marked as current and comes earlier in the document, but it lies
    // outside `main`.
    const content = document.createElement('main');
    find('page').before(content);
    content.append(find('page'));
    find('row').removeAttribute('data-main-action');
    find('card').ariaCurrent = 'true';
    press('ArrowDown');
    expect(document.activeElement).toBe(find('card'));
  });

  it('begins with a row itself, not with a button in it, and at the link of a page that is still empty', () => {
    const content = document.createElement('main');
    find('page').before(content);
    press('ArrowDown');
    expect(document.activeElement).toBe(find('here'));

    // Without this the second press would start from the link, and not from a page where nothing
    // has the focus.
    find('here').blur();
    content.append(find('page'));
    find('row').removeAttribute('data-main-action');
    find('page').dataset['row'] = '';
    press('ArrowDown');
    expect(document.activeElement).toBe(find('card'));
  });

  it('takes a held key again only when the last move is seen', async () => {
    const hold = (): string | undefined => {
      press('ArrowRight', { repeat: true });
      return document.activeElement?.id;
    };
    find('card').focus();
    // Three repeats in the same instant make one move, from Card to Row; the other two are
    // dropped.
    expect([hold(), hold(), hold()]).toEqual(['row', 'row', 'row']);
    // Each retry sends another repeat. Waiting ends at the first one that gets through, so the
    // focus cannot run on past the box.
    await vi.waitFor(() => expect(hold()).toBe('box'));
  });

  it.each([
    ['past what is disabled', 'here', ['Down'], 'more'],
    ['into a list beside the page at what is chosen there', 'card', ['Left'], 'here'],
    ['back where it came from', 'more', ['Right', 'Left'], 'more'],
    ['back on a longer way', 'search', ['Down', 'Right', 'Left', 'Up'], 'search'],
    ['from the end of a row to its start', 'row', ['Right', 'Right'], 'card'],
    ['into a list where it was left', 'second', ['Up', 'Right', 'Down'], 'second'],
  ])('leads %s', (_rule, start, arrows, end) => expect(walk(start, ...arrows)).toBe(end));

  it('leads back into a list to what was chosen there meanwhile', () => {
    expect(walk('first', 'Up')).toBe('card');
    // First lies straight below Card and is also where the list was left, so only the new mark can
    // lead to Second.
    find('second').ariaCurrent = 'true';
    press('ArrowDown');
    expect(document.activeElement).toBe(find('second'));
  });

  it('gives a slider its arrow keys at once where it has a line to itself, else between two presses of OK', () => {
    // True when the last key was not taken, which leaves it to the slider.
    const isKept = (id: string, ...keys: string[]): boolean => {
      find(id).focus();
      return keys.map((key) => press(key)).at(-1) === false;
    };
    expect(isKept('place', 'ArrowRight')).toBe(true);
    // Two buttons share the line with this slider, so the arrow moves on to the nearer one, from
    // 200 to 150.
    expect(isKept('volume', 'ArrowLeft')).toBe(false);
    expect(document.activeElement).toBe(find('second'));
    expect(isKept('volume', 'Enter', 'ArrowLeft')).toBe(true);
    // The slider still has the focus and its arrow keys from the line above. This Enter therefore
    // gives them back, and the arrow leads away again.
    expect(isKept('volume', 'Enter', 'ArrowLeft')).toBe(false);
  });

  it('takes no notice of what a scrolled list hides between other controls', () => {
    const list = document.createElement('div');
    list.dataset['at'] = '100,300';
    list.innerHTML =
      '<button id="above" data-at="100,50"></button><button id="last" data-at="100,300"></button>';
    find('card').before(list);
    expect(walk('search', 'Down')).toBe('above');
    find('volume').focus();
    // Now the list clips what it holds: its box runs from 300 to 320, so the button at 50 is out
    // of sight and no longer a target.
    list.style.overflow = 'auto';
    expect(walk('search', 'Down')).toBe('card');
  });

  it('passes below what stays in sight while its page is scrolled', () => {
    const page = document.createElement('div');
    page.style.cssText = 'height: 100px; overflow: auto';
    page.innerHTML =
      '<div data-tv-pinned><button id="hero" data-at="500,200"></button></div>' +
      '<button id="behind" data-at="500,150"></button><button id="lower" data-at="500,300"></button>' +
      '<div style="height: 900px"></div>';
    find('card').before(page);
    // The pinned button at 200 lies nearer to the lower one at 300 than the button at 150 does,
    // and is still passed over.
    page.scrollTop = 200;
    expect(walk('lower', 'Up')).toBe('behind');
  });

  it('reaches what a scrolled row hides before it leaves the row', async () => {
    expect(walk('card', 'Left')).toBe('here');
    fixture.componentInstance.isScrolled.set(true);
    await fixture.whenStable();
    const row = find('page');
    row.style.overflowX = 'auto';
    // An element's own properties hide the read-only ones it inherits. With 500 of content in 200
    // of width, a `scrollLeft` of 300 is the far end, and 300 lie hidden to the left.
    Object.defineProperties(row, { scrollWidth: { value: 500 }, clientWidth: { value: 200 } });
    row.scrollLeft = 300;
    expect(walk('card', 'Left')).toBe('scrolled-out');
  });

  it('lets a text field use an arrow key first', () => {
    // The field's own listener runs before those further out, which then find the event already
    // prevented.
    fixture.componentInstance.onSearchKey.mockImplementation((event: Event) => event.preventDefault());
    expect(walk('search', 'Down')).toBe('search');
  });

  it('leaves keys with a modifier to the page, and no others', () => {
    find('home').focus();
    expect(press('ArrowDown', { altKey: true })).toBe(false);
    expect(document.activeElement).toBe(find('home'));
    // Nothing lies above Home, so the focus stays, but the key is taken all the same.
    expect(press('ArrowUp')).toBe(true);
    expect(document.activeElement).toBe(find('home'));
  });

  it('stays inside an open dialog', async () => {
    find('card').focus();
    fixture.componentInstance.hasDialog.set(true);
    await fixture.whenStable();
    // The focus is still on Card, outside the dialog. The first arrow leads in, whatever its
    // direction.
    press('ArrowUp');
    expect(document.activeElement).toBe(find('cancel'));
    // Right leads to Exit, Right again round to Cancel, and Up finds nothing else to go to.
    expect(walk('cancel', 'Right', 'Right', 'Up')).toBe('cancel');
  });

  it('ticks a box with OK instead of sending its form', () => {
    find('box').focus();
    expect(press('Enter')).toBe(true);
    expect(fixture.componentInstance.pressed).toHaveBeenCalledOnce();
  });

  it('leaves OK to a text field', () => {
    find('search').focus();
    expect(press('Enter')).toBe(false);
  });
});

// Stands outside the group above, whose `beforeEach` would already have opened the page as a TV.
it('leaves an ordinary browser alone', async () => {
  await open('Mozilla/5.0 (X11; Linux x86_64)');
  find('card').focus();
  expect([press('ArrowRight'), press('Enter')]).toEqual([false, false]);
  expect(document.activeElement).toBe(find('card'));
  expect(document.documentElement.dataset['tv']).toBeUndefined();
});
