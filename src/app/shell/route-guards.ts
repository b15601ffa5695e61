/*
 * Decides where a navigation ends before a page is shown. A guard answers true or a parsed
 * address, which the router follows instead. inject() works only until the first await, so
 * services are fetched before it.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, type RedirectFunction, type ResolveFn, Router } from '@angular/router';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { StartupPreferencesService } from '~/navigation/start-page/startup-preferences.service';

/** Pages of the workspace read settings and locks at once, so they wait for both here. Neither fails. */
export const settingsReadyResolver: ResolveFn<void> = async () => {
  // Both inject() calls run before the waiting starts, and both loads run at the same time.
  await Promise.all([inject(SettingsStore).loadSettings(), inject(ParentalLockService).initialize()]);
};

export const redirectToInitialWorkspacePath: RedirectFunction = () =>
  inject(StartupPreferencesService).resolveInitialWorkspacePath();

/**
 * '/workspace/dashboard' as the answer lets the visit pass; redirecting to that same address would
 * ask this guard again without end.
 */
export const dashboardEnabledGuard: CanActivateFn = async () => {
  const router = inject(Router);
  const path = await inject(StartupPreferencesService).resolveDashboardPath();
  return path === '/workspace/dashboard' || router.parseUrl(path);
};

export const desktopOnlyGuard: CanActivateFn = () =>
  inject(RuntimeService).isDesktopShell || inject(Router).parseUrl('/workspace/sources');

/**
 * The downloads page has desktopOnlyGuard, so without a desktop shell the visit goes on to
 * '/workspace/sources'.
 */
export const recordingsSupportedGuard: CanActivateFn = () =>
  inject(RuntimeService).supportsRecordings || inject(Router).parseUrl('/workspace/downloads');
