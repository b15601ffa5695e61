import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { EpgService } from '~/core/epg/epg.service';
import { changeEpgMapping } from './change-epg-mapping';

const CHANNELS = [
  { id: 'news.uk', displayName: 'News' },
  { id: 'news.de', displayName: 'News' },
];
const searchEpgChannels = vi.fn(async (_query: string) => CHANNELS);
const clearCache = vi.fn();
const show = vi.fn<(text: string) => void>();
let linkedId: string | null;
let isWriteable: boolean;
let hasChanged: Promise<boolean>;

const dialog = (): HTMLElement => document.querySelector<HTMLElement>('mat-dialog-container')!;
const button = (text: string): HTMLButtonElement =>
  Array.from(dialog().querySelectorAll('button')).find(({ textContent }) => textContent!.includes(text))!;
const settle = async (ms = 0): Promise<void> => {
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
};
const type = (text: string): void => {
  const field = dialog().querySelector('input')!;
  field.value = text;
  field.dispatchEvent(new Event('input'));
  TestBed.tick();
};

beforeEach(async () => {
  vi.useFakeTimers();
  for (const mock of [searchEpgChannels, clearCache, show]) mock.mockClear();
  [linkedId, isWriteable] = ['news.uk', true];
  const write = async (id: string | null): Promise<{ success: boolean }> => {
    if (isWriteable) linkedId = id;
    return { success: isWriteable };
  };
  const bridge = {
    getEpgMapping: async () => linkedId && { epgChannelId: linkedId },
    setEpgMapping: (_key: string, id: string) => write(id),
    deleteEpgMapping: () => write(null),
    searchEpgChannels,
  };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: EpgBridgeService, useValue: bridge },
      { provide: EpgService, useValue: { clearCache } },
      { provide: NoticesService, useValue: { show } },
    ],
  });
  const data = { channelKey: 'news', channelName: 'News HD' };
  hasChanged = changeEpgMapping(data, {
    dialog: TestBed.inject(MatDialog),
    bridge: TestBed.inject(EpgBridgeService),
  });
  await settle(10);
});
afterEach(() => vi.useRealTimers());

it('searches once the typing pauses, and links the channel that was chosen', async () => {
  expect(dialog().textContent).toContain('News (news.uk)');
  searchEpgChannels.mockClear();
  for (const text of [' n ', 'ne', 'new']) type(text);
  expect(dialog().textContent).not.toContain('NO_RESULTS');
  await settle(300);
  expect(searchEpgChannels.mock.calls).toEqual([['new']]);

  button('news.de').click();
  await settle();
  isWriteable = false;
  button('SAVE').click();
  await settle();
  expect(show).toHaveBeenLastCalledWith('EPG_MAPPING_DIALOG.SAVE_FAILED');
  expect(button('news.de').getAttribute('aria-pressed')).toBe('true');

  isWriteable = true;
  button('SAVE').click();
  await settle(1000);
  expect([linkedId, clearCache.mock.calls.length, await hasChanged]).toEqual(['news.de', 1, true]);
});

it('goes on after a failed search', async () => {
  searchEpgChannels.mockRejectedValueOnce(new Error('busy'));
  type('news');
  await settle(300);
  expect(dialog().textContent).toContain('EPG_MAPPING_DIALOG.NO_RESULTS');
  type('news u');
  await settle(300);
  expect(button('news.uk')).toBeDefined();
});

it('removes a link, and tells when nothing has changed', async () => {
  button('REMOVE').click();
  await settle(1000);
  expect([linkedId, await hasChanged]).toEqual([null, true]);
});
