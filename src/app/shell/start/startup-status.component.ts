import { afterRenderEffect, Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { selectAllPlaylistsLoaded, selectPlaylistsLoadFailure } from '~/playlists/store/playlist.selectors';
import { hideSplash, removeSplash } from './splash';

/** Sources that take longer than this are waited for with an explanation. */
const EXPLAIN_AFTER_MS = 1000;
/** A request may stay without an answer, and not every window has a button to load it again. */
const OFFER_RELOAD_AFTER_MS = 30_000;

/** Covers the window until the first page and the sources are there, and offers to try again when they can't be read. */
@Component({
  selector: 'app-startup-status',
  templateUrl: './startup-status.component.html',
  styleUrl: './startup-status.component.scss',
  imports: [MatButton, MatProgressSpinner, TranslatePipe],
})
export class StartupStatusComponent {
  readonly routeReady = input(false);
  /** Theme, texts and icons are in place. */
  readonly lookReady = input(false);

  private readonly store = inject(Store);
  private readonly sourcesReady = this.store.selectSignal(selectAllPlaylistsLoaded);
  protected readonly failure = this.store.selectSignal(selectPlaylistsLoadFailure);
  readonly complete = computed(() => this.routeReady() && this.sourcesReady());
  private readonly takesLong = signal(false);
  protected readonly isOverdue = signal(false);

  constructor() {
    const timers = [
      setTimeout(() => this.takesLong.set(true), EXPLAIN_AFTER_MS),
      setTimeout(() => this.isOverdue.set(true), OFFER_RELOAD_AFTER_MS),
    ];
    inject(DestroyRef).onDestroy(() => timers.forEach(clearTimeout));
    afterRenderEffect(() => {
      const hasNews = this.failure() || this.isOverdue() || (this.takesLong() && !this.sourcesReady());
      if (!this.lookReady()) return;
      if (this.complete()) removeSplash();
      else if (hasNews) hideSplash();
    });
  }

  protected retry(): void {
    this.store.dispatch(PlaylistActions.loadPlaylists());
  }

  protected reload(): void {
    location.reload();
  }
}
