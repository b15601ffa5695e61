/*
 * Gathers commands from the sections, the open source, the workspace as a whole and the pages that
 * registered some. All of them are resolved with the translator, then the invisible ones are
 * dropped and the rest is sorted. Texts and visibility are settled at the time of the call, so a
 * change of state shows only after a new call. The run functions act later, through the objects
 * that the builder holds.
 */
import type { WorkspaceCommand } from '~/navigation/view-commands.service';
import type { WorkspaceRoute } from '~/navigation/workspace-route';
import {
  type CommandBuilderContext,
  comparePaletteCommands,
  type PaletteCommand,
  resolveWorkspaceCommand,
} from './palette-command';
import { buildSectionCommands } from './section-commands';

/** Its texts are named after its id. */
type BuiltInCommand = Omit<WorkspaceCommand, 'group' | 'labelKey'>;

/** Commands for the source on screen. */
function buildPlaylistCommands(builder: CommandBuilderContext): WorkspaceCommand[] {
  const { context, header, search } = builder;
  if (!context) return [];
  // Sources of the provider playlists get neither the search nor the account command.
  const isPortal = context.provider !== 'playlists';
  // Commands that don't fit stay in the array with visible set to false; assemblePaletteCommands
  // takes them out.
  const commands: BuiltInCommand[] = [
    {
      id: 'playlist-search',
      icon: 'playlist_play',
      priority: 10,
      visible: isPortal,
      // The text comes from the palette at the moment of running, not from when the command was
      // built.
      run: ({ query }) => search.openPlaylistSearchFromPalette(query),
    },
    {
      id: 'refresh-playlist',
      icon: 'sync',
      priority: 20,
      visible: builder.canRefreshPlaylist,
      run: () => header.refreshCurrentPlaylist(),
    },
    {
      id: 'playlist-info',
      icon: 'info',
      priority: 30,
      visible: builder.hasActivePlaylist,
      run: () => header.openPlaylistInfo(),
    },
    {
      id: 'account-info',
      icon: 'account_circle',
      priority: 40,
      visible: isPortal,
      ...(context.provider === 'stalker' && {
        descriptionKey: 'WORKSPACE.SHELL.COMMANDS.ACCOUNT_INFO_DESCRIPTION_STALKER',
      }),
      run: () => header.openAccountInfo(),
    },
  ];
  // The command is spread last, so its own keys win over those made from the id. That is how
  // account-info of a stalker source gets its special description; for other providers the
  // conditional spread adds nothing and the generated key stays.
  return commands.map((command) => ({ group: 'playlist', ...textKeysOf(command.id), ...command }));
}

/** Commands that are there on every page, except the one that leads to this page. */
function buildGlobalCommands(builder: CommandBuilderContext): WorkspaceCommand[] {
  const { parentalLock, parentalLockState, route, router } = builder;
  // Each use names the kind of page that the command leads to, which hides the command on that
  // page.
  const isElsewhere = (kind: WorkspaceRoute['kind']): boolean => route.kind !== kind;
  // The two lock commands share priority 5 but need different states, so at most one is shown, and
  // neither while the lock is off.
  const commands: BuiltInCommand[] = [
    {
      id: 'parental-lock-now',
      icon: 'lock',
      priority: 5,
      keywords: ['parental', 'pin', 'lock'],
      visible: parentalLockState === 'unlocked',
      run: () => parentalLock.lock(),
    },
    {
      id: 'parental-unlock',
      icon: 'lock_open',
      priority: 5,
      keywords: ['parental', 'pin', 'unlock'],
      visible: parentalLockState === 'locked',
      run: () => void parentalLock.requestUnlock(),
    },
    {
      id: 'global-search',
      icon: 'search',
      priority: 10,
      keywords: ['xtream', 'm3u', 'live'],
      visible: builder.hasSearchablePlaylists && isElsewhere('global-search'),
      // Search takes the palette's text along, unlike the commands below, which only navigate.
      run: ({ query }) => builder.openGlobalSearch(query),
    },
    {
      id: 'open-global-favorites',
      icon: 'star',
      priority: 20,
      visible: isElsewhere('global-favorites'),
      run: () => void router.navigate(['/workspace', 'global-favorites']),
    },
    {
      id: 'open-global-recent',
      icon: 'history',
      priority: 30,
      visible: isElsewhere('global-recent'),
      run: () => void router.navigate(['/workspace', 'global-recent']),
    },
    {
      id: 'open-downloads',
      icon: 'download',
      priority: 40,
      visible: builder.supportsDownloads && isElsewhere('downloads'),
      // Needs both conditions: where downloads aren't supported, the command is missing on every
      // page.
      run: () => void router.navigate(['/workspace', 'downloads']),
    },
    {
      id: 'open-settings',
      icon: 'settings',
      priority: 50,
      visible: isElsewhere('settings'),
      run: () => void router.navigate(['/workspace', 'settings']),
    },
    {
      id: 'open-sources',
      icon: 'library_books',
      priority: 60,
      visible: isElsewhere('sources'),
      run: () => void router.navigate(['/workspace', 'sources']),
    },
    {
      id: 'open-dashboard',
      icon: 'dashboard',
      priority: 70,
      visible: builder.showDashboard && isElsewhere('dashboard'),
      run: () => void router.navigate(['/workspace', 'dashboard']),
    },
  ];
  // As with the playlist commands, anything that a command sets itself goes before the generated
  // keys.
  return commands.map((command) => ({ group: 'global', ...textKeysOf(command.id), ...command }));
}

/** All commands that there are now, in the order of the palette. Single settings come after them. */
export function assemblePaletteCommands(
  builder: CommandBuilderContext,
  registered: readonly WorkspaceCommand[],
): PaletteCommand[] {
  // Resolving has to come before the filter: a registered command may give visible as a function,
  // which would always count as true. The spread also makes a new array, so sorting leaves the
  // caller's list as it was. Where the comparison finds two commands equal, they keep the order in
  // which they are listed here.
  return [
    ...buildSectionCommands(builder),
    ...buildPlaylistCommands(builder),
    ...buildGlobalCommands(builder),
    ...registered,
  ]
    .map((command) => resolveWorkspaceCommand(command, builder.translate))
    .filter(({ visible }) => visible)
    .sort(comparePaletteCommands);
}

function textKeysOf(id: string): Pick<WorkspaceCommand, 'labelKey' | 'descriptionKey'> {
  // For open-global-recent the key ends in OPEN_GLOBAL_RECENT, followed by _LABEL or _DESCRIPTION.
  // A changed id therefore needs new entries in the translations too.
  const key = `WORKSPACE.SHELL.COMMANDS.${id.toUpperCase().replaceAll('-', '_')}`;
  return { labelKey: `${key}_LABEL`, descriptionKey: `${key}_DESCRIPTION` };
}
