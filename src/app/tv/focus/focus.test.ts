import { Component, signal } from '@angular/core';
import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { TV_USER_AGENT } from '../tv-runtime.service';
import { FocusMemoryDirective } from './focus-memory.directive';
import { FocusableGroupDirective } from './focusable-group.directive';
import { FocusableDirective } from './focusable.directive';
import { FocusService } from './focus.service';

/** A page whose elements lie where `data-at` says, in squares of 20 px. */
@Component({
  selector: 'app-test-page',
  template: `
    <nav [tivoxFocusableGroup]="hasRail()">
      <div tivoxFocusableGroup>
        <a id="home" href="#" data-at="0,0">Home</a>
        <button id="off" disabled data-at="0,50">Off</button>
      </div>
      <a id="more" href="#" data-at="0,100">More</a>
    </nav>
    <input id="search" tivoxFocusable data-at="100,0" (keydown.arrowdown)="onSearchKey($event)" />
    <section id="page" tivoxFocusMemory>
      @if (isScrolled()) {
        <button id="scrolled-out" tivoxFocusable data-at="-200,100">Scrolled out</button>
      }
      <button id="card" tivoxFocusable data-at="100,100" (click)="pressed('card click')">Card</button>
      <button
        id="row"
        data-main-action
        tivoxFocusable
        data-at="200,100"
        (activate)="pressed('row')"
        (click)="pressed('no')"
      >
        Row
      </button>
    </section>
    <label id="frame" tivoxFocusable data-at="300,100">
      <input type="checkbox" (click)="pressed('box')" /> Box
    </label>
    @if (hasDialog()) {
      <div role="dialog" data-at="100,300">
        <button id="cancel" data-at="100,300">Cancel</button>
        <button id="exit" data-at="200,300">Exit</button>
      </div>
    }
  `,
  imports: [FocusableDirective, FocusableGroupDirective, FocusMemoryDirective],
})
class TestPageComponent {
  readonly hasRail = signal(true);
  readonly isScrolled = signal(false);
  readonly hasDialog = signal(false);
  readonly pressed = vi.fn();
  readonly onSearchKey = vi.fn();
}

let fixture: ComponentFixture<TestPageComponent>;

async function open(userAgent: string): Promise<void> {
  TestBed.configureTestingModule({ providers: [{ provide: TV_USER_AGENT, useValue: userAgent }] });
  fixture = TestBed.createComponent(TestPageComponent);
  await fixture.whenStable();
}

const find = (id: string): HTMLElement => document.getElementById(id)!;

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
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    const at = this.dataset['at']?.split(',').map(Number);
    const [left, top, size] = at ? [at[0], at[1], 20] : [0, 0, 0];
    return { left, top, right: left + size, bottom: top + size, width: size, height: size } as DOMRect;
  });
});
afterEach(() => vi.restoreAllMocks());

describe('on a TV', () => {
  beforeEach(() => open('Mozilla/5.0 (Web0S; Linux/SmartTV)'));

  it('starts with the first control and marks where the focus is', () => {
    press('ArrowRight');
    expect(document.activeElement).toBe(find('home'));
    expect(Array.from(document.querySelectorAll('.tv-focused'))).toEqual([find('home')]);
    press('ArrowRight');
    expect(Array.from(document.querySelectorAll('.tv-focused'))).toEqual([find('search')]);
  });

  it('begins with the main button of a page that has the focus itself', () => {
    find('page').tabIndex = 0;
    find('page').focus();
    press('ArrowDown');
    expect(document.activeElement).toBe(find('row'));
  });

  it('begins in the content when nothing has the focus, at the row that plays', () => {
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
    find('more').ariaCurrent = 'page';
    press('ArrowDown');
    expect(document.activeElement).toBe(find('more'));

    find('more').blur();
    content.append(find('page'));
    find('row').removeAttribute('data-main-action');
    find('page').insertAdjacentHTML('beforeend', '<button id="star" data-at="250,100"></button>');
    find('page').dataset['row'] = '';
    const stars = TestBed.inject(FocusService);
    find('card').remove();
    stars.registerGroup(find('page'), () => true);
    press('ArrowDown');
    expect(document.activeElement).toBe(find('row'));
  });

  it('takes a held key again only when the last move is seen', async () => {
    const hold = (): string | undefined => {
      press('ArrowRight', { repeat: true });
      return document.activeElement?.id;
    };
    find('card').focus();
    expect([hold(), hold(), hold()]).toEqual(['row', 'row', 'row']);
    await vi.waitFor(() => expect(hold()).toBe('frame'));
  });

  it.each([
    ['home', ['Down'], 'more'],
    ['more', ['Right', 'Right', 'Right'], 'frame'],
    ['frame', ['Right'], 'more'],
    ['search', ['Left'], 'home'],
    ['search', ['Down'], 'card'],
  ])('leads from %s by %j to %s', (start, arrows, end) => expect(walk(start, ...arrows)).toBe(end));

  it('takes no notice of what a scrolled list hides between other controls', () => {
    const list = document.createElement('div');
    list.dataset['at'] = '100,300';
    list.innerHTML =
      '<button id="above" data-at="100,50"></button><button id="first" data-at="100,300"></button>';
    find('card').before(list);
    TestBed.inject(FocusService).registerGroup(list, () => true);
    expect(walk('search', 'Down')).toBe('above');
    list.style.overflow = 'auto';
    expect(walk('search', 'Down')).toBe('card');
  });

  it('passes below what stays in sight while its page is scrolled', () => {
    const page = document.createElement('div');
    page.style.cssText = 'height: 100px; overflow: auto';
    page.innerHTML =
      '<div data-tv-pinned><button id="hero" data-at="100,200"></button></div>' +
      '<button id="behind" data-at="100,150"></button><button id="lower" data-at="100,300"></button>' +
      '<div style="height: 900px"></div>';
    find('card').before(page);
    TestBed.inject(FocusService).registerGroup(page, () => true);
    page.scrollTop = 200;
    expect(walk('lower', 'Up')).toBe('behind');
  });

  it('reaches what a scrolled row hides before it leaves the row', async () => {
    expect(walk('card', 'Left')).toBe('more');
    fixture.componentInstance.isScrolled.set(true);
    await fixture.whenStable();
    const row = find('card').parentElement!;
    row.style.overflowX = 'auto';
    Object.defineProperties(row, { scrollWidth: { value: 500 }, clientWidth: { value: 200 } });
    row.scrollLeft = 300;
    expect(walk('card', 'Left')).toBe('scrolled-out');
    row.scrollLeft = 0;
    expect(walk('card', 'Left')).toBe('more');
  });

  it('lets a text field use an arrow key first', () => {
    fixture.componentInstance.onSearchKey.mockImplementation((event: Event) => event.preventDefault());
    expect(walk('search', 'Down')).toBe('search');
  });

  it('leaves keys with a modifier and keys without a target to the page', () => {
    find('card').focus();
    expect(press('ArrowRight', { altKey: true })).toBe(false);
    expect(document.activeElement).toBe(find('card'));
    expect(press('ArrowUp')).toBe(true);
  });

  it('stays inside an open dialog', async () => {
    find('card').focus();
    fixture.componentInstance.hasDialog.set(true);
    await fixture.whenStable();
    press('ArrowUp');
    expect(document.activeElement).toBe(find('cancel'));
    expect(walk('cancel', 'Right', 'Right', 'Up')).toBe('cancel');
  });

  it('keeps a link that another region holds as well', async () => {
    fixture.componentInstance.hasRail.set(false);
    await fixture.whenStable();
    expect(walk('card', 'Left')).toBe('home');
    expect(walk('home', 'Down')).not.toBe('more');
  });

  it.each([
    ['row', 'row'],
    ['card', 'card click'],
    ['frame', 'box'],
  ])('takes OK on %s once, as %s', (id, expected) => {
    find(id).focus();
    expect(press('Enter')).toBe(true);
    expect(fixture.componentInstance.pressed.mock.calls).toEqual([[expected]]);
  });

  it('leaves OK to a text field', () => {
    find('search').focus();
    expect(press('Enter')).toBe(false);
  });

  it('returns to the entry that a list was left from', async () => {
    expect(walk('row', 'Up')).toBe('search');
    find('card').focus();
    await Promise.resolve();
    expect(document.activeElement).toBe(find('row'));
    press('ArrowLeft');
    await Promise.resolve();
    expect(document.activeElement).toBe(find('card'));
  });
});

it('leaves an ordinary browser alone', async () => {
  await open('Mozilla/5.0 (X11; Linux x86_64)');
  find('card').focus();
  expect([press('ArrowRight'), press('Enter')]).toEqual([false, false]);
  expect(document.activeElement).toBe(find('card'));
  expect(document.querySelector('[tabindex], .tv-focused')).toBeNull();
});
