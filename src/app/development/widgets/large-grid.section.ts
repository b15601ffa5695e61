/*
 * Feeds a grid from 100,000 films that are all built at the start. While the slice is shorter than
 * the whole, the scroll directive may ask for more, and each request raises shown by one page of
 * 100. The button skips the paging.
 */
import { Component, computed, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { GridListComponent } from '~/widgets/grid/grid-list.component';
import { InfiniteScrollDirective } from '~/widgets/grid/infinite-scroll.directive';
import { numberedPicture } from './samples';

const FILMS = 100_000;
const PAGE = 100;

@Component({
  selector: 'app-large-grid-section',
  template: `
    <app-grid-list
      class="list"
      type="vod"
      appInfiniteScroll
      [items]="films()"
      [infiniteHasMore]="films().length < all.length"
      [infiniteItemCount]="films().length"
      (infiniteLoadMore)="shown.set(shown() + page)"
    />
    <p>
      {{ films().length }} films
      <button matButton type="button" (click)="shown.set(all.length)">Show all at once</button>
    </p>
  `,
  styleUrl: './long-list.scss',
  imports: [GridListComponent, InfiniteScrollDirective, MatButton],
})
export class LargeGridSection {
  protected readonly page = PAGE;
  /**
   * Ratings run from 0 to 9.9 and repeat after 100 films. Each ninth index takes its progress from
   * the index: Film 10, at index 9, gets 9.
   */
  protected readonly all = Array.from({ length: FILMS }, (_, index) => ({
    title: `Film ${index + 1}`,
    poster_url: numberedPicture(index),
    rating: (index % 100) / 10,
    progress: index % 9 === 0 ? index % 100 : 0,
  }));
  protected readonly shown = signal(PAGE);
  /**
   * slice() stops at the end of the array, so shown may pass the total without harm.
   */
  protected readonly films = computed(() => this.all.slice(0, this.shown()));
}
