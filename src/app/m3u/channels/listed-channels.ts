import { computed, DestroyRef, inject, Injectable, type Signal, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { M3uChannel } from '~common/playlists/playlist';
import { selectChannels } from '~/playlists/store/playlist.selectors';
import { type HeadingOf, headingsOfList, withoutHeadings } from '~/widgets/channels/channel-heading';

type Channels = readonly M3uChannel[];

/** Where the open list has its channels, and where the page shows them. */
@Injectable()
export class ListedChannels {
  private readonly all = inject(Store).selectSignal(selectChannels);
  private readonly headings = computed(() => headingsOfList(this.all()));
  readonly headingOf: HeadingOf<M3uChannel> = (channel) => this.headings()(channel);
  /** What can be watched, as the list has it: the first one has the number 1. */
  readonly numbered = computed(() => withoutHeadings(this.all(), this.headingOf));
  private readonly numbers = computed(
    () => new Map(this.numbered().map(({ id }, index) => [id, index + 1] as const)),
  );
  private readonly shown = signal<readonly Signal<Channels>[]>([]);

  /** By which the user can choose a channel, whatever part of the list is shown and in which order. */
  numberOf({ id }: M3uChannel): number | undefined {
    return this.numbers().get(id);
  }

  /** The page shows these channels below each other, as long as the caller lives. */
  follow(channels: Signal<Channels>): void {
    this.shown.update((lists) => [...lists, channels]);
    inject(DestroyRef).onDestroy(() =>
      this.shown.update((lists) => lists.filter((list) => list !== channels)),
    );
  }

  /** Those among which the user sees a channel. There may be another list over the picture. */
  around({ id }: M3uChannel): Channels | undefined {
    return this.shown()
      .map((channels) => channels())
      .findLast((channels) => channels.some((channel) => channel.id === id));
  }
}
