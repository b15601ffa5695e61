/*
 * Reads and writes the guide's choices as short texts in local storage, one key for each. Readers
 * accept any text and fall back to a valid value, so callers need no checks of their own.
 */
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import { clampGuideZoom, type GuideDensity } from './grid/guide-day-axis';

const DENSITY = 'epg-guide:density';
const ZOOM = 'epg-guide:zoom';
const ONLY_WITH_EPG = 'epg-guide:only-with-epg';
const DOCK_COLLAPSED = 'epg-guide:dock-collapsed';

export interface GuidePreferences {
  density: GuideDensity;
  /** Pixels per hour. */
  zoom: number;
  onlyWithEpg: boolean;
}

export function readGuidePreferences(): GuidePreferences {
  // A missing or empty zoom is turned into NaN, for which the clamp gives the default of 240.
  // Number('') alone would be 0 and come out as the minimum of 120.
  return {
    density: readLocalText(DENSITY) === 'compact' ? 'compact' : 'comfortable',
    zoom: clampGuideZoom(Number(readLocalText(ZOOM) || NaN)),
    onlyWithEpg: readLocalText(ONLY_WITH_EPG) === '1',
  };
}

export function writeGuidePreferences({ density, zoom, onlyWithEpg }: GuidePreferences): void {
  writeLocalText(DENSITY, density);
  // Clamped here as well, so 9999 is stored as 480.
  writeLocalText(ZOOM, String(clampGuideZoom(zoom)));
  writeLocalText(ONLY_WITH_EPG, onlyWithEpg ? '1' : '0');
}

/** Whether the player beside the guide is folded away. */
export function readGuideDockCollapsed(): boolean {
  return readLocalText(DOCK_COLLAPSED) === '1';
}

export function writeGuideDockCollapsed(isCollapsed: boolean): void {
  writeLocalText(DOCK_COLLAPSED, isCollapsed ? '1' : '0');
}
