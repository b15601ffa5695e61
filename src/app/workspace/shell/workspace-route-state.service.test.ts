/*
 * Checks what the route state service derives from an address: the links of the rail, the context
 * panel and the source they belong to. Each test opens a frame at one address, and some move on
 * with `goTo` and read the same signals again, since part of the state depends on the page visited
 * before.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { openFrame, SOURCES } from '../../../testing/workspace-frame';

// Stored values would otherwise carry over into the next test.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

/**
 * Joins the tooltips in their order, so the expectations check the order of the links as well as
 * their presence.
 */
const namesOf = (links: { tooltip: string }[]): string => links.map(({ tooltip }) => tooltip).join(', ');

describe('the links of the rail', () => {
  it.each([
    ['xtreams/x/vod/12', 'Movies, Live TV, Series', 'Recently added, Advanced search'],
    ['stalker/s/itv', 'Movies, Live TV, Radio, Series', 'Advanced search'],
    ['playlists/m/all', 'Live TV, Groups', ''],
  ])('lead to the sections of the source at %s', async (path, primary, secondary) => {
    const { routeState } = await openFrame(`/workspace/${path}`);
    expect(namesOf(routeState.primaryContextLinks())).toBe(primary);
    expect(namesOf(routeState.secondaryContextLinks())).toBe(secondary);
    const [provider, id] = path.split('/');
    // The first three segments name the source; for `xtreams/x/vod/12` that is `/workspace`,
    // `xtreams`, `x`. The section follows them.
    expect(routeState.primaryContextLinks()[0].path.slice(0, 3)).toEqual(['/workspace', provider, id]);
    expect(routeState.railProviderClass()).toContain(`--${provider}`);
  });

  it('stay those of the last source on pages that belong to none', async () => {
    const { routeState, goTo } = await openFrame('/workspace/dashboard');
    // No source has been opened yet, so there is none to fall back on.
    expect(routeState.railContext()).toBeNull();
    await goTo('/workspace/xtreams/x/live');
    await goTo('/workspace/dashboard');
    expect(routeState.railContext()).toEqual({ provider: 'xtreams', playlistId: 'x' });
    // The dashboard offers the source because it is an Xtream one; on the sources page below the
    // rail keeps it, but the dashboard context is null.
    expect(routeState.dashboardXtreamContext()).toEqual(routeState.railContext());
    await goTo('/workspace/sources');
    expect(routeState.railContext()?.playlistId).toBe('x');
    expect(routeState.dashboardXtreamContext()).toBeNull();
    await goTo('/workspace/browse');
    expect(routeState.railContext()?.playlistId).toBe('x');
  });

  it('follow the version, the dashboard setting and the language', async () => {
    // Without the desktop shell the link to the global search is missing from the list.
    const { routeState, preferences } = await openFrame('/workspace/sources', { isDesktop: false });
    expect(namesOf(routeState.workspaceLinks())).toBe(
      'Dashboard, Sources, All channels, Global favorites, Recently viewed',
    );
    preferences.showDashboard.set(false);
    expect(namesOf(routeState.workspaceLinks())).toBe(
      'Sources, All channels, Global favorites, Recently viewed',
    );
    // With the dashboard switched off, the brand leads to the first page that remains.
    expect(routeState.brandLink()).toBe('/workspace/sources');
    const translations = TestBed.inject(TranslateService);
    // Overrides a single key for "de". The links are computed through the translator, so they must
    // change with the language and without a navigation.
    translations.setTranslation('de', { WORKSPACE: { SHELL: { RAIL_SOURCES: 'Quellen' } } });
    translations.use('de');
    // Sources come first here because the dashboard link was switched off above.
    expect(routeState.workspaceLinks()[0].tooltip).toBe('Quellen');
  });
});

it.each([
  ['sources', 'sources', true, 'Filters'],
  ['settings/general', 'settings', true, 'Settings sections'],
  ['stalker/s/radio', 'category', true, 'Categories'],
  ['xtreams/x/downloads', 'collection', true, 'Filters'],
  ['xtreams/x/downloads/1', 'none', false, 'Categories'],
  ['playlists/m/all', 'none', false, 'Categories'],
])('shows the panel for %s', async (path, panel, hasContent, name) => {
  const { routeState } = await openFrame(`/workspace/${path}`);
  expect(routeState.contextPanel()).toBe(panel);
  expect(routeState.hasContextPanelContent()).toBe(hasContent);
  // The label has a default: even where the panel is "none", it reads "Categories".
  expect(routeState.translateText(routeState.contextDrawerLabelKeys().tooltip)).toBe(name);
});

it('keeps the source while the search text is written into its address', async () => {
  const { routeState, goTo } = await openFrame('/workspace/xtreams/x/vod');
  const context = routeState.currentContext();
  await goTo('/workspace/xtreams/x/vod?q=a');
  // `toBe` asks for the same object, not an equal one. Otherwise whatever depends on the context
  // would run again with every written query.
  expect(routeState.currentContext()).toBe(context);
});

it('has no filters without a source', async () => {
  const { routeState } = await openFrame('/workspace/sources', { sources: [] });
  // The panel is still shown, but empty: these are two separate answers.
  expect([routeState.showContextPanel(), routeState.hasContextPanelContent()]).toEqual([true, false]);
});

it('notes each page for the next start', async () => {
  const { goTo, preferences } = await openFrame('/workspace/sources', { sources: [SOURCES.m3u] });
  await goTo('/workspace/playlists/m/all?q=a');
  // The stored path includes the query, so a restart can lead back to the same search.
  expect(preferences.persistLastRestorablePath).toHaveBeenLastCalledWith('/workspace/playlists/m/all?q=a');
});
