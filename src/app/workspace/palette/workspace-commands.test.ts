/*
 * Compares the assembled palette as one string of ids, which checks at once what is offered and in
 * which order. Addresses go through the real route parser, while the actions behind the commands
 * are mocks. Further cases cover the parental lock and the commands that pages register.
 */
import type { Router } from '@angular/router';
import { describe, expect, it, vi } from 'vitest';
import { parseWorkspaceRoute } from '~/navigation/workspace-route';
import type { CommandBuilderContext } from './palette-command';
import { assemblePaletteCommands } from './workspace-commands';

const navigate = vi.fn();

/**
 * All abilities are on and the lock is off, so by default only the address decides what is
 * missing. The overrides are spread last and win.
 */
function builderFor(url: string, more: Partial<CommandBuilderContext> = {}): CommandBuilderContext {
  const route = parseWorkspaceRoute(url);
  return {
    route,
    context: route.context,
    section: route.section,
    hasActivePlaylist: true,
    hasSearchablePlaylists: true,
    canRefreshPlaylist: true,
    supportsDownloads: true,
    showDashboard: true,
    parentalLockState: 'off',
    // Gives back the key with its parameters as JSON, which makes it visible in a label whether
    // parameters were passed on.
    translate: (key, params) => key + (params ? JSON.stringify(params) : ''),
    router: { navigate } as unknown as Router,
    search: { openPlaylistSearchFromPalette: vi.fn() },
    header: { refreshCurrentPlaylist: vi.fn(), openPlaylistInfo: vi.fn(), openAccountInfo: vi.fn() },
    parentalLock: { lock: vi.fn(), requestUnlock: vi.fn() },
    openGlobalSearch: vi.fn(),
    ...more,
  };
}

const idsOf = (builder: CommandBuilderContext): string =>
  assemblePaletteCommands(builder, [])
    .map(({ id }) => id)
    .join(' ');

/**
 * In the order of their priorities, from 10 to 70. The lock commands are absent because the state
 * is off.
 */
const GLOBAL =
  'global-search open-global-favorites open-global-recent open-downloads open-settings open-sources open-dashboard';

describe('assemblePaletteCommands', () => {
  // The current section is missing from each source page. The playlists page also lacks
  // playlist-search and account-info, the source without a section has no go-to commands, and the
  // search page leaves out the command that leads to itself.
  it.each([
    [
      '/workspace/xtreams/x/vod/3',
      `go-to-live go-to-series playlist-search refresh-playlist playlist-info account-info ${GLOBAL}`,
    ],
    [
      '/workspace/stalker/s/series',
      `go-to-vod go-to-live go-to-radio playlist-search refresh-playlist playlist-info account-info ${GLOBAL}`,
    ],
    [
      '/workspace/playlists/m/groups',
      `go-to-all go-to-favorites go-to-recent refresh-playlist playlist-info ${GLOBAL}`,
    ],
    ['/workspace/xtreams/x', `playlist-search refresh-playlist playlist-info account-info ${GLOBAL}`],
    ['/workspace/search', GLOBAL.replace('global-search ', '')],
  ])('offers at %s: %s', (url, ids) => {
    expect(idsOf(builderFor(url))).toBe(ids);
  });

  it('offers what the parental lock needs next', () => {
    // No source is open at this address, so the global group comes first. A lock command has
    // priority 5 and stands before global-search with 10, where at(0) finds it.
    const commands = (['off', 'locked', 'unlocked'] as const).map((parentalLockState) =>
      idsOf(builderFor('/workspace/sources', { parentalLockState })).split(' ').at(0),
    );
    expect(commands).toEqual(['global-search', 'parental-unlock', 'parental-lock-now']);
  });

  it('sorts commands of pages in, and asks them at this moment', () => {
    let enabled = false;
    const page = { icon: '', run: vi.fn(), group: 'view' as const };
    // Registered as b before a but expected the other way round, so the order of registration
    // doesn't decide. The priority 0 puts guide first, and no is dropped for not being visible.
    const registered = [
      { ...page, id: 'b', labelKey: 'B', labelParams: () => ({ n: 1 }), enabled: () => enabled },
      { ...page, id: 'a', labelKey: 'A' },
      { ...page, id: 'guide', labelKey: 'Z', priority: 0 },
      { ...page, id: 'no', labelKey: 'No', visible: () => false },
    ];
    const build = () => assemblePaletteCommands(builderFor('/workspace/playlists/m/all'), registered);
    expect(build().slice(0, 4)).toMatchObject([
      { id: 'guide', enabled: true },
      { id: 'a' },
      { id: 'b', label: 'B{"n":1}', enabled: false },
      { id: 'go-to-groups' },
    ]);
    // The function is asked in each build, so the next one gives the new value as a plain boolean.
    enabled = true;
    expect(build()[2].enabled).toBe(true);

    // Index 3 is go-to-groups; its target takes the m from the address.
    build()[3].run({ query: '' });
    expect(navigate).toHaveBeenLastCalledWith(['/workspace', 'playlists', 'm', 'groups']);
  });
});
