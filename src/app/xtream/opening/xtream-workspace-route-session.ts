import {
  DestroyRef,
  effect,
  type EnvironmentProviders,
  inject,
  Injectable,
  provideEnvironmentInitializer,
  type Provider,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationEnd, NavigationError, Router } from '@angular/router';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { XTREAM_SECTION_ROUTE_PATTERN } from '~/navigation/workspace-route';
import type { XtreamSection } from '~/playlists/xtream/sections';
import { isXtreamContentScope, type XtreamContentScope } from '../import/content-state';
import { XtreamStore } from '../store/xtream.store';
import { buildXtreamPlaylistRecord, isSameXtreamSource } from './xtream-playlist-record';
import { XtreamSourceOpener } from './xtream-source-opener.service';

/** Keeps the store on what the address names, as long as the user is in an Xtream source. */
@Injectable()
export class XtreamWorkspaceRouteSession {
  private readonly router = inject(Router);
  private readonly context = inject(PlaylistContextService);
  private readonly opener = inject(XtreamSourceOpener);
  private readonly xtream = inject(XtreamStore);
  private lastPath = '';

  constructor() {
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.followAddress();
      // Another source may have been opened for a page that then did not come.
      if (event instanceof NavigationCancel || event instanceof NavigationError) void this.returnToSource();
    });
    effect(() => this.followRecord());
    inject(EpgSourcesService)
      .changed$.pipe(takeUntilDestroyed())
      .subscribe(() => void this.xtream.loadEpg());
    const stopListening = inject(PlaybackPositionBridge).onPlaybackPositionUpdate((position) =>
      this.xtream.showPosition(position),
    );
    inject(DestroyRef).onDestroy(() => stopListening?.());
  }

  private followAddress(): void {
    const { provider, playlistId } = this.context.syncFromUrl();
    if (provider !== 'xtreams' || playlistId !== this.xtream.playlistId()) return;
    const [path] = this.router.url.split(/[?#]/, 1);
    // A channel list follows the category chosen in it, which its address does not name.
    if (path !== this.lastPath) this.select(path);
    this.lastPath = path;
    const scope = scopeOf(path);
    if (scope) void this.xtream.openContent(scope);
  }

  private select(path: string): void {
    const [, , section, categoryId = null] = XTREAM_SECTION_ROUTE_PATTERN.exec(path) ?? [];
    if (!section) return;
    this.xtream.setSelectedContentType(section as XtreamSection);
    this.xtream.setSelectedCategory(categoryId);
  }

  /** The user has edited or refreshed the source. */
  private followRecord(): void {
    const playlist = this.context.activePlaylist();
    const record = playlist && buildXtreamPlaylistRecord(playlist);
    untracked(() => {
      const current = this.xtream.currentPlaylist();
      if (!record || record.id !== current?.id || isSameXtreamSource(record, current)) return;
      this.xtream.openPlaylist(record);
      this.followAddress();
    });
  }

  private async returnToSource(): Promise<void> {
    const { provider, playlistId } = this.context.syncFromUrl();
    if (this.router.currentNavigation() || provider !== 'xtreams' || !playlistId) return;
    if (playlistId === this.xtream.playlistId()) return;
    await this.opener.open(playlistId);
    this.lastPath = '';
    this.followAddress();
  }
}

/** The lists that a page shows; null for one that shows none of the catalogue. */
function scopeOf(path: string): XtreamContentScope | null {
  const [section = '', , titleId] = path.split('/').slice(4);
  const scope = titleId ? `${section}/title` : section;
  return isXtreamContentScope(scope) ? scope : null;
}

export function provideXtreamWorkspaceRouteSession(): (Provider | EnvironmentProviders)[] {
  return [
    XtreamWorkspaceRouteSession,
    provideEnvironmentInitializer(() => void inject(XtreamWorkspaceRouteSession)),
  ];
}
