import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { readLocalText, removeLocal, writeLocalText } from '~/core/storage/local-storage';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import {
  selectActivePlaylistId,
  selectAllPlaylists,
  selectAllPlaylistsLoaded,
} from '~/playlists/store/playlist.selectors';
import { type WorkspaceProvider, workspaceProviderOf } from '../workspace-route';
import {
  type PlaylistRouteContext,
  pruneSectionMemory,
  readPlaylistRouteContext,
  rememberSection,
  targetSection,
} from './playlist-sections';

const LAST_ACTIVE_KEY = 'playlist-switcher:last-active-playlist-id';
const OLD_SECTIONS_KEY = 'playlist-switcher:last-sections';

/** The source that the user works in: the one of the address, else the one used last. */
@Injectable({ providedIn: 'root' })
export class PlaylistContextService {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly url = signal(this.router.url);

  readonly playlists = this.store.selectSignal(selectAllPlaylists);
  readonly allPlaylistsLoaded = this.store.selectSignal(selectAllPlaylistsLoaded);
  readonly activePlaylistId = this.store.selectSignal(selectActivePlaylistId);

  readonly routeContext = computed(() => readPlaylistRouteContext(this.url()));
  readonly routePlaylistId = computed(() => this.routeContext().playlistId);

  readonly resolvedPlaylistId = computed(() => this.routePlaylistId() ?? this.activePlaylistId());
  /** Null also while the source is not loaded. */
  readonly activePlaylist = computed(
    () => this.playlists().find(({ _id }) => _id === this.resolvedPlaylistId()) ?? null,
  );

  constructor() {
    removeLocal(OLD_SECTIONS_KEY);
    this.syncFromUrl();
    effect(() => this.keepLastActive());
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.syncFromUrl(event.urlAfterRedirects);
    });
  }

  /** Makes the source of the address the active one, and says what the address names. */
  syncFromUrl(url = this.router.url): PlaylistRouteContext {
    this.url.set(url);
    const context = readPlaylistRouteContext(url);
    rememberSection(context);
    if (context.playlistId) this.activatePlaylist(context.playlistId);
    return context;
  }

  activatePlaylist(playlistId: string): void {
    if (playlistId && playlistId !== untracked(this.activePlaylistId))
      this.store.dispatch(PlaylistActions.setActivePlaylist({ playlistId }));
  }

  /** Goes over to a source. */
  selectPlaylist(playlist: PlaylistMeta): void {
    this.activatePlaylist(playlist._id);
    void this.router.navigate(this.resolveTargetCommands(workspaceProviderOf(playlist), playlist._id));
  }

  /** The way to a source: to the section open now if it has that one, else to the one last used. */
  resolveTargetCommands(provider: WorkspaceProvider, playlistId: string): string[] {
    const { inWorkspace, section: current } = this.routeContext();
    const root = inWorkspace ? ['workspace'] : [];
    const section = targetSection(provider, playlistId, current);
    return [...root, provider, playlistId, section];
  }

  /** Notes the active source for the next start, and takes up the one noted last when there is none. */
  private keepLastActive(): void {
    const ids = this.playlists().map(({ _id }) => _id);
    const candidates = [this.routePlaylistId(), this.activePlaylistId()].filter((id) => id !== null);
    const isLoaded = this.allPlaylistsLoaded();
    if (isLoaded) pruneSectionMemory(ids);

    const active = candidates.find((id) => !isLoaded || ids.includes(id));
    if (active) {
      writeLocalText(LAST_ACTIVE_KEY, active);
      return;
    }
    const last = isLoaded && readLocalText(LAST_ACTIVE_KEY);
    if (!last) return;
    if (!ids.includes(last)) removeLocal(LAST_ACTIVE_KEY);
    else if (candidates.length === 0) this.activatePlaylist(last);
  }
}
