/*
 * Shows the current source on a button and opens a panel in which another can be searched, chosen
 * or managed. The panel hangs on the isOpen signal: choosing, managing and adding each close it
 * before they go on. The rows are derived from the playlists of the context service, the active
 * one and the search text, so a change to one of these is enough to renew the list. Keyboard focus
 * is moved by hand, over the elements that the panel holds at that moment.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { CdkConnectedOverlay, CdkOverlayOrigin, type ConnectedPosition } from '@angular/cdk/overlay';
import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { MatDivider } from '@angular/material/divider';
import { MatIcon } from '@angular/material/icon';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { normalizeSearchText } from '~common/text/plain-text';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { SourceDialogsService } from '../source-dialogs.service';
import { SourceIconComponent } from '../source-icon.component';
import { SourceMenuComponent } from '../source-menu.component';
import { SourceSummaries } from '../source-summaries.service';

/** From how many sources on they can be searched. */
const SEARCHED_FROM = 8;

/**
 * The only position given: the panel's top left corner goes under the button's bottom left one, 4
 * pixels lower (mirrored in right-to-left layouts).
 */
const POSITIONS: ConnectedPosition[] = [
  { originX: 'start', originY: 'bottom', overlayX: 'start', overlayY: 'top', offsetY: 4 },
];

/** Shows the source that the user works in, and leads to the others. */
@Component({
  selector: 'app-playlist-switcher',
  templateUrl: './playlist-switcher.component.html',
  styleUrl: './playlist-switcher.component.scss',
  imports: [
    CdkConnectedOverlay,
    CdkOverlayOrigin,
    CdkTrapFocus,
    MatDivider,
    MatIcon,
    SourceIconComponent,
    SourceMenuComponent,
    TranslatePipe,
  ],
})
export class PlaylistSwitcherComponent {
  readonly currentTitle = input('');
  readonly subtitle = input('');
  /** Whether the button names no source but all. */
  readonly isOfAllSources = input(false);
  readonly accountInfoForPlaylistRequested = output<PlaylistMeta>();

  private readonly context = inject(PlaylistContextService);
  private readonly summaries = inject(SourceSummaries);
  private readonly dialogs = inject(SourceDialogsService);
  private readonly router = inject(Router);
  private readonly isTv = inject(TvRuntimeService).isTvPlatform;

  protected readonly positions = POSITIONS;
  protected readonly isOpen = signal(false);
  /**
   * Falls back to an empty text whenever isOpen changes, so a search doesn't outlive the panel and
   * the next opening lists every source. It can still be written to in between.
   */
  protected readonly searchText = linkedSignal({ source: this.isOpen, computation: () => '' });
  /**
   * Counts all sources and not the filtered rows; otherwise the field would vanish while the user
   * types. With 7 sources it is false, with 8 true.
   */
  protected readonly canSearch = computed(() => this.context.playlists().length >= SEARCHED_FROM);
  /** A text field would bring up the keyboard of a TV. */
  protected readonly startsWithSearch = computed(() => this.canSearch() && !this.isTv());
  /**
   * Undefined for all sources, and also while no source is active; the source icon then shows its
   * general picture.
   */
  protected readonly activeType = computed(() => {
    const playlist = this.isOfAllSources() ? null : this.context.activePlaylist();
    return playlist ? sourceTypeOf(playlist) : undefined;
  });
  protected readonly rows = computed(() => {
    // Both sides of the comparison go through the same normalisation. An empty text is part of
    // every name, so without a search nothing is filtered out.
    const text = normalizeSearchText(this.searchText().trim());
    const activeId = this.context.activePlaylist()?._id;
    return this.context
      .playlists()
      .map((playlist) => ({
        playlist,
        isActive: playlist._id === activeId,
        ...this.summaries.of(playlist),
      }))
      .filter(({ name }) => normalizeSearchText(name).includes(text));
  });

  protected choose(playlist: PlaylistMeta | undefined): void {
    // Without a source nothing happens and the panel stays open.
    if (!playlist) return;
    this.isOpen.set(false);
    this.context.selectPlaylist(playlist);
  }

  protected manage(): void {
    this.isOpen.set(false);
    void this.router.navigate(['/workspace/sources']);
  }

  protected add(): void {
    this.isOpen.set(false);
    void this.dialogs.openAdd();
  }

  /** Up, Down, Home and End lead from entry to entry; a text field keeps the last two. */
  protected moveFocus(event: KeyboardEvent): void {
    const { currentTarget: panel, target } = event;
    if (event.defaultPrevented || !(panel instanceof HTMLElement) || !(target instanceof HTMLElement)) return;
    // Read anew at each key press, because the search changes which entries exist. The order is
    // that of the document, with the search field among the stops.
    const stops = Array.from(panel.querySelectorAll<HTMLElement>('input, .entry'));
    // A control beside an entry, such as a button in the element right after it, counts as that
    // entry. Up and Down therefore lead on from its row.
    const current = stops.findIndex((stop) => stop === target || stop.nextElementSibling?.contains(target));
    const isTyping = target instanceof HTMLInputElement;
    // The remainder makes the list a ring: with 5 stops, Down on index 4 gives 5 % 5 = 0, and Up
    // on index 0 gives 4 % 5 = 4. Adding the length keeps the number from being negative there.
    const next = {
      ArrowDown: (current + 1) % stops.length,
      ArrowUp: (current - 1 + stops.length) % stops.length,
      Home: isTyping ? undefined : 0,
      End: isTyping ? undefined : stops.length - 1,
    }[event.key];
    // Other keys, and Home and End in a text field, keep what the browser does with them. Index 0
    // is a valid goal, hence the comparison with undefined.
    if (next === undefined) return;
    event.preventDefault();
    stops[next].focus();
  }
}
