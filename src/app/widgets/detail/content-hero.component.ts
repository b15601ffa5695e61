import { Component, computed, input, linkedSignal, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { ExpandableTextComponent } from '../seasons/expandable-text.component';
import { IllustratedMessageComponent } from '../states/illustrated-message.component';
import { backdropGradient, posterGradient } from './title-gradient';

/**
 * The top of a detail page: backdrop, poster, title and description. The page fills `hero-tags`, `hero-meta` and
 * `hero-actions`, and `hero-error-actions` for when it failed.
 */
@Component({
  selector: 'app-content-hero',
  templateUrl: './content-hero.component.html',
  styleUrl: './content-hero.component.scss',
  imports: [ExpandableTextComponent, IllustratedMessageComponent, MatIcon, TranslatePipe],
})
export class ContentHeroComponent {
  readonly title = input<string>();
  readonly description = input<string>();
  readonly posterUrl = input<string>();
  readonly backdropUrl = input<string>();
  readonly isLoading = input(false);
  readonly errorMessage = input<string>();

  protected readonly posterError = linkedSignal({ source: this.posterUrl, computation: () => false });
  private readonly failedBackdropUrl = signal<string | undefined>(undefined);
  private readonly backdropSourceUrl = computed(() => this.backdropUrl() || this.posterUrl());
  protected readonly backdropImageUrl = computed(() => {
    const url = this.backdropSourceUrl();
    return url === this.failedBackdropUrl() ? undefined : url;
  });
  /** A poster is too small and has the wrong shape for a backdrop; it only gives its colours. */
  protected readonly usesPosterBackdrop = computed(() => !this.backdropUrl() && !!this.backdropImageUrl());

  /** Some sources write titles as file names. */
  protected readonly formattedTitle = computed(() => (this.title() ?? '').replace(/[_\s]+/g, ' ').trim());
  protected readonly fallbackPosterBackground = computed(() => posterGradient(this.title()));
  protected readonly fallbackBackdropBackground = computed(() => backdropGradient(this.title()));

  protected onBackdropError(): void {
    this.failedBackdropUrl.set(this.backdropSourceUrl());
  }
}
