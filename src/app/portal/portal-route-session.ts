import { effect, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationEnd, NavigationError, Router } from '@angular/router';
import type { PlaybackPosition } from '~common/players/player-records';
import { followHost } from '~/core/bridge/follow-host';
import { whenBackOnline } from '~/core/dom/when-back-online';
import type { PlaylistRouteContext } from '~/navigation/active-source/playlist-sections';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import type { WorkspaceProvider } from '~/navigation/workspace-route';

interface OpenPortal {
  readonly playlistId: Signal<string | null>;
  showPosition(position: PlaybackPosition): void;
}

/** Keeps the store of a portal on what the address names, as long as the user is in one of its sources. */
export abstract class PortalRouteSession {
  protected readonly router = inject(Router);
  protected readonly context = inject(PlaylistContextService);
  /** What the address named last. */
  protected lastPlace = '';

  constructor(
    private readonly provider: WorkspaceProvider,
    private readonly portal: OpenPortal,
    private readonly opener: { open(playlistId: string): Promise<void> },
  ) {
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.followAddress();
      // Another source may have been opened for a page that then did not come.
      if (event instanceof NavigationCancel || event instanceof NavigationError) void this.returnToSource();
    });
    effect(() => this.followRecord());
    whenBackOnline(() => this.askAgain());
    followHost('onPlaybackPositionUpdate', (position) => portal.showPosition(position));
  }

  /** Chooses what the address names of the open source. */
  protected abstract show(context: PlaylistRouteContext): void;
  /** Takes over what the user has changed of the open source. */
  protected abstract followRecord(): void;
  /** Tries again what the portal has not answered, but nothing that it has refused. */
  protected abstract askAgain(): void;

  protected followAddress(): void {
    const context = this.context.syncFromUrl();
    if (context.provider === this.provider && context.playlistId === this.portal.playlistId())
      this.show(context);
  }

  private async returnToSource(): Promise<void> {
    const { provider, playlistId } = this.context.syncFromUrl();
    if (this.router.currentNavigation() || provider !== this.provider || !playlistId) return;
    if (playlistId === this.portal.playlistId()) return;
    await this.opener.open(playlistId);
    this.lastPlace = '';
    this.followAddress();
  }
}
