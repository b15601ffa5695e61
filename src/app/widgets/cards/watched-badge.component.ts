import { Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** Marks a watched cover in its corner; the cover has to be positioned. */
@Component({
  selector: 'app-watched-badge',
  template: `
    @if (isWatched()) {
      <mat-icon>{{ icon() }}</mat-icon>
    }
  `,
  styleUrl: './watched-badge.component.scss',
  imports: [MatIcon],
})
export class WatchedBadgeComponent {
  readonly isWatched = input.required<boolean>();
  readonly icon = input('check');
}
