import { Component, type Provider, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideStore, Store } from '@ngrx/store';
import { provideTranslateParser, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { TextValues } from '~/core/locale/text-values';
import { PortalStores } from '~/navigation/portal-stores';
import { StartupPreferencesService } from '~/navigation/start-page/startup-preferences.service';
import type { XtreamSection } from '~/playlists/xtream/sections';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { WorkspaceRouteStateService } from '~/workspace/shell/workspace-route-state.service';
import type { XtreamImportPhase } from '~/xtream/import/content-state';
import english from '../../public/assets/i18n/en.json';

@Component({ template: '' })
class Page {}

/**
 * `satisfies` checks each entry against `PlaylistMeta` but keeps the exact keys, so
 * `SOURCES.xtream` stays typed.
 */
export const SOURCES = {
  xtream: { _id: 'x', title: 'Home TV', serverUrl: 'http://tv', username: 'u', password: 'p' },
  stalker: { _id: 's', title: 'Box', portalUrl: 'http://box/c', macAddress: '00:1A:79:00:00:01' },
  m3u: { _id: 'm', title: 'Public', url: 'http://list', count: 1250 },
} satisfies Record<string, PlaylistMeta>;

/**
 * Each call makes new signals and mocks, so values set in one test do not leak into the next. The
 * streams start with different lengths, 3 live, 2 vod and 1 series, which makes a mixed-up count
 * visible.
 */
function xtreamCatalog() {
  return {
    playlistId: signal<string | null>(null),
    recentItems: signal<unknown[]>([]),
    contentLoadStateByType: signal({ live: 'ready', vod: 'ready', series: 'idle' }),
    liveStreams: signal([1, 2, 3]),
    vodStreams: signal([1, 2]),
    serialStreams: signal([1]),
    getSelectedCategory: signal<{ name: string } | null>(null),
    isImporting: signal(false),
    currentImportPhase: signal<XtreamImportPhase | null>(null),
    activeImportContentType: signal<XtreamSection | null>(null),
    activeImportCurrentCount: signal(0),
    activeImportTotalCount: signal(0),
    activeImportSessionId: signal<string | null>(null),
    isCancellingImport: signal(false),
    contentInitBlockReason: signal<string | null>(null),
    setCategorySearchTerm: vi.fn(),
    clearRecentItems: vi.fn(() => Promise.resolve()),
    cancelImport: vi.fn(),
  };
}

function stalkerCatalog() {
  return { getSelectedCategoryName: signal(''), itvFullListActive: signal(false), setSearchPhrase: vi.fn() };
}

/** The services of the frame on a page, with three sources and every page there. */
export async function openFrame(
  url: string,
  options: { isDesktop?: boolean; sources?: PlaylistMeta[]; providers?: Provider[] } = {},
) {
  // The defaults replace only `undefined`: passing `sources: []` gives a frame without playlists.
  const { isDesktop: isDesktopShell = true, sources = Object.values(SOURCES), providers = [] } = options;
  const xtream = xtreamCatalog();
  const stalker = stalkerCatalog();
  const showDashboard = signal(true);
  const preferences = {
    showDashboard,
    // Reads the signal on each call, so after `showDashboard.set(false)` the path changes from
    // `/workspace/dashboard` to `/workspace/sources`.
    getFirstAvailableWorkspacePath: () => (showDashboard() ? '/workspace/dashboard' : '/workspace/sources'),
    persistLastRestorablePath: vi.fn(),
  };
  // This must come before the first `inject`, after which `TestBed` refuses further configuration.
  // The caller's `providers` stand last because the later provider of a token wins, which lets a
  // test replace any of the defaults.
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', component: Page }]),
      provideStore({ playlistState: playlistReducer }),
      provideTranslateService({ lang: 'en', parser: provideTranslateParser(TextValues) }),
      { provide: RuntimeService, useValue: { isDesktopShell } },
      { provide: StartupPreferencesService, useValue: preferences },
      { provide: PortalStores, useValue: { xtream: signal(xtream), stalker: signal(stalker) } },
      WorkspaceRouteStateService,
      providers,
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en', english);
  // Dispatched before the first navigation, so the playlists are already in the store when the
  // address changes.
  TestBed.inject(Store).dispatch(PlaylistActions.loadPlaylistsSuccess({ playlists: sources }));
  const router = TestBed.inject(Router);
  const goTo = async (address: string): Promise<void> => {
    await router.navigateByUrl(address);
    // Flushes pending effects, so callers can assert as soon as the promise resolves.
    TestBed.tick();
  };
  await goTo(url);
  const routeState = TestBed.inject(WorkspaceRouteStateService);
  // The service was created after the tick inside `goTo`, so effects it registers on creation need
  // another one.
  TestBed.tick();
  return { router, goTo, routeState, xtream, stalker, preferences };
}
