import { SHORTCUT_GROUPS, SHORTCUT_ITEMS, type ShortcutItem, type ShortcutKeySpec } from './shortcut-items';

export interface ShortcutKey {
  id: string;
  label: string;
  ariaLabel: string;
  isModifier: boolean;
}

/** Keys that are pressed together. */
export interface ShortcutChord {
  id: string;
  ariaLabel: string;
  keys: ShortcutKey[];
}

export interface ShortcutGroupView {
  id: string;
  labelKey: string;
  icon: string;
  items: (Pick<ShortcutItem, 'id' | 'labelKey' | 'icon'> & { chords: ShortcutChord[] })[];
}

const SHORTCUT_KEY_LABELS: Partial<Record<string, string>> = {
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  ArrowDown: '↓',
  Escape: 'Esc',
  Plus: '+',
  Minus: '−',
};
const SHORTCUT_KEY_ARIA_NAMES: Partial<Record<string, string>> = {
  Cmd: 'Command',
  Ctrl: 'Control',
  ArrowLeft: 'Left arrow',
  ArrowRight: 'Right arrow',
  ArrowUp: 'Up arrow',
  ArrowDown: 'Down arrow',
};
const SHORTCUT_MODIFIER_KEYS = ['Cmd', 'Ctrl', 'Alt', 'Shift'];

/** The shortcuts that work here, as they stand on the keys of this keyboard. */
export function buildShortcutGroups({
  isMac,
  isDesktopShell,
}: {
  isMac: boolean;
  isDesktopShell: boolean;
}): ShortcutGroupView[] {
  const offered = SHORTCUT_ITEMS.filter(({ desktopOnly }) => isDesktopShell || !desktopOnly);
  return SHORTCUT_GROUPS.map((group) => ({
    ...group,
    items: offered
      .filter((item) => item.group === group.id)
      .sort((a, b) => a.order - b.order)
      .map(({ id, labelKey, icon, keys }) => ({
        id,
        labelKey,
        icon,
        chords: keys.map((key) => toShortcutChord(key, isMac)),
      })),
  })).filter(({ items }) => items.length > 0);
}

export function toShortcutChord(keySpec: ShortcutKeySpec, isMac: boolean): ShortcutChord {
  const names = keyNames(keySpec, isMac);
  const keys = names.map((name) => ({
    id: name.toLowerCase().replace(/[^a-z\d]+/g, '-'),
    label: SHORTCUT_KEY_LABELS[name] ?? name,
    ariaLabel: SHORTCUT_KEY_ARIA_NAMES[name] ?? name,
    isModifier: SHORTCUT_MODIFIER_KEYS.includes(name),
  }));
  return { id: names.join('+'), ariaLabel: keys.map(({ ariaLabel }) => ariaLabel).join(' + '), keys };
}

function keyNames(keySpec: ShortcutKeySpec, isMac: boolean): readonly string[] {
  if (typeof keySpec === 'string') return [keySpec];
  if ('other' in keySpec) return isMac ? keySpec.mac : keySpec.other;
  return keySpec;
}
