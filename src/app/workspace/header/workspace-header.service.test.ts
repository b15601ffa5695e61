/*
 * Tests the header service inside a workspace frame opened at a real address, with the shell
 * actions, the playlist storage and the refresh action replaced by stubs. Most tests open an
 * address, perhaps move on to another, and read the header's signals, which must follow the route.
 * The history tests also follow a clearing through storage, store and address.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngrx/store';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { NoticesService } from '~/core/dialogs/notices.service';
import { WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import { WorkspaceHeaderContextService } from '~/navigation/workspace-header-context.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistRefreshActionService } from '~/playlists/refresh/playlist-refresh-action.service';
import { openFrame, SOURCES } from '../../../testing/workspace-frame';
import { WorkspaceHeaderService } from './workspace-header.service';

/**
 * Shared by all tests of the file, which is why their calls are cleared after each one.
 */
const shellActions = { openAccountInfo: vi.fn(), openStalkerAccountInfo: vi.fn() };
const playlists = { clearPlaylistRecentlyViewed: vi.fn() };

/**
 * The service is not provided in root, so it is listed here; it is returned along with the frame,
 * whose router, stores and goTo the tests use.
 */
async function open(url: string, sources?: PlaylistMeta[]) {
  const frame = await openFrame(url, {
    sources,
    providers: [
      WorkspaceHeaderService,
      { provide: WORKSPACE_SHELL_ACTIONS, useValue: shellActions },
      { provide: PlaylistsService, useValue: playlists },
      { provide: PlaylistRefreshActionService, useValue: { canRefresh: () => false } },
    ],
  });
  return { ...frame, header: TestBed.inject(WorkspaceHeaderService) };
}

afterEach(() => {
  vi.restoreAllMocks();
  vi.clearAllMocks();
  localStorage.clear();
});

// The rows walk down the fallbacks. An empty title gives way to the file name, and a portal
// without a title shows its address. A list without a channel count falls back to the number of
// sources, here 1 and then 2.
it.each<[PlaylistMeta[], string, string]>([
  [[], 'Sources', 'No sources available'],
  [[{ _id: 'x', title: 'A', serverUrl: 'http://tv' }], 'A', 'Xtream Code'],
  [[{ _id: 'x', portalUrl: 'http://box', macAddress: '00' }], 'http://box', 'Stalker Portal'],
  [[{ _id: 'x', title: '', filename: 'list.m3u', count: 1250 }], 'list.m3u', '1,250 channels'],
  [[{ _id: 'x' }], 'Untitled playlist', '1 source available'],
  [[{ _id: 'x' }, { _id: 'y' }], 'Untitled playlist', '2 sources available'],
])('names the active one of %j', async (sources, title, subtitle) => {
  const { header } = await open('/workspace/playlists/x/all', sources);
  expect([header.playlistTitle(), header.playlistSubtitle()]).toEqual([title, subtitle]);
});

it('names the start page, whichever source was used last', async () => {
  const { header, goTo } = await open('/workspace/xtreams/x/vod', [SOURCES.xtream, SOURCES.stalker]);
  await goTo('/workspace/dashboard');
  expect([header.playlistTitle(), header.playlistSubtitle()]).toEqual(['Dashboard', '2 sources available']);
});

describe('the button that clears the history', () => {
  // A function, so that each test gets fresh records and cannot see a history changed by another.
  const stored = (): PlaylistMeta[] => [
    {
      ...SOURCES.m3u,
      recentlyViewed: [{ source: 'm3u', id: '1', url: 'u', title: 'One', viewed_at: '' } as never],
    },
    SOURCES.stalker,
    SOURCES.xtream,
  ];

  it('is there only on a history, and off while that is empty', async () => {
    const { header, goTo, xtream } = await open('/workspace/xtreams/x/vod', stored());
    expect(header.headerBulkAction()).toBeNull();
    await goTo('/workspace/xtreams/x/recent');
    expect(header.headerBulkAction()?.disabled).toBe(true);
    // Only the length matters to the button, so any single item will do.
    xtream.recentItems.set([1]);
    expect(header.headerBulkAction()?.disabled).toBe(false);
    await header.runHeaderBulkAction();
    expect(xtream.clearRecentItems).toHaveBeenCalledWith({ id: 'x' });
  });

  it('clears the list in the storage first, then on the page, which starts anew', async () => {
    const { header, router, routeState } = await open('/workspace/playlists/m/recent?q=a', stored());
    const dispatch = vi.spyOn(TestBed.inject(Store), 'dispatch');
    // The failure below is logged as a warning; this keeps it out of the test output.
    vi.spyOn(console, 'warn').mockReturnValue();
    playlists.clearPlaylistRecentlyViewed.mockRejectedValue(new Error('full'));
    const notify = vi.spyOn(TestBed.inject(NoticesService), 'show');
    await header.runHeaderBulkAction();
    // Storage comes first, so its failure must leave the store untouched, show one notice and keep
    // the button enabled for another try.
    expect(dispatch).not.toHaveBeenCalled();
    expect(notify).toHaveBeenCalledOnce();
    expect(header.headerBulkAction()?.disabled).toBe(false);

    // The same click now succeeds. The spy on dispatch still calls the real one, so the active
    // playlist really loses its history.
    playlists.clearPlaylistRecentlyViewed.mockResolvedValue({ _id: 'm', recentlyViewed: [] });
    await header.runHeaderBulkAction();
    expect(dispatch).toHaveBeenCalledWith(expect.objectContaining({ persist: false }));
    expect(routeState.activePlaylist()?.recentlyViewed).toEqual([]);
    // The navigation is not awaited by the action, so the address is polled. The search q=a has to
    // survive beside the new refresh value.
    await vi.waitFor(() => expect(router.url).toMatch(/recent\?q=a&refresh=\d+$/));
  });
});

it('shows or hides the channels of live pages only', async () => {
  const { header, goTo } = await open('/workspace/xtreams/x/live');
  expect(header.headerSidebarToggle()).toMatchObject({ expanded: true, ariaLabel: 'Hide channels list' });
  header.toggleLiveSidebar();
  expect(header.headerSidebarToggle()).toMatchObject({ expanded: false, ariaLabel: 'Show channels list' });
  await goTo('/workspace/xtreams/x/vod');
  expect(header.headerSidebarToggle()).toBeNull();
});

it('shows the button of a page only for M3U lists', async () => {
  const { header, goTo } = await open('/workspace/xtreams/x/live');
  const action = { id: 'guide', icon: 'list', tooltipKey: 'a', ariaLabelKey: 'b', run: () => undefined };
  // The action stays set throughout; only the provider in the route decides whether the header
  // shows it.
  TestBed.inject(WorkspaceHeaderContextService).setAction(action);
  expect(header.headerShortcut()).toBeNull();
  await goTo('/workspace/playlists/m/all');
  expect(header.headerShortcut()).toBe(action);
});

it('opens account details, with the size of what is there of the open source', async () => {
  const { header } = await open('/workspace/xtreams/x/live');
  header.openAccountInfo();
  header.openAccountInfoFor({ ...SOURCES.xtream, _id: 'other' });
  header.openAccountInfoFor(SOURCES.stalker);
  header.openAccountInfoFor(SOURCES.m3u);
  // Two Xtream calls are expected in order: the active source, then another one. The M3U list in
  // between opens no dialog of either kind.
  const [[active], [other]] = shellActions.openAccountInfo.mock.calls;
  expect(active).toEqual({
    playlist: expect.objectContaining({ _id: 'x' }),
    liveStreamsCount: 3,
    vodStreamsCount: 2,
  });
  // No counts here, because the loaded catalogue belongs to source x and not to this one.
  expect(other).toEqual({ playlist: expect.objectContaining({ _id: 'other', title: 'Home TV' }) });
  expect(shellActions.openStalkerAccountInfo.mock.calls).toEqual([[{ playlist: SOURCES.stalker }]]);
});
