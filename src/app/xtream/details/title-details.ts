import { computed, inject, resource, type Signal } from '@angular/core';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import { redactForLog } from '~common/text/redaction';
import { DataService } from '~/core/data/data.service';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { translateHostText } from '~/core/locale/host-text';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { hasSameContent } from '~/core/same-content';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { XtreamStore } from '../store/xtream.store';

export interface XtreamTitleDetails<Answer> {
  /** As the provider describes the title, then with what the metadata service adds. Undefined until it has answered. */
  details: Signal<Answer | undefined>;
  /** Why the provider gave none. */
  errorMessage: Signal<string | undefined>;
  /** Asks once more. */
  reload(): void;
}

/** The details of a title of the open source. Answers for another title or source than the current one are dropped. */
export function createXtreamTitleDetails<
  Info extends { name?: string | null },
  Answer extends { info?: Info },
>({
  xtreamId,
  otherName,
  ask,
  enrich,
}: {
  xtreamId: () => number;
  /** By this the metadata service finds a title that its provider describes without a name, or not at all. */
  otherName: (answer: Answer) => string;
  ask: (credentials: XtreamCredentials, xtreamId: number) => Promise<Answer>;
  /** Answers the details with those of the metadata service, or nothing when that does not know the title. */
  enrich: (info: Info, metadata: TmdbEnrichmentService) => Promise<Info | null>;
}): XtreamTitleDetails<Answer> {
  const store = inject(XtreamStore);
  const data = inject(DataService);
  const metadata = inject(TmdbEnrichmentService);
  const translate = injectTranslator();
  const logger = createLogger('XtreamTitleDetails');

  const provided = resource({
    // The record changes with the login.
    params: () => (store.currentPlaylist() && xtreamId() > 0 ? { xtreamId: xtreamId() } : undefined),
    loader: async ({ params }) => {
      const credentials = store.credentials();
      if (!credentials) throw new Error('The source has no login');
      try {
        return await ask(credentials, params.xtreamId);
      } catch (error) {
        logger.error('Error fetching the details of a title', error);
        throw error;
      }
    },
  });
  const answer = computed(() => (provided.hasValue() ? provided.value() : undefined));
  const described = computed(
    () => {
      const found = answer();
      if (!found) return undefined;
      return found.info?.name ? found.info : { ...found.info, name: otherName(found) || undefined };
    },
    // The catalogue may come later, and again.
    { equal: hasSameContent },
  );
  const enriched = resource({
    params: () => (metadata.isEnabled() ? described() : undefined),
    loader: ({ params: info }) => enrich(info as Info, metadata),
  });

  return {
    details: computed(() => {
      const info = enriched.hasValue() ? enriched.value() : null;
      const found = answer();
      return found && info ? { ...found, info } : found;
    }),
    errorMessage: computed(() => {
      const error = provided.error();
      return (
        error &&
        redactForLog(
          translateHostText(error.message, translate) || translate('PORTALS.ERROR_VIEW.UNKNOWN_ERROR.TITLE'),
        )
      );
    }),
    reload: async () => {
      await requestConnectivityGuardReset(data, store.credentials()?.serverUrl);
      provided.reload();
    },
  };
}
