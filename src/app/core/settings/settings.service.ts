import { HttpClient } from '@angular/common/http';
import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { EMPTY, map, type Observable, tap } from 'rxjs';
import type { Theme } from '~common/settings/app-settings';
import { createLogger } from '~/core/logging/logger';
import { writeLocalText } from '~/core/storage/local-storage';
import { isOlderVersion, newestStableRelease, RELEASE_LISTS } from './release-channels';

/** Read by `first-paint.js`. */
const THEME_KEY = 'tivox:theme';

@Injectable({ providedIn: 'root' })
export class SettingsService {
  private readonly http = inject(HttpClient);
  private readonly document = inject(DOCUMENT);
  private readonly logger = createLogger('SettingsService');
  private stopFollowingSystem?: () => void;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stopFollowingSystem?.());
  }

  /** Shows a theme, also at the next start before the settings are read. */
  changeTheme(theme: Theme): void {
    writeLocalText(THEME_KEY, theme);
    this.showTheme(theme);
  }

  showTheme(theme: Theme): void {
    this.stopFollowingSystem?.();
    this.stopFollowingSystem = undefined;
    if (theme === 'SYSTEM_THEME') this.followSystem();
    else this.showDark(theme === 'DARK_THEME');
  }

  /** The name of the newest stable release. Ends without one while no releases are published. */
  getAppVersion(): Observable<string> {
    const { json } = RELEASE_LISTS.stable;
    if (!json) return EMPTY;
    return this.http.get<unknown>(json).pipe(
      map((releases) => {
        const name = newestStableRelease(releases);
        if (name === undefined) throw new Error('The release list names no stable release');
        return name;
      }),
      tap({ error: (error: unknown) => this.logger.error('Could not read the release list:', error) }),
    );
  }

  isVersionOutdated(currentVersion: string, latestVersion: string): boolean {
    const isOutdated = isOlderVersion(currentVersion, latestVersion);
    if (isOutdated === null) this.logger.warn('Invalid version format:', { currentVersion, latestVersion });
    return isOutdated ?? false;
  }

  private followSystem(): void {
    const colourScheme = this.document.defaultView?.matchMedia('(prefers-color-scheme: dark)');
    if (!colourScheme) return;
    const follow = (): void => this.showDark(colourScheme.matches);
    follow();
    colourScheme.addEventListener('change', follow);
    this.stopFollowingSystem = () => colourScheme.removeEventListener('change', follow);
  }

  private showDark(isDark: boolean): void {
    this.document.body.classList.toggle('dark-theme', isDark);
    // From now on the class decides, and no longer what held for the first paint.
    this.document.documentElement.classList.remove('dark-theme');
    // Telephones give it to their status bar, above the rail.
    const ground = getComputedStyle(this.document.body).getPropertyValue(
      '--mat-sys-surface-container-lowest',
    );
    this.document.querySelector('meta[name="theme-color"]')?.setAttribute('content', ground);
  }
}
