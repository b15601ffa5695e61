import { computed, linkedSignal, type Signal, untracked } from '@angular/core';
import type { ContentType } from '~common/portals/xtream-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';

const COLLECTION_TYPES = [
  { type: 'live', labelKey: 'PORTALS.LIVE_TV' },
  { type: 'movie', labelKey: 'PORTALS.MOVIES' },
  { type: 'series', labelKey: 'PORTALS.SERIES' },
] as const satisfies { type: ContentType; labelKey: string }[];

interface Options {
  items: Signal<readonly UnifiedCollectionItem[]>;
  /** A new value for each loaded list. */
  loaded: Signal<unknown>;
  /** The tab that the address's history entry or a link names; it counts when it changes. */
  wanted: Signal<ContentType | undefined>;
  /** Whether a channel plays. That keeps its tab, also without items. */
  isWatching: () => boolean;
}

/** The tabs of a collection. There is one for each type that has items. */
export class ContentTypeSelection {
  private readonly byType = computed((): Record<ContentType, readonly UnifiedCollectionItem[]> => {
    const items = this.options.items();
    const ofType = (wanted: ContentType) => items.filter(({ contentType }) => contentType === wanted);
    return { live: ofType('live'), movie: ofType('movie'), series: ofType('series') };
  });

  readonly available = computed(() => COLLECTION_TYPES.filter(({ type }) => this.byType()[type].length > 0));
  /** Goes over to another tab when a new list has none of this type; not when its last item is removed. */
  readonly selected = linkedSignal<{ loaded: unknown; wanted?: ContentType }, ContentType>({
    source: () => ({ loaded: this.options.loaded(), wanted: this.options.wanted() }),
    computation: ({ loaded, wanted }, previous) => {
      const isNews = previous === undefined || previous.source.wanted !== wanted;
      const type = (isNews && wanted) || previous?.value || 'live';
      return loaded ? untracked(() => this.withItems(type)) : type;
    },
  });
  readonly current = computed(() => this.byType()[this.selected()]);
  /** Whether the tab has something to show. */
  readonly isShown = computed(() => this.current().length > 0 || this.isInUse(this.selected()));
  readonly labelKey = computed(
    () => COLLECTION_TYPES.find(({ type }) => type === this.selected())?.labelKey ?? '',
  );

  constructor(private readonly options: Options) {}

  /** Leaves a tab that was cleared. */
  leaveEmpty(): void {
    this.selected.update((type) => this.withItems(type));
  }

  private isInUse(type: ContentType): boolean {
    return type === 'live' && this.options.isWatching();
  }

  private withItems(type: ContentType): ContentType {
    if (this.isInUse(type)) return type;
    const available = this.available();
    return available.some((other) => other.type === type) ? type : (available[0]?.type ?? type);
  }
}
