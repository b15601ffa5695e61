/*
 * Drives the PIN dialog through the prompt service and the page, as a user would. open() waits
 * until the dialog is drawn, enter() fills the fields and clicks the action button, and `answer`
 * settles once the dialog closes. The helpers search the whole document, because Material draws
 * dialogs in an overlay outside the component that opened them.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import {
  ParentalLockPinPromptService,
  type ParentalLockPromptOptions,
} from '../parental-lock-pin-prompt.service';

const texts = { titleKey: 'TITLE', actionKey: 'ACTION' };
const verify = (pin: string): Promise<boolean> => Promise.resolve(pin === '1234');
const action = (): HTMLElement | null => document.querySelector('button:not([mat-dialog-close])');
const fields = (): HTMLInputElement[] => Array.from(document.querySelectorAll('input'));
/**
 * No translations are loaded, so the pipe writes the key itself, and its part after the last dot
 * is the problem's code.
 */
const problem = (): string | undefined => document.querySelector('mat-error')?.textContent?.split('.').pop();

async function open(
  options: Partial<ParentalLockPromptOptions>,
): Promise<{ answer: Promise<string | null> }> {
  const answer = TestBed.inject(ParentalLockPinPromptService).open({ ...texts, ...options });
  // The first one is loaded and drawn, which takes long on a busy machine.
  await vi.waitFor(() => expect(action()?.textContent).toContain('ACTION'), { timeout: 10_000 });
  expect(fields()).toHaveLength(options.verify ? 1 : 2);
  // Wrapped in an object, since an async function that returned the bare promise would make open()
  // wait until the dialog closes.
  return { answer };
}

function enter(...pins: string[]): void {
  pins.forEach((pin, index) => {
    fields()[index].value = pin;
    fields()[index].dispatchEvent(new Event('input'));
  });
  action()!.click();
}

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
});

it('stays open with emptied fields until the PIN is right', async () => {
  const { answer } = await open({ verify });
  enter('123');
  await vi.waitFor(() => expect(problem()).toBe('LENGTH'));
  enter('4321');
  await vi.waitFor(() => expect(problem()).toBe('WRONG_PIN'));
  expect(fields()[0].value).toBe('');
  // The space and the letter are dropped on input, which leaves the right PIN.
  enter('1 2x34');
  expect(await answer).toBe('1234');
});

it('takes a new PIN when it was typed twice', async () => {
  const { answer } = await open({});
  enter('1234');
  // Only the first field was filled, so the click moved the focus on and reported no problem.
  expect(document.activeElement).toBe(fields()[1]);
  // Both are long enough, so only the comparison can fail.
  enter('1234', '1243');
  await vi.waitFor(() => expect(problem()).toBe('MISMATCH'));
  // Eight digits are the longest PIN that the pattern takes.
  enter('12345678', '12345678');
  expect(await answer).toBe('12345678');
});

it('answers nothing when the user goes back', async () => {
  const { answer } = await open({ verify });
  document.querySelector<HTMLElement>('[mat-dialog-close]')!.click();
  expect(await answer).toBeNull();
});
