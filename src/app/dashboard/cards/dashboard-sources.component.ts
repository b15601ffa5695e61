/*
 * Shows playlists as a row of items and has the expiry refreshed for those that came into sight.
 * VisibleCards reports places, which are turned into ids and gathered in a set that only grows. An
 * effect reads that set together with the playlists and hands the matching ones to the expiry
 * service, so it runs for newly seen cards as well as for a changed list.
 */
import {
  afterRenderEffect,
  Component,
  effect,
  ElementRef,
  inject,
  input,
  signal,
  viewChildren,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { SourceExpiryService } from '~/playlists/health/source-expiry.service';
import { PlaylistItemComponent } from '~/sources/page/playlist-item.component';
import { ContentRailShellComponent } from '~/widgets/rails/content-rail-shell.component';
import { DashboardClock } from '../now-playing/dashboard-clock';
import { VisibleCards } from './visible-cards';

/** The sources used last. Their providers are asked about a subscription once its card was in sight. */
@Component({
  selector: 'app-dashboard-sources',
  template: `
    <app-content-rail-shell
      [label]="label()"
      [totalCount]="totalCount()"
      seeAllLink="/workspace/sources"
      [seeAllLabel]="
        totalCount() > playlists().length
          ? ('WORKSPACE.DASHBOARD.SEE_ALL_COUNT' | translate: { count: totalCount() })
          : ('WORKSPACE.DASHBOARD.SEE_ALL' | translate)
      "
    >
      @for (playlist of playlists(); track playlist._id) {
        <app-playlist-item [playlist]="playlist" [now]="clock.now()" [canManage]="canManage" />
      }
    </app-content-rail-shell>
  `,
  styles: `
    :host {
      --tvx-cover-rail: min(340px, 78vw);

      display: block;
      min-width: 0;
    }
  `,
  imports: [ContentRailShellComponent, PlaylistItemComponent, TranslatePipe],
})
export class DashboardSourcesComponent {
  readonly label = input.required<string>();
  readonly playlists = input.required<readonly PlaylistMeta[]>();
  readonly totalCount = input.required<number>();

  protected readonly clock = inject(DashboardClock);
  protected readonly canManage = !inject(RuntimeService).isDesktopShell;
  /**
   * Read as element references because the observer needs the host elements, not the component
   * instances.
   */
  private readonly cards = viewChildren<unknown, ElementRef<HTMLElement>>(PlaylistItemComponent, {
    read: ElementRef,
  });
  /**
   * Replaced by a new set instead of being changed in place, since a signal notifies only for a
   * new reference. Ids stay in it after their cards have scrolled away.
   */
  private readonly seen = signal<ReadonlySet<string>>(new Set());

  constructor() {
    const expiry = inject(SourceExpiryService);
    const visible = new VisibleCards((places) => {
      // A place without a playlist yields an empty array, which flatMap drops: with three
      // playlists, the places 1 and 3 give just the id at 1.
      const ids = places.flatMap((place) => this.playlists()[place]?._id ?? []);
      // Scrolling back to cards already seen must not write the signal, or the effect would run
      // and ask for a refresh again.
      const isNew = ids.some((id) => !this.seen().has(id));
      if (isNew) this.seen.update((seen) => new Set([...seen, ...ids]));
    });
    afterRenderEffect(() => visible.observe(this.cards().map(({ nativeElement }) => nativeElement)));
    effect(() => {
      const seen = this.seen();
      // Nothing is asked before the first card was seen. Ids whose playlist has left the list
      // match nothing here, so they need no cleaning up.
      if (seen.size > 0) void expiry.refresh(this.playlists().filter(({ _id }) => seen.has(_id)));
    });
  }
}
