import { computed, inject, linkedSignal, resource, type Signal } from '@angular/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { hasSameContent } from '~/core/same-content';
import type { XtreamTitleKey } from '../store/favorites.feature';
import { XtreamStore } from '../store/xtream.store';

type TitleCategories = Pick<XtreamContentRow, 'category_id' | 'more_categories'>;

interface NamedTitle {
  title: string;
  posterUrl?: string | null;
  backdropUrl?: string | null;
}

/** The film or series that an address names, as the open source lists it. */
export abstract class XtreamCatalogueTitle<Type extends 'movie' | 'series'> {
  protected readonly store = inject(XtreamStore);

  /** What its page calls it. */
  abstract readonly view: Signal<NamedTitle>;

  /** Names it for favourites and history. */
  readonly key = computed(
    (): XtreamTitleKey | null => {
      const [playlistId, xtreamId] = [this.store.playlistId(), this.xtreamId()];
      return playlistId && xtreamId > 0 ? { playlistId, type: this.type, xtreamId } : null;
    },
    { equal: hasSameContent },
  );
  /** Undefined until the catalogue has come, and for what the parental lock withholds. */
  readonly catalogItem = computed(() => this.store.findTitle(this.type, this.xtreamId()));
  /**
   * Those of the catalogue, else that of the address. They stay when the parental lock takes the entry away, for by them the
   * page learns that it has to close.
   */
  private readonly categories = linkedSignal<
    { key: XtreamTitleKey | null; listed?: TitleCategories },
    TitleCategories
  >({
    source: () => ({ key: this.key(), listed: this.catalogItem(), address: this.categoryId() }),
    computation: ({ key, listed }, previous) => {
      if (listed) return { category_id: listed.category_id, more_categories: listed.more_categories };
      const isSame = previous !== undefined && previous.source.key === key;
      return isSame ? previous.value : { category_id: this.categoryId() };
    },
  });
  /** As it is played, and kept in favourites and history. */
  readonly entry = computed(() => {
    const { title, posterUrl, backdropUrl } = this.view();
    return {
      type: this.type,
      xtream_id: this.xtreamId(),
      ...this.categories(),
      title,
      poster_url: posterUrl ?? '',
      backdrop_url: backdropUrl ?? undefined,
    };
  });
  private readonly located = resource({
    params: () => (this.key() ? this.entry() : undefined),
    loader: ({ params }) => this.store.placeOf(params),
  });
  /** By this the parental lock withholds it. */
  readonly place = computed(() => (this.located.hasValue() ? this.located.value() : null));

  constructor(
    private readonly type: Type,
    protected readonly xtreamId: Signal<number>,
    /** Of the address; the catalogue knows better. */
    protected readonly categoryId: Signal<string>,
  ) {}
}
