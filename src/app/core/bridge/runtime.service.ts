import { Injectable } from '@angular/core';
import { desktopBridge } from './bridge-access';

/** Tells what this build can do. The browser version has no host behind it, which offers all the rest. */
@Injectable({ providedIn: 'root' })
export class RuntimeService {
  readonly isDesktopShell = desktopBridge() !== undefined;
  readonly isMacOS = desktopBridge()?.platform === 'darwin';
  readonly usesCustomWindowControls = !this.isMacOS && desktopBridge()?.getWindowState !== undefined;
  /** Whether the program can replace itself by a newer version. */
  readonly supportsSelfUpdate = desktopBridge()?.installAppUpdate !== undefined;

  readonly supportsEpg = this.isDesktopShell;
  readonly supportsDownloads = this.isDesktopShell;
  readonly supportsRecordings = this.isDesktopShell;
  readonly supportsManagedExternalPlayers = this.isDesktopShell;
  readonly supportsStartupWindowMode = this.isDesktopShell;
  readonly supportsPortalConnectivityGuard = this.isDesktopShell;
  readonly supportsSourceHealth = this.isDesktopShell;
  readonly supportsAppStateStorage = this.isDesktopShell;
  readonly supportsPortalActivityStorage = this.isDesktopShell;
  readonly supportsXtreamSqliteDataSource = this.isDesktopShell;
}
