/*
 * Checks which sources can be refreshed on the web and on the desktop, and that refreshes run one
 * at a time without duplicates. The service gets mocks for both ways out: sendIpcEvent takes the
 * requests on the web, refresh those on the desktop. The runtime flags sit in one plain object
 * that the cases change in place.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { DataService } from '~/core/data/data.service';
import { PlaylistRequests } from '../requests/playlist-requests';
import { PlaylistBusyService } from './playlist-busy.service';
import { PlaylistRefreshActionService } from './playlist-refresh-action.service';

const list: PlaylistMeta = { _id: 'a', title: 'TV', url: 'http://tv.example.org/list.m3u', count: 7 };

const runtime = { isDesktopShell: false, supportsXtreamSqliteDataSource: false };
const refresh = vi.fn();
const sendIpcEvent = vi.fn();
let service: PlaylistRefreshActionService;
beforeEach(() => {
  vi.resetAllMocks();
  // Resetting the mocks does not touch this object, so the flags of the case before are put back
  // here.
  Object.assign(runtime, { isDesktopShell: false, supportsXtreamSqliteDataSource: false });
  TestBed.configureTestingModule({
    providers: [
      { provide: RuntimeService, useValue: runtime },
      { provide: DataService, useValue: { sendIpcEvent } },
      { provide: PlaylistRequests, useValue: { refresh } },
    ],
  });
  service = TestBed.inject(PlaylistRefreshActionService);
});

it.each<[Partial<PlaylistMeta>, boolean, boolean]>([
  [{ url: list.url }, true, true],
  [{ filePath: '/tv.m3u' }, false, true],
  [{ serverUrl: 'http://tv.example.org' }, false, true],
  [{ portalUrl: 'http://tv.example.org/c/', macAddress: '00:1A:79:00:00:00' }, false, false],
  [{}, false, false],
])('%j can be refreshed on the web: %s, on the desktop: %s', (fields, web, desktop) => {
  expect(service.canRefresh({ _id: 'a', ...fields })).toBe(web);
  // The flags change under a service that exists already, so its answer has to follow their
  // present values.
  Object.assign(runtime, { isDesktopShell: true, supportsXtreamSqliteDataSource: true });
  expect(service.canRefresh({ _id: 'a', ...fields })).toBe(desktop);
});

it('refreshes one list after the other, and none that is waiting or being worked on', async () => {
  let end: () => void = () => undefined;
  // Keeps the first request open until end is called, which holds up the queue. Later requests are
  // not held.
  sendIpcEvent.mockReturnValueOnce(new Promise<void>((resolve) => (end = resolve)));
  const asked = (): string[] => sendIpcEvent.mock.calls.map(([, { id }]) => id);
  const first = service.refresh(list);
  const second = service.refresh({ ...list, _id: 'b' });
  // With b waiting already, this call must return at once. If it waited for its turn, the test
  // would hang here, as end is called further down.
  await service.refresh({ ...list, _id: 'b' });
  expect(asked()).toEqual(['a']);
  end();
  await Promise.all([first, second]);
  expect(asked()).toEqual(['a', 'b']);

  // A mark set from outside the service blocks b as well, so no third request is sent.
  const release = TestBed.inject(PlaylistBusyService).mark(['b']);
  await service.refresh({ ...list, _id: 'b' });
  release();
  expect(asked()).toEqual(['a', 'b']);

  runtime.isDesktopShell = true;
  // The earlier refresh of this list is over, so it is accepted again.
  await service.refresh(list);
  expect(refresh).toHaveBeenCalledExactlyOnceWith(list);
});
