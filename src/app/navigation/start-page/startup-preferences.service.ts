/*
 * Chooses the start page by trying the last channel, then the remembered page, then the dashboard
 * or the list of sources. The settings are loaded before their signals are read, because the
 * choice depends on them. A remembered address is reduced to a page that may be reopened both when
 * it is stored and when it is read back. Pages of a source also need that source to be in the
 * current list.
 */
import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { parseWorkspaceRoute } from '../workspace-route';
import { LastWatchedChannelService } from './last-watched-channel.service';

const KEY = 'workspace-last-restorable-route-v1';
const logger = createLogger('StartupPreferencesService');

/** Decides on which page the program opens, and keeps the last one that it may open again. */
@Injectable({ providedIn: 'root' })
export class StartupPreferencesService {
  private readonly settings = inject(SettingsStore);
  private readonly playlists = inject(PlaylistsService);
  private readonly lastChannel = inject(LastWatchedChannelService);

  readonly showDashboard = this.settings.showDashboard;
  readonly startupBehavior = this.settings.startupBehavior;
  readonly bootToLastChannel = this.settings.bootToLastChannel;

  /**
   * The default is evaluated at each call, so it follows the current setting.
   */
  getFirstAvailableWorkspacePath(showDashboard = this.showDashboard()): string {
    return showDashboard ? '/workspace/dashboard' : '/workspace/sources';
  }

  async resolveDashboardPath(): Promise<string> {
    await this.settings.loadSettings();
    return this.getFirstAvailableWorkspacePath();
  }

  async resolveInitialWorkspacePath(): Promise<string> {
    await this.settings.loadSettings();
    // The order matters: the remembered page is looked up only when there is no channel to open
    // and the setting asks for it.
    const path =
      (await this.resolveBootToLastChannelPath()) ??
      (this.startupBehavior() === 'restore-last-view' ? await this.getValidatedLastRestorablePath() : null);
    return path ?? this.getFirstAvailableWorkspacePath();
  }

  /**
   * The sources are read only when the setting is on. A match also makes the last-channel service
   * hold the channel for the page to resume.
   */
  async resolveBootToLastChannelPath(): Promise<string | null> {
    return this.bootToLastChannel()
      ? this.lastChannel.resolveBootToLastChannelPath(await this.readPlaylists())
      : null;
  }

  persistLastRestorablePath(url: string): void {
    const path = this.getRestorablePath(url);
    // A page that can't be reopened leaves the earlier one stored: after
    // `/workspace/xtreams/12/vod`, a visit to the settings changes nothing.
    if (path) writeLocalText(KEY, path);
  }

  /** The page at this address without what is open in it, or null for pages that the program does not open with. */
  getRestorablePath(url: string): string | null {
    // Must come before parsing, which would report the dashboard for an address without a page.
    if (/^\/workspace\/?(?:[?#]|$)/.test(url)) return null;
    const { kind, context, section } = parseWorkspaceRoute(url);
    switch (kind) {
      case 'dashboard':
      case 'sources':
      case 'downloads':
      case 'global-favorites':
      case 'global-recent':
        return `/workspace/${kind}`;
      case 'portal':
        // An unknown section is null after parsing, so `/workspace/xtreams/12/actor/4` gives null,
        // while `/workspace/xtreams/12/vod/345` becomes `/workspace/xtreams/12/vod`.
        return context && section ? `/workspace/${context.provider}/${context.playlistId}/${section}` : null;
      default:
        return null;
    }
  }

  /** The page to open again, if it is still there. */
  async getValidatedLastRestorablePath(showDashboard = this.showDashboard()): Promise<string | null> {
    const path = this.getRestorablePath(readLocalText(KEY) ?? '');
    if (!path) return null;
    const { kind, context } = parseWorkspaceRoute(path);
    // A page of a source needs its source in the list, and the dashboard needs to be switched on.
    // The other pages need nothing.
    const isThere = context
      ? (await this.readPlaylists()).some(({ _id }) => _id === context.playlistId)
      : kind !== 'dashboard' || showDashboard;
    // Null is kept for the case that nothing usable was stored; a page that is gone gives the
    // first available one instead.
    return isThere ? path : this.getFirstAvailableWorkspacePath(showDashboard);
  }

  /** None when they can't be read: the program opens all the same. */
  private async readPlaylists(): Promise<PlaylistMeta[]> {
    try {
      // The `await` keeps a rejection inside this `try`; returning the bare promise would let it
      // pass the `catch`.
      return await this.playlists.getAllPlaylists();
    } catch (error) {
      logger.warn('Could not read the sources for the start page.', error);
      return [];
    }
  }
}
