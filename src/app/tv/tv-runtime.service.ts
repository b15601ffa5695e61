import { computed, DOCUMENT, inject, Injectable, InjectionToken, signal } from '@angular/core';
import { RuntimeService } from '~/core/bridge/runtime.service';

export type TvPlatform = 'browser' | 'tizen' | 'webos' | 'android-tv' | 'fire-tv';

/** The text that tells the platform; bind another one to try a TV on a desk. */
export const TV_USER_AGENT = new InjectionToken<string>('TV_USER_AGENT', {
  factory: () => inject(DOCUMENT).defaultView?.navigator.userAgent ?? '',
});

/** Makers name their sets in many ways; the first line that fits wins. */
export function detectTvPlatform(userAgent: string | null | undefined): TvPlatform {
  const text = userAgent ?? '';
  if (/aft[a-z\d]|fire\s*-?\s*tv|amazonwebappplatform/i.test(text)) return 'fire-tv';
  if (/\btizen\b/i.test(text)) return 'tizen';
  if (/web[o0]s/i.test(text)) return 'webos';
  const namesTv = /android\s*tv|(google|smart)\s*-?\s*tv|leanback|bravia|(^|[;(]\s*)tv([;)\s]|$)/i;
  return /\bandroid\b/i.test(text) && namesTv.test(text) ? 'android-tv' : 'browser';
}

/** Whether the program runs on a TV, and on which. The answer stays for as long as the page lives. */
@Injectable({ providedIn: 'root' })
export class TvRuntimeService {
  readonly platform = signal(detectTvPlatform(inject(TV_USER_AGENT))).asReadonly();
  readonly isTvPlatform = computed(() => this.platform() !== 'browser');
  /** Whether the arrow keys move the focus and the back key leads up. */
  readonly tvFocusEnabled = this.isTvPlatform;
}

/** Whether all sources may be removed on this device: only in an ordinary browser. */
export const SETTINGS_PLAYLIST_MANAGEMENT = new InjectionToken<boolean>('SETTINGS_PLAYLIST_MANAGEMENT', {
  factory: () => !inject(TvRuntimeService).isTvPlatform() && !inject(RuntimeService).isDesktopShell,
});
