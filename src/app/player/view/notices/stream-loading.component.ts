import { Component, DestroyRef, inject, input, signal } from '@angular/core';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';

/** Most streams begin sooner, and most pauses end sooner. */
const PATIENCE_MS = 700;

/** Says over the picture that a stream loads, once that takes a moment. */
@Component({
  selector: 'app-stream-loading',
  template: `
    @if (isShown()) {
      <p>
        <mat-progress-spinner mode="indeterminate" diameter="20" aria-hidden="true" />
        <span dir="auto">{{
          title()
            ? ('PLAYER_NOTICES.LOADING' | translate: { title: title() })
            : ('EMBEDDED_MPV.PLAYER.LOADING_STREAM' | translate)
        }}</span>
        @if (isRefused()) {
          <small>{{ 'PLAYBACK_DIAGNOSTICS.STILL_COUNTED' | translate }}</small>
        }
      </p>
    }
  `,
  styleUrl: './stream-loading.component.scss',
  host: { class: 'dark-theme', role: 'status' },
  imports: [MatProgressSpinner, TranslatePipe],
})
export class StreamLoadingComponent {
  readonly title = input<string>();
  /** Whether the server may still count the stream before, and is asked again. */
  readonly isRefused = input(false);
  protected readonly isShown = signal(false);

  constructor() {
    const timer = setTimeout(() => this.isShown.set(true), PATIENCE_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  }
}
