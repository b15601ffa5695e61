import { Component, computed, input, linkedSignal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { PictureDirective } from '../picture.directive';
import { ExpandableTextComponent } from '../seasons/expandable-text.component';
import { IllustratedMessageComponent } from '../states/illustrated-message.component';
import { posterGradient } from './title-gradient';

/**
 * The top of a detail page: poster, title and description. The page fills `hero-tags`, `hero-meta` and
 * `hero-actions`, and `hero-error-actions` for when it failed.
 */
@Component({
  selector: 'app-content-hero',
  templateUrl: './content-hero.component.html',
  styleUrl: './content-hero.component.scss',
  imports: [ExpandableTextComponent, IllustratedMessageComponent, MatIcon, PictureDirective, TranslatePipe],
})
export class ContentHeroComponent {
  readonly title = input<string>();
  readonly description = input<string>();
  readonly posterUrl = input<string>();
  readonly isLoading = input(false);
  readonly errorMessage = input<string>();

  protected readonly posterError = linkedSignal({ source: this.posterUrl, computation: () => false });

  /** Some sources write titles as file names. */
  protected readonly formattedTitle = computed(() => (this.title() ?? '').replace(/[_\s]+/g, ' ').trim());
  protected readonly fallbackPosterBackground = computed(() => posterGradient(this.title()));
}
