import { Component, computed, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import type { SourceType } from '~common/playlists/playlist-kind';

const ICONS: Record<SourceType, string> = { m3u: 'playlist_play', xtream: 'cloud', stalker: 'router' };

/** The kind of a source as a picture in its colour. */
@Component({
  selector: 'app-source-icon',
  template: '<mat-icon>{{ icon() }}</mat-icon>',
  styleUrl: './source-icon.component.scss',
  host: { 'aria-hidden': 'true', '[class]': 'type()' },
  imports: [MatIcon],
})
export class SourceIconComponent {
  /** Without one the icon stands for all sources. */
  readonly type = input<SourceType>();
  protected readonly icon = computed(() => {
    const type = this.type();
    return type ? ICONS[type] : 'dashboard';
  });
}
