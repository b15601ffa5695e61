/*
 * Draws `count` placeholder rows, handing the same `showEpg` and `actionCount` to each, while the
 * bar widths come from two fixed tables by row index.
 */
import { Component, computed, input } from '@angular/core';
import { ChannelListItemSkeletonComponent } from './channel-list-item-skeleton.component';

// Uneven on purpose: equal bars look like a table.
const CHANNEL_SKELETON_TITLE_WIDTHS = [72, 61, 68, 54, 78, 64, 70, 57, 75, 66, 73, 59];
/**
 * Percentages, paired by index with the title widths above.
 */
const CHANNEL_SKELETON_META_WIDTHS = [38, 34, 42, 36, 44, 35, 40, 32, 39, 37, 43, 33];

/** Stands in for a channel list while it loads. */
@Component({
  selector: 'app-channel-list-skeleton',
  template: `
    @for (row of rows(); track $index) {
      <app-channel-list-item-skeleton
        [showEpg]="showEpg()"
        [actionCount]="actionCount()"
        [titleWidth]="row.title"
        [metaWidth]="row.meta"
      />
    }
  `,
  styleUrl: './channel-list-skeleton.component.scss',
  host: { 'aria-hidden': 'true' },
  imports: [ChannelListItemSkeletonComponent],
})
export class ChannelListSkeletonComponent {
  readonly count = input(9);
  readonly showEpg = input(true);
  readonly actionCount = input(1);

  /**
   * The remainder starts the tables over when there are more rows than widths: the row at index 12
   * gets 72 and 38 again, like the first. A count below zero gives no rows.
   */
  protected readonly rows = computed(() =>
    Array.from({ length: Math.max(0, this.count()) }, (_, index) => ({
      title: CHANNEL_SKELETON_TITLE_WIDTHS[index % CHANNEL_SKELETON_TITLE_WIDTHS.length],
      meta: CHANNEL_SKELETON_META_WIDTHS[index % CHANNEL_SKELETON_META_WIDTHS.length],
    })),
  );
}
