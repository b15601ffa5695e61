import { Component, computed, input, signal } from '@angular/core';
import { PictureDirective } from '../picture.directive';
import { backdropGradient } from './title-gradient';

/** The picture behind the top of a detail page. It fades into the page, and so far behind text that any is readable. */
@Component({
  selector: 'app-detail-backdrop',
  template: `
    <div class="picture" [style.background]="picture() ? null : gradient()">
      @if (picture(); as url) {
        <img alt="" [appPicture]="url" [class.blurred]="!backdropUrl()" (failed)="failedUrl.set(url)" />
      }
    </div>
  `,
  styleUrl: './detail-backdrop.component.scss',
  host: { 'aria-hidden': 'true' },
  imports: [PictureDirective],
})
export class DetailBackdropComponent {
  readonly title = input<string>();
  readonly backdropUrl = input<string>();
  /** Too small and of the wrong shape for a backdrop, it only gives its colours where there is none. */
  readonly posterUrl = input<string>();

  protected readonly failedUrl = signal<string | undefined>(undefined);
  protected readonly picture = computed(() => {
    const url = this.backdropUrl() || this.posterUrl();
    return url === this.failedUrl() ? undefined : url;
  });
  protected readonly gradient = computed(() => backdropGradient(this.title()));
}
