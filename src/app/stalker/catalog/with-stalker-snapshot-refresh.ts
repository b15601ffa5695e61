import { signalStoreFeature, type, withMethods } from '@ngrx/signals';
import { readEpisodeNumbers } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import { createLogger } from '~/core/logging/logger';
import { toStalkerCatalogItem } from '../items/stalker-catalog-items';
import { stalkerItemId } from '../items/stalker-ids';
import type { StalkerCatalogItem } from '../items/stalker-records';
import { ALL_CATEGORIES } from './stalker-categories';
import { contentPageRequest } from './stalker-content-page';
import { StalkerListing } from './stalker-listing';

/** A title that is found at all is among the first of its name. */
const MOST_PAGES = 5;

interface OpenPortal {
  state: { selectedItem: StalkerCatalogItem | undefined };
  methods: {
    askPortal(params: Record<string, string>): Promise<unknown>;
    setSelectedItem(item: StalkerCatalogItem | undefined): void;
  };
}

/** Reads a stored series again that knows its episodes by their numbers: the portal may have more of them by now. */
export function withStalkerSnapshotRefresh() {
  return signalStoreFeature(
    { state: type<OpenPortal['state']>(), methods: type<OpenPortal['methods']>() },
    withMethods((store) => {
      const logger = createLogger('withStalkerSnapshotRefresh');

      /** A portal gives no item by its id, only lists. */
      const find = async (
        id: string,
        category: string,
        title: string,
      ): Promise<StalkerCatalogItem | null> => {
        const list = new StalkerListing(
          (page) => store.askPortal(contentPageRequest('vod', category, title, page)),
          (row) => row,
        );
        for (let page = 1; page <= MOST_PAGES && list.hasMore(); page += 1) {
          await list.readOn();
          if (list.error()) throw list.error();
          const found = list.rows().find((row) => stalkerItemId(row['id'], row['stream_id']) === id);
          if (found) return toStalkerCatalogItem(found);
        }
        return category === ALL_CATEGORIES ? null : find(id, ALL_CATEGORIES, title);
      };

      return {
        /** Never rejects: what is stored stays when the portal doesn't have it. */
        async refreshEmbeddedSeriesSelection(): Promise<void> {
          const item = store.selectedItem();
          const numbers = readEpisodeNumbers(item?.['series']);
          const title = item?.info.name;
          if (!item?.id || numbers.length === 0 || !title) return;
          const category = toTrimmedString(item.category_id);
          try {
            const found = await find(item.id, /^\d+$/.test(category) ? category : ALL_CATEGORIES, title);
            const isOpen = store.selectedItem()?.id === item.id;
            const isSame = String(readEpisodeNumbers(found?.['series'])) === String(numbers);
            if (found && isOpen && !isSame) store.setSelectedItem(found);
          } catch (error) {
            logger.debug('Embedded-series snapshot refresh failed', error);
          }
        },
      };
    }),
  );
}
