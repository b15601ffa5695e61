import { Component, computed, input } from '@angular/core';

/** Stands in for a channel row while its list loads, in the same frame, so that the list does not jump. */
@Component({
  selector: 'app-channel-list-item-skeleton',
  template: `
    <div class="row" [class.compact]="!showEpg()">
      <span class="logo skeleton"></span>
      <span class="text">
        <span class="title skeleton" [style.width.%]="titleWidth()"></span>
        @if (showEpg()) {
          <span class="meta skeleton" [style.width.%]="metaWidth()"></span>
          <span class="progress skeleton"></span>
        }
      </span>
      @if (actions().length > 0) {
        <span class="actions">
          @for (action of actions(); track $index) {
            <span class="action skeleton"></span>
          }
        </span>
      }
    </div>
  `,
  styleUrl: './channel-list-item-skeleton.component.scss',
  host: { 'aria-hidden': 'true' },
})
export class ChannelListItemSkeletonComponent {
  readonly showEpg = input(true);
  readonly actionCount = input(1);
  /** In percent of the text column, like `metaWidth`. */
  readonly titleWidth = input(70);
  readonly metaWidth = input(40);

  protected readonly actions = computed(() => [1, 2, 3].slice(0, Math.max(0, this.actionCount())));
}
