/*
 * Shows notices through the real snack bar and reads them back from the document: their text,
 * their writing direction and their button. `shown` waits for the container, so a test doesn't
 * read before it is rendered.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { NoticesService } from './notices.service';

describe('NoticesService', () => {
  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en' })] });
    TestBed.inject(TranslateService).setTranslation('en', {
      CLOSE: 'Close',
      EPG: { SAVED: '{{count}} programmes saved' },
    });
  });
  const shown = (): Promise<Element> =>
    vi.waitFor(() => {
      const notice = document.querySelector('mat-snack-bar-container');
      expect(notice).not.toBeNull();
      return notice!;
    });

  // `EPG` leads to a group and not to a string, so the text itself is shown. `count` is passed in
  // all three cases, but only the first has a placeholder for it.
  it.each([
    ['EPG.SAVED', '3 programmes saved'],
    ['EPG', 'EPG'],
    ['Request failed: http://tv.example.com/get.php?password=hunter2', 'password=[Redacted]'],
  ])('shows %s as "%s"', async (text, expected) => {
    TestBed.inject(NoticesService).show(text, { params: { count: 3 } });
    expect((await shown()).textContent).toContain(expected);
  });

  it('is written in the direction of a language that was chosen just now', async () => {
    // No Arabic texts are needed, as the direction follows from the language code alone. Nothing
    // is awaited before the notice opens, so the page has no time to turn first.
    TestBed.inject(TranslateService).use('ar');
    TestBed.inject(NoticesService).show('Saved');
    expect((await shown()).closest('[dir]')?.getAttribute('dir')).toBe('rtl');
  });

  it('runs the action of its button', async () => {
    const onAction = vi.fn();
    TestBed.inject(NoticesService).show('Saved', { action: 'CLOSE', onAction });
    const button = (await shown()).querySelector('button')!;
    // `CLOSE` was given as a key, so this also shows that button labels are translated.
    expect(button.textContent?.trim()).toBe('Close');
    button.click();
    await vi.waitFor(() => expect(onAction).toHaveBeenCalledOnce());
  });
});
