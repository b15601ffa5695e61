import { Component, computed, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

const PICTURES = {
  ERROR: 'assets/images/broken-tv.svg',
  EMPTY_CATEGORY: 'assets/images/empty-category.svg',
  NO_MATCH: 'assets/images/no-match.svg',
  WELCOME: 'assets/images/welcome.svg',
  NO_SEARCH_RESULTS: null,
};

export type MessageIllustration = keyof typeof PICTURES;

/** Fills an area that has nothing to show: a picture or an icon, what it is about, and buttons as content. */
@Component({
  selector: 'app-illustrated-message',
  template: `
    @if (picture(); as address) {
      <img alt="" [src]="address" />
    } @else if (shownIcon()) {
      <mat-icon class="icon">{{ shownIcon() }}</mat-icon>
    }
    @if (title()) {
      <h2 dir="auto">{{ title() }}</h2>
    }
    @if (description()) {
      <p dir="auto">{{ description() }}</p>
    }
    <div class="actions"><ng-content /></div>
  `,
  styleUrl: './illustrated-message.component.scss',
  host: { '[class.text-only]': '!picture() && !shownIcon()' },
  imports: [MatIcon],
})
export class IllustratedMessageComponent {
  readonly illustration = input<MessageIllustration | null>();
  /** Stands in the place of the picture where there is none. */
  readonly icon = input<string>();
  /** Already translated, like `description`. */
  readonly title = input<string>();
  readonly description = input<string>();

  protected readonly picture = computed(() => {
    const illustration = this.illustration();
    return illustration && PICTURES[illustration];
  });
  protected readonly shownIcon = computed(() =>
    this.illustration() === 'NO_SEARCH_RESULTS' ? 'search_off' : this.icon(),
  );
}
