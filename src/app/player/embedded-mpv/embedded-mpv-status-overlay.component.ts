/*
 * Shows an alert with a retry button, and leaves it to the parent when to appear and what a retry
 * does. A reconnect record changes the icon and the text, and its fields are also the parameters
 * of the translation.
 */
import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { EmbeddedMpvSession } from '~common/players/player-records';

/** Covers the picture while a lost stream is loaded again, or one takes longer than usual. */
@Component({
  selector: 'app-embedded-mpv-status-overlay',
  template: `
    <div role="alert">
      <mat-icon>{{ reconnect() ? 'sync' : 'warning_amber' }}</mat-icon>
      <p>
        {{ 'EMBEDDED_MPV.PLAYER.' + (reconnect() ? 'RECONNECTING' : 'STALLED') | translate: reconnect() }}
      </p>
    </div>
    <button matButton="filled" type="button" (click)="retryRequested.emit()">
      <mat-icon>refresh</mat-icon>{{ 'EMBEDDED_MPV.PLAYER.RETRY' | translate }}
    </button>
  `,
  styleUrl: './embedded-mpv-status-overlay.component.scss',
  imports: [MatButton, MatIcon, TranslatePipe],
})
export class EmbeddedMpvStatusOverlayComponent {
  /** Absent: it only takes long. */
  readonly reconnect = input<EmbeddedMpvSession['reconnect']>();
  /**
   * Emitted at each click, also while a reconnect is under way, since the button isn't disabled
   * then.
   */
  readonly retryRequested = output();
}
