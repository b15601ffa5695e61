import { computed, inject, InjectionToken, linkedSignal, resource, type Signal } from '@angular/core';
import { buildXtreamItemLink } from '~/library/links/source-links';
import { findTitleMatches, indexTitleMatches } from '~/library/matching/title-match-index';
import { TitleMatchService } from '~/library/matching/title-match.service';
import type { TmdbMediaType } from '~/library/metadata/tmdb-records';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { HistoryEntry } from '~/navigation/history-entry';
import type { DiscoverLink } from './discover-navigator';

/** A film or series of the metadata service. */
export interface SoughtTitle {
  tmdbId: number;
  mediaType: TmdbMediaType;
  title: string;
  originalTitle?: string | null;
  year: number | null;
  posterUrl: string | null;
  /** What the person on the page played in it or did for it. */
  character?: string | null;
  crewJob?: 'Director' | 'Creator' | null;
}

export interface TitleResultItem extends SoughtTitle, DiscoverLink {
  /** Whether the link leads to the title itself; else it leads to a search for it. */
  available: boolean;
  /** What is handed over with the address. */
  state?: Record<string, unknown>;
  /** The source that has it, where all are looked through. */
  availableIn?: string;
}

/** `portal` is the open source, `global` are all. */
export type TitleScope = 'portal' | 'global';

/** The open source, as discover and actor pages know it. */
export interface PortalTitles {
  /** Its address. */
  readonly root: Signal<readonly string[]>;
  /** Whether its films and series are still on their way. */
  readonly isLoading: Signal<boolean>;
  /** Tells where titles are in it, and follows its lists. Absent where nobody can tell. */
  finderOf?(titles: readonly SoughtTitle[]): (title: SoughtTitle) => DiscoverLink['link'] | null;
}

/** Given by the route. */
export const PORTAL_TITLES = new InjectionToken<PortalTitles>('PORTAL_TITLES');

export interface TitleMatches {
  /** Whether other sources can be looked through. */
  readonly canSearchAll: boolean;
  /** Whether it can be told which titles the sources of the scope have. */
  readonly isAvailabilityKnown: Signal<boolean>;
  readonly scope: Signal<TitleScope>;
  readonly isMatching: Signal<boolean>;
  readonly items: Signal<readonly TitleResultItem[]>;
  setScope(scope: TitleScope): void;
}

/** Says which titles of the metadata service the user can watch, and where. */
export function createTitleMatches(titles: Signal<readonly SoughtTitle[]>): TitleMatches {
  const portal = inject(PORTAL_TITLES);
  const service = inject(TitleMatchService);
  const lock = inject(ParentalLockService);
  const entry = inject(HistoryEntry);
  const scope = computed((): TitleScope => (entry.state()['titleScope'] === 'global' ? 'global' : 'portal'));

  // What was found for these titles stays while the user looks at the open source alone.
  const wanted = linkedSignal<{ titles: readonly SoughtTitle[]; isWanted: boolean }, readonly SoughtTitle[]>({
    source: () => ({ titles: titles(), isWanted: scope() === 'global' }),
    computation: ({ titles, isWanted }, previous) =>
      isWanted || previous?.value === titles ? titles : NOTHING,
  });
  const matches = resource({
    params: () => (wanted().length > 0 && !lock.withholdsEverything() ? wanted() : undefined),
    loader: ({ params }) => service.matchTitles(params),
  });
  const index = computed(() =>
    indexTitleMatches(service.visibleMatches(matches.hasValue() ? matches.value() : [])),
  );
  const findInPortal = computed(() => portal.finderOf?.(titles()));

  const find = (title: SoughtTitle): Pick<TitleResultItem, 'link' | 'availableIn'> | null => {
    if (scope() === 'portal') {
      const link = findInPortal()?.(title);
      return link ? { link } : null;
    }
    const type = title.mediaType === 'movie' ? 'movie' : 'series';
    const [match] = findTitleMatches(title, type, index());
    return (
      match && {
        link: buildXtreamItemLink({ ...match, itemId: match.xtreamId }).link,
        availableIn: match.playlistName,
      }
    );
  };
  return {
    canSearchAll: service.isAvailable,
    isAvailabilityKnown: computed(() => scope() === 'global' || findInPortal() !== undefined),
    scope,
    isMatching: computed(() => scope() === 'global' && matches.isLoading()),
    items: computed(() =>
      titles().map((title) => {
        const found = find(title);
        return found
          ? { ...title, available: true, ...found }
          : {
              ...title,
              available: false,
              link: [...portal.root(), 'search'],
              queryParams: { q: title.title },
              // Portals search films and series apart.
              state: { searchedType: title.mediaType === 'tv' ? 'series' : 'vod' },
            };
      }),
    ),
    setScope: (titleScope) => entry.replace({ titleScope }),
  };
}

const NOTHING: readonly SoughtTitle[] = [];
