/*
 * Checks that a rail of cards lets Tab into one card at a time, and that the arrow keys, Home and
 * End move between cards. The steps build on each other: each key starts from the card that the
 * last one reached.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { RailFocusDirective } from './rail-focus.directive';

@Component({
  template: `
    <div appRailFocus>
      @for (card of cards; track card) {
        <div>
          <a href="#">{{ card }}</a>
          <button type="button">menu of {{ card }}</button>
        </div>
      }
    </div>
  `,
  imports: [RailFocusDirective],
})
class Rail {
  readonly cards = ['one', 'two', 'three'];
}

it('is one tab stop, in which the arrow keys lead from card to card', async () => {
  const fixture = TestBed.createComponent(Rail);
  const page = fixture.nativeElement as HTMLElement;
  await fixture.whenStable();
  document.body.append(page);
  // Links and buttons have a tab index of 0 by themselves, so all six would be listed if the
  // directive had not marked them.
  const reachable = (): string[] =>
    Array.from(page.querySelectorAll<HTMLElement>('a, button'))
      .filter(({ tabIndex }) => tabIndex === 0)
      .map(({ textContent }) => textContent);
  const press = (key: string): string | undefined => {
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    );
    return document.activeElement?.textContent;
  };
  // The directive marks cards in a mutation observer, whose callback runs before the next timer.
  await new Promise((resolve) => setTimeout(resolve));
  expect(reachable()).toEqual(['one', 'menu of one']);

  page.querySelector('a')?.focus();
  // At the last card, the second ArrowRight finds no further one and stays on "three".
  expect([press('ArrowRight'), press('End'), press('ArrowRight'), press('ArrowLeft'), press('Home')]).toEqual(
    [...['two', 'three', 'three', 'two', 'one']],
  );
  press('ArrowRight');
  expect(reachable()).toEqual(['two', 'menu of two']);
  page.remove();
});
