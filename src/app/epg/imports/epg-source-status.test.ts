import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EpgImportProgress } from '~common/guide-records';
import { EpgProgressService } from './epg-progress.service';
import { EpgSourceStatusComponent } from './epg-source-status.component';
import { standInHost } from '../../../testing/desktop-host';

const imports = signal<EpgImportProgress[]>([]);
/**
 * Only the address named fresh is reported as fresh; every other one comes out as stale.
 */
const checkEpgFreshness = vi.fn(async ([url]: string[]) => ({ freshUrls: url === 'fresh' ? [url] : [] }));

let badge: ComponentFixture<EpgSourceStatusComponent>;
/**
 * Advancing the timers asynchronously, even by 0 ms, also lets the host's promise settle before
 * the page is rendered again. Null means that there is no badge.
 */
const status = async (waitMs = 0): Promise<string | null> => {
  await vi.advanceTimersByTimeAsync(waitMs);
  badge.detectChanges();
  return badge.nativeElement.querySelector('.badge')?.dataset.status ?? null;
};
const show = (url: string): void => {
  badge.componentRef.setInput('url', url);
  badge.detectChanges();
};

beforeEach(() => {
  vi.useFakeTimers();
  imports.set([]);
  checkEpgFreshness.mockClear();
  standInHost({ checkEpgFreshness });
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: EpgProgressService, useValue: { imports } }],
  });
  badge = TestBed.createComponent(EpgSourceStatusComponent);
});
afterEach(() => {
  vi.useRealTimers();
});

it('speaks of the address as it is now, and asks when the typing pauses', async () => {
  show('fresh');
  expect(await status()).toBe('fresh');
  // Each address restarts the delay of 500 ms. After 400 ms the old answer no longer matches and
  // no new one exists; after 100 more the answer for the last address is in.
  for (const url of ['f', 'fr', 'other']) show(url);
  expect(await status(400)).toBeNull();
  expect(await status(100)).toBe('stale');
  expect(checkEpgFreshness.mock.calls.map(([urls]) => urls)).toEqual([['fresh'], ['other']]);
});

it('follows an import, and remembers its success', async () => {
  show('guide');
  expect(await status()).toBe('stale');
  const seen: unknown[] = [];
  for (const state of ['queued', 'loading', 'error', 'complete'] as const) {
    imports.set([{ url: 'guide', status: state }]);
    seen.push(await status());
  }
  // The import has left the list, so the final fresh can only come from what the component
  // remembered.
  imports.set([]);
  expect([...seen, await status()]).toEqual(['queued', 'loading', 'error', 'fresh', 'fresh']);
});
