/*
 * Runs the directive on a bare div, with signals in the part of the page that loads and with sizes
 * set by hand. Animation frames are faked, so a fill check runs only when `settle` moves on to the
 * next frame. Each test therefore settles before it counts requests, while scroll events are
 * answered at once.
 */
import { Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { InfiniteScrollDirective } from './infinite-scroll.directive';

@Component({
  selector: 'app-test-list',
  template: `
    <div
      appInfiniteScroll
      [infiniteHasMore]="hasMore()"
      [infiniteAppending]="appending()"
      [infiniteItemCount]="count()"
      [infiniteResetKey]="key()"
      (infiniteLoadMore)="asked()"
    ></div>
  `,
  imports: [InfiniteScrollDirective],
})
class TestListComponent {
  /**
   * The defaults allow a request straight away: there is more to load and nothing on its way.
   */
  readonly hasMore = signal(true);
  readonly appending = signal(false);
  readonly count = signal(10);
  readonly key = signal('films');
  readonly asked = vi.fn();
}

let fixture: ComponentFixture<TestListComponent>;
let list: HTMLElement;

/**
 * An own property hides the read-only size the element inherits, and `configurable` lets a later
 * call define it again.
 */
function measure(sizes: Partial<Record<'scrollHeight' | 'clientHeight', number>>): void {
  for (const [name, value] of Object.entries(sizes))
    Object.defineProperty(list, name, { value, configurable: true });
}

/** Lets the page react, up to the next frame. */
async function settle(): Promise<void> {
  // The order matters: the effects have to schedule the check before a frame can run it.
  await fixture.whenStable();
  vi.advanceTimersToNextFrame();
}

function scrollTo(top: number): void {
  list.scrollTop = top;
  list.dispatchEvent(new Event('scroll'));
}

/** A request that is answered with as many items, and so much to scroll. */
async function answer(count: number, scrollHeight: number): Promise<void> {
  const { componentInstance: page } = fixture;
  page.appending.set(true);
  // The directive has to see the request under way. With an unchanged count, going to true and
  // back in one go would change no input, and no new check would follow.
  await settle();
  measure({ scrollHeight });
  page.count.set(count);
  page.appending.set(false);
  await settle();
}

beforeEach(() => {
  // Timeouts stay real, so that waiting for the page to become stable still ends.
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame'] });
  fixture = TestBed.createComponent(TestListComponent);
  list = fixture.nativeElement.querySelector('div');
  measure({ clientHeight: 600, scrollHeight: 600 });
});
afterEach(() => vi.useRealTimers());

it('asks for one page after the other until the list can be scrolled', async () => {
  const { asked } = fixture.componentInstance;
  await settle();
  expect(asked).toHaveBeenCalledTimes(1);
  // 800 - 0 - 600 leaves 200 pixels, within the threshold of 240, so it asks again. At 1200 there
  // are 600 left and it stops.
  await answer(20, 800);
  expect(asked).toHaveBeenCalledTimes(2);
  await answer(30, 1200);
  expect(asked).toHaveBeenCalledTimes(2);
});

it('goes on as long as items come, though many of them fit on the screen', async () => {
  const { asked } = fixture.componentInstance;
  await settle();
  // The height stays at 600, but the growing count resets the stalls each time: one request at the
  // start and one after each of the five answers.
  for (let page = 2; page <= 6; page++) await answer(page * 10, 600);
  expect(asked).toHaveBeenCalledTimes(6);
});

it('gives up when three requests bring nothing to see, and starts over with a new list', async () => {
  const { asked, key } = fixture.componentInstance;
  await settle();
  // The first request counts as growth from zero. The next two answers make stalls 1 and 2 and
  // still ask; the third reaches the limit of 3.
  for (let round = 0; round < 5; round++) await answer(10, 600);
  expect(asked).toHaveBeenCalledTimes(3);
  key.set('series');
  await settle();
  expect(asked).toHaveBeenCalledTimes(4);
});

it('asks once each time the end comes near', async () => {
  const { asked } = fixture.componentInstance;
  measure({ scrollHeight: 2000 });
  await settle();
  // With 2000 high and 600 visible, the end is near from 1160 on. 1200 enters that range and asks,
  // 1300 stays inside, 1100 leaves it, and 1180 enters and asks again.
  for (const top of [1100, 1200, 1300, 1100, 1180]) scrollTo(top);
  expect(asked).toHaveBeenCalledTimes(2);
});

it.each(['hasMore', 'appending'] as const)('does not ask for what %s rules out', async (input) => {
  // Flips one default. The list is at its end all the while, so only this input can hold the
  // request back.
  fixture.componentInstance[input].update((value) => !value);
  await settle();
  scrollTo(0);
  expect(fixture.componentInstance.asked).not.toHaveBeenCalled();
});

it('waits while it is hidden', async () => {
  // Without any height the distance to the end is 0, which would count as near if the directive
  // did not look at the height first.
  measure({ clientHeight: 0, scrollHeight: 0 });
  await settle();
  expect(fixture.componentInstance.asked).not.toHaveBeenCalled();
});
