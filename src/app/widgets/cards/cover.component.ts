import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { PictureDirective } from '../picture.directive';

/**
 * The picture of a title or channel in a frame of fixed proportions, or what stands in for a missing one. Marks over
 * the picture are its content. The card around it has a name of its own, so all this is hidden from screen readers.
 */
@Component({
  selector: 'app-cover',
  template: `
    @if (picture(); as address) {
      <img [appPicture]="address" [alt]="title()" (failed)="onFailed(address)" />
    } @else if (placeholderIcon()) {
      <mat-icon class="placeholder">{{ placeholderIcon() }}</mat-icon>
    } @else {
      <img appPicture="assets/images/default-poster.png" [alt]="title()" />
    }
    <ng-content />
    @if (showsTitle()) {
      <span class="overlay" [class.pinned]="!picture()">
        <span class="text" dir="auto" [title]="title()">{{ title() }}</span>
      </span>
    }
  `,
  styleUrl: './cover.component.scss',
  host: { 'aria-hidden': 'true', '[class.logo]': "shape() === 'logo'" },
  imports: [MatIcon, PictureDirective],
})
export class CoverComponent {
  readonly url = input<string | null>();
  readonly title = input.required<string>();
  readonly shape = input<'poster' | 'logo'>('poster');
  /** Stands in for a missing picture; without one it is the picture of a blank poster. */
  readonly placeholderIcon = input<string | null>(null);
  /** Shows the title over the picture while the card is hovered or focused, and always without a picture. */
  readonly showsTitle = input(false);
  /** The address of a picture that could not be loaded. */
  readonly failed = output<string>();

  private readonly hasFailed = linkedSignal({ source: this.url, computation: () => false });
  protected readonly picture = computed(() => (this.hasFailed() ? null : this.url()));

  protected onFailed(address: string): void {
    this.hasFailed.set(true);
    this.failed.emit(address);
  }
}
