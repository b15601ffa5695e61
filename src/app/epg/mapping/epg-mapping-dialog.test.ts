/*
 * Drives the mapping dialog through `EpgMapping` as a user would, with fake timers, a faked host
 * and a real playlist store. Before each test the dialog opens on a channel that is already
 * linked. The tests type, click and let time pass with `settle`, then compare the notices, the
 * playlist in the store with `stored`, and what `open` resolves to.
 */
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { guideChannelKey } from '~common/epg/guide-channel';
import type { EpgChannelSearchResult } from '~common/guide-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { NoticesService } from '~/core/dialogs/notices.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';
import { standInHost } from '../../../testing/desktop-host';
import { EpgMapping } from './epg-mapping.service';

const SOURCE = 'http://guides.test/uk.xml';
/**
 * Both have the same id, so only the source tells them apart.
 */
const CHANNELS: EpgChannelSearchResult[] = [
  { id: '2', displayName: 'News', source: SOURCE },
  { id: '2', displayName: 'Sports', source: 'http://other.test/2.xml' },
];
const searchEpgChannels = vi.fn(async (_query: string) => CHANNELS);
const show = vi.fn<(text: string) => void>();
/**
 * The record that the faked PlaylistsService changes. While it is null, saving fails.
 */
let stored: PlaylistMeta | null;
let hasChanged: Promise<boolean>;

const dialog = (): HTMLElement => document.querySelector<HTMLElement>('mat-dialog-container')!;
/**
 * The first button that contains the text. Undefined when there is none, whatever the type says.
 */
const button = (text: string): HTMLButtonElement =>
  Array.from(dialog().querySelectorAll('button')).find(({ textContent }) => textContent!.includes(text))!;
/**
 * Lets timers and promises run first and renders afterwards, so that the page shows what they
 * brought.
 */
const settle = async (ms = 0): Promise<void> => {
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
};
/**
 * The tick passes each text on to the search stream. Without it, texts typed in a row would arrive
 * there as the last one only.
 */
const type = (text: string): void => {
  const field = dialog().querySelector('input')!;
  field.value = text;
  field.dispatchEvent(new Event('input'));
  TestBed.tick();
};
/**
 * From the store, not from `stored`: a save has to reach both.
 */
const chosen = (): PlaylistMeta['guideChannels'] =>
  TestBed.inject(Store).selectSignal(selectAllPlaylists)()[0].guideChannels;

beforeEach(async () => {
  vi.useFakeTimers();
  for (const mock of [searchEpgChannels, show]) mock.mockClear();
  // A link of another channel, which has to survive each change.
  const others = { Other: 'kept' };
  const before = { ...others, 'News HD': guideChannelKey(CHANNELS[0]) };
  stored = { _id: 'home', guideChannels: before };
  const transformPlaylistMeta = (_id: string, change: (playlist: PlaylistMeta) => PlaylistMeta) =>
    Promise.resolve(stored && (stored = change(stored)));
  standInHost({ searchEpgChannels });
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      provideTranslateService(),
      { provide: PlaylistsService, useValue: { transformPlaylistMeta } },
      { provide: NoticesService, useValue: { show } },
    ],
  });
  TestBed.inject(Store).dispatch(PlaylistActions.playlistAdded({ playlist: stored }));
  // The blank at the end is deliberate: the link is stored under "News HD" and has to be found all
  // the same.
  const channel = { playlistId: 'home', channel: 'News HD ', channelName: 'News HD' };
  hasChanged = TestBed.inject(EpgMapping).open(channel);
  await settle(10);
});
afterEach(() => vi.useRealTimers());

it('searches once the typing pauses, and links the channel of the guide that was chosen', async () => {
  expect(dialog().textContent).toContain('News (2) · guides.test/uk.xml');
  // Opening the dialog has already searched for the name of the linked channel.
  searchEpgChannels.mockClear();
  // No time passes between the three texts, so only the last is searched.
  for (const text of [' n ', 'ne', 'new']) type(text);
  expect(dialog().textContent).not.toContain('NO_RESULTS');
  await settle(300);
  expect(searchEpgChannels.mock.calls).toEqual([['new']]);

  button('other.test').click();
  await settle();
  const before = stored;
  // Makes the first save fail. The dialog has to stay open with the choice still pressed, so that
  // the second save needs no new one.
  stored = null;
  button('SAVE').click();
  await settle();
  expect(show).toHaveBeenLastCalledWith('EPG_MAPPING_DIALOG.SAVE_FAILED');
  expect(button('other.test').getAttribute('aria-pressed')).toBe('true');

  stored = before;
  button('SAVE').click();
  await settle(1000);
  expect(await hasChanged).toBe(true);
  expect(chosen()).toEqual({ Other: 'kept', 'News HD': guideChannelKey(CHANNELS[1]) });
  expect(stored?.guideChannels).toEqual(chosen());
});

it('goes on after a failed search', async () => {
  // Only the first search fails; the second shows that the stream has survived it.
  searchEpgChannels.mockRejectedValueOnce(new Error('busy'));
  type('news');
  await settle(300);
  expect(dialog().textContent).toContain('EPG_MAPPING_DIALOG.NO_RESULTS');
  type('news u');
  await settle(300);
  expect(button('News')).toBeDefined();
});

it('removes a link, and tells when nothing has changed', async () => {
  button('REMOVE').click();
  // The result arrives only when the dialog has finished closing, which takes time.
  await settle(1000);
  expect([chosen(), await hasChanged]).toEqual([{ Other: 'kept' }, true]);
  const again = TestBed.inject(EpgMapping).open({
    playlistId: 'home',
    channel: 'Other',
    channelName: 'Other',
  });
  await settle(10);
  button('CLOSE').click();
  await settle(1000);
  // Closed without a save, the dialog gives no true, which counts as unchanged.
  expect(await again).toBe(false);
});
