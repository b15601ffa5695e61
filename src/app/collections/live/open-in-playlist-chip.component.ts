import { Component, computed, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';

/** Names the source of the playing channel, and leads there. */
@Component({
  selector: 'app-open-in-playlist-chip',
  template: `
    @let label = 'PORTALS.VIEW_IN_PORTAL_TOOLTIP' | translate: tooltipParams();
    <button type="button" [matTooltip]="label" [attr.aria-label]="label" (click)="activated.emit()">
      <mat-icon>open_in_new</mat-icon><span dir="auto">{{ playlistName() }}</span>
    </button>
  `,
  styleUrl: './open-in-playlist-chip.component.scss',
  imports: [MatIcon, MatTooltip, TranslatePipe],
})
export class OpenInPlaylistChipComponent {
  readonly playlistName = input.required<string>();
  readonly activated = output();

  protected readonly tooltipParams = computed(() => ({ name: this.playlistName() }));
}
