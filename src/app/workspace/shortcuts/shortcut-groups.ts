/*
 * Turns the table of shortcuts into what the dialog shows. buildShortcutGroups drops the items
 * that don't work here, sorts the rest into their groups and turns each key specification into a
 * chord: keyNames picks the names for this keyboard, and toShortcutChord gives each name a label
 * and a text to be read aloud. Nothing is kept between calls, so a new language or platform needs
 * a new call.
 */
import type { Translator } from '~/core/locale/translator';
import { SHORTCUT_GROUPS, SHORTCUT_ITEMS, type ShortcutItem, type ShortcutKeySpec } from './shortcut-items';

export interface ShortcutKey {
  id: string;
  /**
   * Shown on the key: a sign such as ← if there is one, otherwise the same text as ariaLabel.
   */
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

const SHORTCUT_KEY_SIGNS: Partial<Record<string, string>> = {
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  ArrowDown: '↓',
  Plus: '+',
  Minus: '−',
};
/** Keys that keyboards of other languages name otherwise, and what the signs are read as. */
const SHORTCUT_KEY_NAMES: Partial<Record<string, string>> = {
  Ctrl: 'WORKSPACE.SHORTCUTS.KEYS.CTRL',
  Enter: 'WORKSPACE.SHORTCUTS.KEYS.ENTER',
  Escape: 'WORKSPACE.SHORTCUTS.KEYS.ESCAPE',
  Space: 'WORKSPACE.SHORTCUTS.KEYS.SPACE',
  ArrowLeft: 'WORKSPACE.SHORTCUTS.KEYS.ARROW_LEFT',
  ArrowRight: 'WORKSPACE.SHORTCUTS.KEYS.ARROW_RIGHT',
  ArrowUp: 'WORKSPACE.SHORTCUTS.KEYS.ARROW_UP',
  ArrowDown: 'WORKSPACE.SHORTCUTS.KEYS.ARROW_DOWN',
  PageUp: 'WORKSPACE.SHORTCUTS.KEYS.PAGE_UP',
  PageDown: 'WORKSPACE.SHORTCUTS.KEYS.PAGE_DOWN',
};
/**
 * Compared with the untranslated names, so the language doesn't matter.
 */
const SHORTCUT_MODIFIER_KEYS = ['Cmd', 'Ctrl', 'Alt', 'Shift'];

/** The shortcuts that work here, as they stand on the keys of this keyboard. */
export function buildShortcutGroups({
  isMac,
  isDesktopShell,
  translate,
}: {
  isMac: boolean;
  isDesktopShell: boolean;
  translate: Translator;
}): ShortcutGroupView[] {
  const offered = SHORTCUT_ITEMS.filter(({ desktopOnly }) => isDesktopShell || !desktopOnly);
  // Groups keep the order of SHORTCUT_GROUPS. filter makes a new array, so sort leaves the shared
  // table as it is. Groups left without items are dropped at the end.
  return SHORTCUT_GROUPS.map((group) => ({
    ...group,
    items: offered
      .filter((item) => item.group === group.id)
      .sort((a, b) => a.order - b.order)
      .map(({ id, labelKey, icon, keys }) => ({
        id,
        labelKey,
        icon,
        chords: keys.map((key) => toShortcutChord(key, isMac, translate)),
      })),
  })).filter(({ items }) => items.length > 0);
}

/**
 * With isMac false, platformChord('Plus') gives the names Ctrl and Plus, the id "Ctrl+Plus", the
 * labels for Ctrl and "+", and an ariaLabel that ends in " + Plus".
 */
function toShortcutChord(keySpec: ShortcutKeySpec, isMac: boolean, translate: Translator): ShortcutChord {
  const names = keyNames(keySpec, isMac);
  const keys = names.map((name) => {
    const nameKey = SHORTCUT_KEY_NAMES[name];
    // Names without an entry, such as K or F11, are read as they are.
    const ariaLabel = nameKey ? translate(nameKey) : name;
    return {
      id: name.toLowerCase().replace(/[^a-z\d]+/g, '-'),
      label: SHORTCUT_KEY_SIGNS[name] ?? ariaLabel,
      ariaLabel,
      isModifier: SHORTCUT_MODIFIER_KEYS.includes(name),
    };
  });
  return { id: names.join('+'), ariaLabel: keys.map(({ ariaLabel }) => ariaLabel).join(' + '), keys };
}

function keyNames(keySpec: ShortcutKeySpec, isMac: boolean): readonly string[] {
  // Strings go first, because the in operator throws on them. An array has no "other", so it falls
  // through to the end.
  if (typeof keySpec === 'string') return [keySpec];
  if ('other' in keySpec) return isMac ? keySpec.mac : keySpec.other;
  return keySpec;
}
