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
import type { PlaylistMeta } from '~common/playlists/playlist';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerSourceOpener } from './stalker-source-opener.service';

/** Keeps the store on what the address names, as long as the user is in a Stalker portal. */
@Injectable()
export class StalkerWorkspaceRouteSession {
  private readonly router = inject(Router);
  private readonly context = inject(PlaylistContextService);
  private readonly opener = inject(StalkerSourceOpener);
  private readonly portal = inject(StalkerStore);
  private lastPlace = '';

  constructor() {
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.followAddress();
      // Another portal may have been opened for a page that then did not come.
      if (event instanceof NavigationCancel || event instanceof NavigationError) void this.returnToSource();
    });
    effect(() => this.followRecord());
    const stopListening = inject(PlaybackPositionBridge).onPlaybackPositionUpdate((position) =>
      this.portal.showPosition(position),
    );
    inject(DestroyRef).onDestroy(() => {
      stopListening?.();
      this.opener.leave();
    });
  }

  /** Films and series are chosen by their grid, together with the category. */
  private followAddress(): void {
    const { provider, playlistId, section } = this.context.syncFromUrl();
    if (provider !== 'stalker' || playlistId !== this.portal.playlistId()) return;
    const place = `${playlistId}/${section}`;
    if (place === this.lastPlace) return;
    this.lastPlace = place;
    this.portal.clearSelectedItem();
    if (section === 'itv' || section === 'radio') this.portal.selectSection(section, null);
  }

  /** The user has edited the source. Another connection comes by itself. */
  private followRecord(): void {
    const record = this.context.activePlaylist();
    untracked(() => {
      const current = this.portal.currentPlaylist();
      if (!record || record._id !== current?._id || isPlayedAlike(record, current)) return;
      const { title, userAgent, referrer, origin } = record;
      void this.portal.setCurrentPlaylist({ ...current, title, userAgent, referrer, origin });
    });
  }

  private async returnToSource(): Promise<void> {
    const { provider, playlistId } = this.context.syncFromUrl();
    if (this.router.currentNavigation() || provider !== 'stalker' || !playlistId) return;
    if (playlistId === this.portal.playlistId()) return;
    await this.opener.open(playlistId);
    this.lastPlace = '';
    this.followAddress();
  }
}

function isPlayedAlike(first: PlaylistMeta, second: PlaylistMeta): boolean {
  return (['title', 'userAgent', 'referrer', 'origin'] as const).every(
    (field) => (first[field] ?? '') === (second[field] ?? ''),
  );
}

export function provideStalkerWorkspaceRouteSession(): (Provider | EnvironmentProviders)[] {
  return [
    StalkerWorkspaceRouteSession,
    provideEnvironmentInitializer(() => void inject(StalkerWorkspaceRouteSession)),
  ];
}
