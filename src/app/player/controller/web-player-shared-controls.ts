import { inject, InjectionToken } from '@angular/core';
import { SettingsStore } from '~/core/settings/settings.store';

/** Whether the web engines wear the controls that all players share, or their own. */
export const WEB_PLAYER_SHARED_CONTROLS = new InjectionToken<boolean>('WEB_PLAYER_SHARED_CONTROLS', {
  providedIn: 'root',
  factory: () => true,
});

/** What the user set. To be provided by the view that holds an engine: a change counts for the next one. */
export function webPlayerSharedControlsSetting(): boolean {
  return inject(SettingsStore).webPlayerSharedControls();
}
