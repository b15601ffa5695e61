/*
 * Lays out the given sources in a grid, in the order in which they come, and hands each item the
 * current time.
 */
import { Component, input } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { clockSignal } from '~/core/timing/clock-signal';
import { PlaylistItemComponent } from './playlist-item.component';

/** Sources beside each other, in a narrow window below each other. */
@Component({
  selector: 'app-playlist-list',
  template: `
    @for (playlist of playlists(); track playlist._id) {
      <app-playlist-item [playlist]="playlist" [now]="now()" />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(380px, 100%), 1fr));
      gap: 12px;
    }
  `,
  host: { role: 'list' },
  imports: [PlaylistItemComponent],
})
export class PlaylistListComponent {
  readonly playlists = input.required<PlaylistMeta[]>();
  /**
   * One clock for the whole list, so that all items judge their expiry by the same moment.
   */
  protected readonly now = clockSignal(60_000);
}
