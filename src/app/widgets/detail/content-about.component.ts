/*
 * Takes the title, poster address, description and two optional templates as inputs, and works out
 * which poster may be shown. An address noted as failed yields no poster.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input, signal, type TemplateRef } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PictureDirective } from '../picture.directive';

/** What is playing, in short, below the player of a detail page. */
@Component({
  selector: 'app-content-about',
  templateUrl: './content-about.component.html',
  styleUrl: './content-about.component.scss',
  imports: [NgTemplateOutlet, PictureDirective, TranslatePipe],
})
export class ContentAboutComponent {
  readonly title = input<string>();
  readonly posterUrl = input<string>();
  readonly description = input<string>();
  readonly tagsTemplate = input<TemplateRef<unknown> | null>(null);
  readonly metaTemplate = input<TemplateRef<unknown> | null>(null);

  /**
   * Keeps the address instead of a yes or no, so nothing has to be reset: after `a.jpg` failed, a
   * change of `posterUrl` to `b.jpg` shows the new one at once.
   */
  protected readonly failedPosterUrl = signal<string | undefined>(undefined);
  protected readonly visiblePosterUrl = computed(() => {
    const url = this.posterUrl();
    return url === this.failedPosterUrl() ? undefined : url;
  });
}
