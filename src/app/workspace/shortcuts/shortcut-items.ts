/**
 * Holds the table of shortcuts that the help dialog lists, as plain data without any key handling.
 * Each entry is made by item(), which derives the translation key from the id, and platformChord()
 * supplies the pair of key lists for Command and Control keyboards. buildShortcutGroups reads both
 * tables, filters by desktopOnly and sorts by order. A change here alters the list but not what a
 * key does, so the table and the handlers have to be changed together.
 */
export type ShortcutGroupId = 'global' | 'navigation' | 'playback' | 'dialogs';

/** Keys pressed together: one, or a list for each kind of keyboard. */
export type ShortcutKeySpec =
  string | readonly string[] | { mac: readonly string[]; other: readonly string[] };

export interface ShortcutItem {
  /**
   * Unique in the table, and the source of the usual labelKey.
   */
  id: string;
  group: ShortcutGroupId;
  labelKey: string;
  icon: string;
  /** Each of these does the same. */
  keys: readonly ShortcutKeySpec[];
  /** The lowest comes first in its group. */
  order: number;
  /**
   * Left out means that the shortcut is listed in a browser as well.
   */
  desktopOnly?: boolean;
}

/**
 * The groups are shown in this order. An item whose group is missing here would not be listed at
 * all.
 */
export const SHORTCUT_GROUPS: readonly { id: ShortcutGroupId; labelKey: string; icon: string }[] = [
  { id: 'global', labelKey: 'WORKSPACE.SHORTCUTS.GROUPS.GLOBAL', icon: 'keyboard' },
  { id: 'navigation', labelKey: 'WORKSPACE.SHORTCUTS.GROUPS.NAVIGATION', icon: 'explore' },
  { id: 'playback', labelKey: 'WORKSPACE.SHORTCUTS.GROUPS.PLAYBACK', icon: 'play_circle' },
  { id: 'dialogs', labelKey: 'WORKSPACE.SHORTCUTS.GROUPS.DIALOGS', icon: 'web_asset' },
];

/**
 * Must stand above the table, which uses it while the module loads. The functions item and
 * platformChord may stand below, as function declarations are hoisted.
 */
const DESKTOP_ONLY = { desktopOnly: true };

/** Every shortcut of the program. The keys themselves are handled where they act. */
export const SHORTCUT_ITEMS: readonly ShortcutItem[] = [
  item('global', 'open-keyboard-shortcuts', 'help_outline', ['?'], 0),
  item('global', 'open-command-palette', 'terminal', [platformChord('K')], 10),
  item('global', 'open-global-search', 'search', [platformChord('F')], 20, DESKTOP_ONLY),
  item('global', 'open-recently-viewed', 'history', [platformChord('R')], 30, DESKTOP_ONLY),
  item('global', 'submit-shell-search', 'keyboard_return', ['Enter'], 40),
  item('global', 'toggle-window-fullscreen', 'fullscreen', ['F11'], 50, DESKTOP_ONLY),
  item('global', 'zoom-in-out', 'zoom_in', [platformChord('Plus'), platformChord('Minus')], 60, DESKTOP_ONLY),
  item('global', 'reset-zoom', 'youtube_searched_for', [platformChord('0')], 70, DESKTOP_ONLY),
  item('navigation', 'toggle-sidebar', 'view_sidebar', [platformChord('B')], 10),
  item('navigation', 'm3u-channel-number', 'dialpad', ['0-9'], 20),
  item('navigation', 'previous-channel', 'keyboard_arrow_up', ['PageUp'], 30, {
    labelKey: 'PHONE_REMOTE.PREVIOUS_CHANNEL',
  }),
  item('navigation', 'next-channel', 'keyboard_arrow_down', ['PageDown'], 40, {
    labelKey: 'PHONE_REMOTE.NEXT_CHANNEL',
  }),
  item('navigation', 'open-guide', 'grid_view', ['G'], 50, {
    ...DESKTOP_ONLY,
    labelKey: 'EPG.TIMELINE.OPEN_GUIDE',
  }),
  item('playback', 'play-pause', 'play_arrow', ['Space', 'K'], 10),
  item('playback', 'toggle-fullscreen', 'fullscreen', ['F'], 20),
  item('playback', 'fullscreen-list', 'list', ['C'], 25, { labelKey: 'SETTINGS.FULLSCREEN_CHANNEL_PANEL' }),
  item('playback', 'seek', 'swap_horiz', ['ArrowLeft', 'ArrowRight'], 30),
  item('playback', 'adjust-volume', 'volume_up', ['ArrowUp', 'ArrowDown'], 40),
  item('playback', 'mute-audio', 'volume_off', ['M'], 50),
  item('playback', 'close-player-popovers', 'close', ['Escape'], 60, DESKTOP_ONLY),
  item('dialogs', 'command-palette-navigation', 'unfold_more', ['ArrowUp', 'ArrowDown'], 10),
  item('dialogs', 'command-palette-run', 'subdirectory_arrow_right', ['Enter'], 20),
  item(
    'dialogs',
    'move-favorite',
    'swap_vert',
    [
      ['Alt', 'ArrowUp'],
      ['Alt', 'ArrowDown'],
    ],
    25,
  ),
  item('dialogs', 'close-dialogs', 'close', ['Escape'], 30),
  item('dialogs', 'downloads-open-item', 'download', ['Enter', 'Space'], 40, DESKTOP_ONLY),
];

/** The key with Command, or with Control where there is no such key. */
function platformChord(key: string): ShortcutKeySpec {
  // Both lists are kept, and keyNames chooses when the list is built. K becomes Cmd and K, or Ctrl
  // and K.
  return { mac: ['Cmd', key], other: ['Ctrl', key] };
}

/**
 * The nesting of keys matters: ['Space', 'K'] is two shortcuts of one key each, while an inner
 * ['Alt', 'ArrowUp'] is one shortcut of two keys. The orders mostly go up in tens, so that an
 * entry such as 25 fits between 20 and 30 without renumbering.
 */
function item(
  group: ShortcutGroupId,
  id: string,
  icon: string,
  keys: readonly ShortcutKeySpec[],
  order: number,
  more: Partial<Pick<ShortcutItem, 'desktopOnly' | 'labelKey'>> = {},
): ShortcutItem {
  // Renaming an id therefore needs a new translation: zoom-in-out becomes
  // WORKSPACE.SHORTCUTS.ITEMS.ZOOM_IN_OUT.
  const labelKey = `WORKSPACE.SHORTCUTS.ITEMS.${id.toUpperCase().replaceAll('-', '_')}`;
  // more is spread last, so a labelKey in it replaces the derived one, as for previous-channel,
  // which borrows a text from elsewhere.
  return { id, group, labelKey, icon, keys, order, ...more };
}
