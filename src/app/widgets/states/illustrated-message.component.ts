import { Component, computed, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

const PICTURES = {
  ERROR: { address: 'assets/images/broken-tv.svg', text: 'Something went wrong' },
  EMPTY_CATEGORY: { address: 'assets/images/empty-category.svg', text: 'empty category' },
  NO_MATCH: { address: 'assets/images/no-match.svg', text: '' },
  WELCOME: { address: 'assets/images/welcome.svg', text: '' },
  NO_SEARCH_RESULTS: null,
};

export type MessageIllustration = keyof typeof PICTURES;

/** Fills an area that has nothing to show: a picture or an icon, what it is about, and buttons as content. */
@Component({
  selector: 'app-illustrated-message',
  template: `
    @if (picture(); as picture) {
      <img [src]="picture.address" [alt]="picture.text" />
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
