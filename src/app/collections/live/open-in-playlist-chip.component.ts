/*
 * Draws a button with the name of a playlist and reports a click on it without a value, leaving it
 * to the parent where to go.
 */
import { Component, computed, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { LabelDirective } from '~/widgets/label.directive';

/** Names the source of the playing channel, and leads there. */
@Component({
  selector: 'app-open-in-playlist-chip',
  template: `
    @let label = 'PORTALS.VIEW_IN_PORTAL_TOOLTIP' | translate: tooltipParams();
    <button type="button" [appLabel]="label" (click)="activated.emit()">
      <mat-icon>open_in_new</mat-icon><span dir="auto">{{ playlistName() }}</span>
    </button>
  `,
  styleUrl: './open-in-playlist-chip.component.scss',
  imports: [LabelDirective, MatIcon, TranslatePipe],
})
export class OpenInPlaylistChipComponent {
  readonly playlistName = input.required<string>();
  readonly activated = output();

  /**
   * Fills the name into the translated label: a playlist called News gives { name: 'News' }, and a
   * new input value updates the label.
   */
  protected readonly tooltipParams = computed(() => ({ name: this.playlistName() }));
}
