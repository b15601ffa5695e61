import { Component, computed, input } from '@angular/core';
import { youtubeEmbedUrl } from '~/library/metadata/artwork';
import { type SimilarTitle, SimilarTitlesComponent } from './similar-titles.component';
import { TrailerComponent } from './trailer.component';

/** The trailer and similar titles, for the extras of a detail page. What is not known takes no room. */
@Component({
  selector: 'app-title-extras',
  template: `
    @if (embedUrl(); as url) {
      <app-trailer [embedUrl]="url" [pictureUrl]="pictureUrl()" />
    }
    @if (similar().length > 0) {
      <app-similar-titles [titles]="similar()" />
    }
  `,
  styleUrl: './title-extras.component.scss',
  host: { '[class.empty]': '!embedUrl() && similar().length === 0' },
  imports: [SimilarTitlesComponent, TrailerComponent],
})
export class TitleExtrasComponent {
  /** A link of any form, or the video's id. */
  readonly trailer = input<string | null>();
  readonly pictureUrl = input<string | null>();
  readonly similar = input<readonly SimilarTitle[]>([]);

  protected readonly embedUrl = computed(() => youtubeEmbedUrl(this.trailer()));
}
