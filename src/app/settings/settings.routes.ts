import type { CanDeactivateFn, Routes } from '@angular/router';
import { SettingsPageComponent } from './settings-page.component';

const SETTINGS_ADDRESS = /^\/workspace\/settings(\/[^?#]*)?([?#]|$)/;

function isSettingsUrl(url: string): boolean {
  return SETTINGS_ADDRESS.test(url);
}

/** Changes stay in the form from section to section; only leaving the settings asks about them. */
const settingsLeaveGuard: CanDeactivateFn<SettingsPageComponent> = (page, _route, _state, next) =>
  isSettingsUrl(next.url) || page.confirmLeaveWithUnsavedChanges();

export const SETTINGS_ROUTES: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'general' },
  { path: ':section', component: SettingsPageComponent, canDeactivate: [settingsLeaveGuard] },
];
