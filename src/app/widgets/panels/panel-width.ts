/*
 * Keeps panel widths as text in local storage, under a panel's own key or one that several share.
 * Reading and saving resolve the key alike and so meet at the same entry. A read also stores the
 * bounded width, which carries it over from an older key.
 */
import { readLocalText, removeLocal, writeLocalText } from '~/core/storage/local-storage';

export interface WidthBounds {
  min: number;
  max: number;
}

/** These panels have one width together. */
const SHARED_KEY = 'sidebar-width';
/** Where they kept a width each before. */
const OLD_KEYS = [
  'downloads-sidebar-width',
  'workspace-sources-panel-width',
  'workspace-context-panel-width',
  'workspace-settings-panel-width',
  'workspace-favorites-panel-width',
  'tivox_video_sidebar_width',
];

/**
 * `min` is applied last and wins if the bounds cross: 250 between 300 and 200 gives 300.
 */
export function clampWidth(width: number, { min, max }: WidthBounds): number {
  return Math.max(min, Math.min(max, width));
}

/** The remembered width in pixels within the bounds, or null. */
export function readPanelWidth(storageKey: string, bounds: WidthBounds): number | null {
  const key = resolveKey(storageKey);
  const oldKey = storageKey.trim();
  const text = readLocalText(key);
  const stored = parseInt(text || readLocalText(oldKey) || '', 10);
  if (Number.isNaN(stored)) return null;

  const width = clampWidth(stored, bounds);
  savePanelWidth(storageKey, width);
  // Only after the width is saved under the new key, and only if the shared entry was empty.
  if (!text && oldKey !== key) removeLocal(oldKey);
  return width;
}

export function savePanelWidth(storageKey: string, width: number): void {
  writeLocalText(resolveKey(storageKey), `${width}`);
}

function resolveKey(storageKey: string): string {
  const key = storageKey.trim();
  return key === '' || OLD_KEYS.includes(key) ? SHARED_KEY : key;
}
