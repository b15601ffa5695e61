import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { openFrame } from '../../../testing/workspace-frame';
import { XtreamImportStateService } from './xtream-import-state.service';

async function open(url: string, isDesktop = true) {
  const frame = await openFrame(url, { isDesktop, providers: [XtreamImportStateService] });
  return { ...frame, imports: TestBed.inject(XtreamImportStateService) };
}

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

it('covers the pages that wait for the catalogue', async () => {
  const { imports, xtream, goTo } = await open('/workspace/xtreams/x/live');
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
  xtream.activeImportSessionId.set('1');
  expect(await shownOn('xtreams/x/search', 'xtreams/x/recent', 'dashboard')).toEqual(['xtreams/x/search']);
  xtream.contentInitBlockReason.set('cancelled');
  expect(await shownOn('xtreams/x/search')).toEqual([]);
});

it('tells what is done, where and how far', async () => {
  const { imports, xtream } = await open('/workspace/xtreams/x/vod');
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
