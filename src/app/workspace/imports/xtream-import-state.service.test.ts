import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import {
  PlaylistRefreshActionService,
  type XtreamRefreshPreparation,
} from '~/playlists/refresh/playlist-refresh-action.service';
import { openFrame } from '../../../testing/workspace-frame';
import { XtreamImportStateService } from './xtream-import-state.service';

async function open(url: string, isDesktop = true) {
  const refreshPreparation = signal<XtreamRefreshPreparation | undefined>(undefined);
  const frame = await openFrame(url, {
    isDesktop,
    providers: [
      XtreamImportStateService,
      { provide: PlaylistRefreshActionService, useValue: { refreshPreparation } },
    ],
  });
  return { ...frame, refreshPreparation, imports: TestBed.inject(XtreamImportStateService) };
}

const preparationOf = (playlistId: string): XtreamRefreshPreparation => ({
  playlistId,
  operationId: '1',
  phase: 'collecting-user-data',
});

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

it('covers the pages that wait for the catalogue', async () => {
  const { imports, xtream, refreshPreparation, goTo } = await open('/workspace/xtreams/x/live');
  const shownOn = async (...paths: string[]): Promise<string[]> => {
    const shown = [];
    for (const path of paths) {
      await goTo(`/workspace/${path}`);
      if (imports.showXtreamImportOverlay()) shown.push(path);
    }
    return shown;
  };
  const pages = ['xtreams/x/live', 'xtreams/x/favorites', 'xtreams/y/vod', 'stalker/s/vod', 'dashboard'];
  expect(await shownOn(...pages)).toEqual([]);
  refreshPreparation.set(preparationOf('x'));
  expect(await shownOn(...pages)).toEqual(['xtreams/x/live', 'dashboard']);
  expect([imports.isSourceBusy('x'), imports.isSourceBusy('y')]).toEqual([true, false]);

  refreshPreparation.set(undefined);
  xtream.activeImportSessionId.set('1');
  expect(await shownOn('xtreams/x/search', 'xtreams/x/recent', 'dashboard')).toEqual(['xtreams/x/search']);
  xtream.contentInitBlockReason.set('cancelled');
  expect(await shownOn('xtreams/x/search')).toEqual([]);
});

it('tells what is done, where and how far', async () => {
  const { imports, xtream, refreshPreparation } = await open('/workspace/xtreams/x/vod');
  const texts = (): string[] => [
    imports.xtreamImportTitleLabel(),
    imports.xtreamImportSourceLabel(),
    imports.xtreamImportPhaseLabel(),
    imports.xtreamImportProgressLabel(),
  ];
  expect(texts()).toEqual(['Syncing playlist', '', '', '']);
  xtream.currentImportPhase.set('loading-movies');
  xtream.activeImportContentType.set('vod');
  expect(texts()).toEqual(['Syncing playlist', 'Remote source', 'Fetching playlist data from source...', '']);
  xtream.currentImportPhase.set('saving-content');
  xtream.activeImportCurrentCount.set(1500);
  xtream.activeImportTotalCount.set(20_000);
  expect(texts().slice(1)).toEqual([
    'Local library',
    'Saving playlist data locally...',
    'Movies imported: 1,500 / 20,000',
  ]);
  refreshPreparation.set({ ...preparationOf('x'), phase: 'deleting-content', current: 1, total: 2 });
  expect(texts()).toEqual([
    'Refreshing playlist',
    'Local library',
    'Removing cached streams...',
    'Local records processed: 1 / 2',
  ]);
});

it.each([
  [true, true],
  [false, false],
])('can be stopped on the desktop only (%s)', async (isDesktop, canCancel) => {
  const { imports, xtream } = await open('/workspace/xtreams/x/vod', isDesktop);
  expect(imports.canCancelXtreamImport()).toBe(false);
  xtream.activeImportSessionId.set('1');
  expect(imports.canCancelXtreamImport()).toBe(canCancel);
  xtream.isCancellingImport.set(true);
  expect(imports.canCancelXtreamImport()).toBe(false);
});
