/*
 * Shows one picture for a slide and steps down when it cannot be loaded. A failed event adds the
 * address to a list, the computed addresses drop whatever is on that list, and the template
 * thereby moves from backdrop to poster and at last to the bare gradient of the host.
 */
import { Component, computed, input, signal } from '@angular/core';
import { vividGradient } from '~/widgets/detail/title-gradient';
import { PictureDirective } from '~/widgets/picture.directive';
import type { DashboardHeroSlide } from './hero-slides';

/** The picture behind a slide: the title's own, else its poster, else only colours. */
@Component({
  selector: 'app-hero-backdrop',
  template: `
    @if (backdrop(); as url) {
      <img alt="" class="backdrop" [appPicture]="url" (failed)="fail(url)" />
    } @else if (poster(); as url) {
      @if (!isChannel()) {
        <img alt="" class="blurred" [appPicture]="url" />
      }
      <img alt="" [class]="isChannel() ? 'logo' : 'poster'" [appPicture]="url" (failed)="fail(url)" />
    }
  `,
  styleUrl: './hero-backdrop.component.scss',
  host: { '[style.background]': 'gradient()' },
  imports: [PictureDirective],
})
export class HeroBackdropComponent {
  readonly slide = input.required<DashboardHeroSlide>();

  /**
   * Addresses instead of a flag: a slide with other pictures starts afresh, while a failed one
   * stays excluded as long as the component lives.
   */
  private readonly failed = signal<readonly string[]>([]);
  protected readonly isChannel = computed(() => this.slide().contentType === 'live');
  protected readonly backdrop = computed(() => this.usable(this.slide().backdropUrl));
  protected readonly poster = computed(() => this.usable(this.slide().posterUrl));
  protected readonly gradient = computed(() => vividGradient(this.slide().title));

  protected fail(url: string): void {
    // Needs a new array, since a signal given the same one back would notify nobody.
    this.failed.update((failed) => [...failed, url]);
  }

  private usable(url: string | null | undefined): string | null {
    return url && !this.failed().includes(url) ? url : null;
  }
}
