/*
 * Opens the details of channels with and without a login in their addresses, and counts dialogs
 * and requests for full access. The dialog and the lock are mocks, while the parser and the
 * service under test are real.
 */
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { expect, it, vi } from 'vitest';
import { parseM3u } from '~common/playlists/parse-m3u';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ChannelDetailsService } from './channel-details.service';

it('shows the login of an account only to who may have all of it', async () => {
  const open = vi.fn();
  // Refuses at first; the answer is switched to true further down.
  const requestFullAccess = vi.fn(async () => false);
  TestBed.configureTestingModule({
    providers: [
      { provide: MatDialog, useValue: { open } },
      { provide: ParentalLockService, useValue: { requestFullAccess } },
    ],
  });
  const details = TestBed.inject(ChannelDetailsService);
  // The first channel has no login. The second has one in its stream address, the third only in
  // its archive address, so looking at the stream alone would miss it.
  const [shared, ...withLogin] = parseM3u(`#EXTM3U
#EXTINF:-1,Public
http://tv.example/1.m3u8
#EXTINF:-1,By its address
http://tv.example/ann/secret/1.ts
#EXTINF:-1 catchup="default" catchup-source="http://tv.example/timeshift/ann/secret/60/{utc}/1.ts",By its archive
http://tv.example/2.m3u8`).items;
  await details.open(shared, 'a');
  expect(open).toHaveBeenCalledOnce();
  for (const channel of withLogin) await details.open(channel, 'a');
  // The one dialog is that of the first channel, which needed no request. Each of the other two
  // asked for list 'a' and was refused.
  expect([open.mock.calls.length, requestFullAccess.mock.calls]).toEqual([1, [['a'], ['a']]]);
  requestFullAccess.mockResolvedValue(true);
  await details.open(withLogin[0], 'a');
  expect(open).toHaveBeenCalledTimes(2);
});
