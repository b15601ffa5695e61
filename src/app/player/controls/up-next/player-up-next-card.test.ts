/*
 * Plays ten seconds in pieces on fake timers, with a hover in between, to show that the card adds
 * up its open time.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { PlayerUpNextCardComponent } from './player-up-next-card.component';

afterEach(() => vi.useRealTimers());

it('folds after ten seconds without the pointer, over all', () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const fixture = TestBed.createComponent(PlayerUpNextCardComponent);
  const folded = vi.fn();
  fixture.componentInstance.collapseRequested.subscribe(folded);
  const pass = (seconds: number): void => {
    // A new object with the same label each time, which must not give the card a new ten seconds.
    fixture.componentRef.setInput('item', { label: 'S01E02', title: '' });
    fixture.componentRef.setInput('remainingSeconds', 60);
    fixture.detectChanges();
    vi.advanceTimersByTime(seconds * 1000);
  };
  const point = (event: string): boolean => fixture.nativeElement.dispatchEvent(new MouseEvent(event));

  pass(4);
  point('mouseenter');
  pass(60);
  point('mouseleave');
  // 4 + 5.9 = 9.9 s; the 60 s under the pointer don't count.
  pass(5.9);
  expect(folded).not.toHaveBeenCalled();
  pass(0.1);
  expect(folded).toHaveBeenCalledOnce();
});
