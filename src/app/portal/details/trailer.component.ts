import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import { PictureDirective } from '~/widgets/picture.directive';

/** The trailer of a title. Nothing is asked of the video's host before the user wants to see it. */
@Component({
  selector: 'app-trailer',
  template: `
    <h2>{{ 'XTREAM.YOUTUBE_TRAILER' | translate }}</h2>
    <div class="frame">
      @if (isOpen()) {
        <iframe
          title="YouTube video player"
          allow="accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture; web-share"
          referrerpolicy="strict-origin-when-cross-origin"
          allowfullscreen
          [src]="playerUrl()"
        ></iframe>
      } @else {
        <button
          type="button"
          [attr.aria-label]="('XTREAM.PLAY' | translate) + ': ' + ('XTREAM.YOUTUBE_TRAILER' | translate)"
          (click)="isOpen.set(true)"
        >
          @if (pictureUrl(); as url) {
            <img alt="" [appPicture]="url" />
          }
          <mat-icon>play_arrow</mat-icon>
        </button>
      }
    </div>
  `,
  styleUrl: './trailer.component.scss',
  imports: [MatIcon, PictureDirective, TranslatePipe],
})
export class TrailerComponent {
  private readonly sanitizer = inject(DomSanitizer);

  /** As `youtubeEmbedUrl` gives it, and nobody else: it is loaded as it is. */
  readonly embedUrl = input.required<string>();
  /** Stands in the frame until the trailer plays. */
  readonly pictureUrl = input<string | null>();

  protected readonly isOpen = linkedSignal({ source: this.embedUrl, computation: () => false });
  protected readonly playerUrl = computed(() =>
    this.sanitizer.bypassSecurityTrustResourceUrl(`${this.embedUrl()}?autoplay=1`),
  );
}
