/*
 * Builds a route guard that lets a page open at once unless the parental lock could concern it. It
 * first rules out the cheap cases, then looks up the place of the category and of the title in the
 * local data, and asks the provider only for a title not found there. A place that stays unknown
 * counts as locked. The user then unlocks it or is sent to the start of the section.
 */
import { inject } from '@angular/core';
import { type ActivatedRouteSnapshot, type CanActivateFn, Router } from '@angular/router';
import { toXtreamContentItem } from '~common/portals/xtream-content-item';
import type { ContentType } from '~common/portals/xtream-records';
import { isLockedLibraryItem } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { categoryTypeOf, contentTypeOf, type XtreamSection } from '~/playlists/xtream/sections';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource, type XtreamPlace } from '~/playlists/xtream/xtream-data-source';
import { XtreamStore } from '../store/xtream.store';
import { XtreamSourceOpener } from './xtream-source-opener.service';

/** Asks for the PIN before a locked category opens, or a title of one, whatever category its address names. */
export function xtreamCategoryLockGuard(section: XtreamSection): CanActivateFn {
  return async (route) => {
    // All injections, those inside createPlaceFinder too, have to happen before the first await,
    // because the injection context ends there.
    const lock = inject(ParentalLockService);
    const router = inject(Router);
    const dataSource = inject(XtreamDataSource);
    const askProvider = createPlaceFinder();
    // The lock's state is read only after this has finished.
    await lock.initialize();
    const playlistId = sourceOf(route);
    if (!lock.active() || !playlistId) return true;
    // When nothing of this type is locked in the source, no place has to be looked up and no
    // provider asked.
    const mayBeLocked =
      lock.withholdsEverything() || lock.lockedXtreamIds(playlistId, categoryTypeOf(section)).length > 0;
    if (!mayBeLocked) return true;

    const type = contentTypeOf(section);
    // A missing parameter becomes 0 and a text becomes NaN; neither is above 0, so that check is
    // skipped.
    const categoryId = Number(route.paramMap.get('categoryId'));
    const titleId = Number(route.paramMap.get('titleId'));
    // Null means that the place could not be found, and then the PIN is asked for.
    const isLocked = (place: XtreamPlace | null): boolean => !place || isLockedLibraryItem(lock, place);
    // 0 stands for titles without a category, which nobody can lock.
    const mustAsk =
      (categoryId > 0 && isLocked(await dataSource.placeOf(playlistId, { type, category_id: categoryId }))) ||
      (titleId > 0 &&
        isLocked(
          (await dataSource.findPlace(playlistId, type, titleId)) ??
            (await askProvider(playlistId, type, titleId)),
        ));
    // A locked category already settles the question, so its title is not looked up. An address
    // with an open category 7 and a title 42 that belongs to a locked one still leads to the PIN.
    // Declining gives a redirect, not a bare false.
    return (
      !mustAsk ||
      (await lock.requestUnlock()) ||
      router.createUrlTree(['/workspace', 'xtreams', playlistId, section])
    );
  };
}

/** Finds the categories of a title whose catalogue is still to come; null where its provider doesn't tell them. */
function createPlaceFinder() {
  const opener = inject(XtreamSourceOpener);
  const store = inject(XtreamStore);
  const api = inject(XtreamApiService);
  return async (playlistId: string, type: ContentType, titleId: number): Promise<XtreamPlace | null> => {
    // Puts the source into the store, since its credentials are read from there on the next line.
    // Opening doesn't reject, so a failure shows as missing credentials.
    await opener.open(playlistId);
    const account = store.credentials();
    // Channels have no details request here, so their place stays unknown and the guard treats
    // them as locked.
    if (!account || type === 'live') return null;
    const options = { suppressErrorLog: true };
    const details = await (
      type === 'movie'
        ? api.getVodInfo(account, titleId, options).then(({ movie_data }) => movie_data)
        : api.getSeriesInfo(account, titleId, options).then(({ info }) => info)
    ).catch(() => null);
    const { category_id, more_categories: moreCategoryIds } = toXtreamContentItem(details, type);
    // An empty text would become 0 here, which looks like a real id, so the text itself is
    // compared below.
    const providerCategoryId = Number(category_id);
    return category_id === ''
      ? null
      : { source: 'xtream', playlistId, type, providerCategoryId, moreCategoryIds };
  };
}

/**
 * Searches from the root downwards, because the id of the source may belong to a parent route
 * rather than to the guarded one.
 */
function sourceOf({ pathFromRoot }: ActivatedRouteSnapshot): string | undefined {
  return (
    pathFromRoot.map(({ paramMap }) => paramMap.get('id')).find((id) => id !== null && id !== '') ?? undefined
  );
}
