/*
 * Adds to the store of the open source its lists, the progress of their import and the reason why
 * a page has none. The first call that opens or retries creates one `XtreamSourceContent`, which
 * does the loading and writes its results back through `patchState`. The computed signals derive
 * from that state what pages read, with locked content taken out. `resetContent` must come between
 * two sources or logins, since the object keeps the playlist id and credentials it was made with.
 * A new version of the parental lock reloads the lists.
 */
import { computed, effect, inject, type Signal, untracked } from '@angular/core';
import {
  patchState,
  signalStoreFeature,
  type,
  withComputed,
  withHooks,
  withMethods,
  withState,
} from '@ngrx/signals';
import { Store } from '@ngrx/store';
import type { XtreamPortalStatus } from '~common/portals/xtream-answers';
import type { CatalogListing, XtreamPlaylistRecord } from '~common/portals/xtream-records';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { DataService } from '~/core/data/data.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { categoryTypeOf, type XtreamSection } from '~/playlists/xtream/sections';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { type ShownContent, withoutLockedContent } from '../storage/withheld-items';
import { blockReasonTexts } from './block-reason-text';
import {
  blockReasonOf,
  INITIAL_CONTENT_STATE,
  isWaitingForImport,
  shownProgress,
  type XtreamContentLoadState,
  type XtreamContentScope,
} from './content-state';
import { XtreamRefreshRequests } from './refresh-requests';
import { XtreamSourceContent } from './source-content';

/** What stands before this feature in a store. */
interface OpenSource {
  state: { currentPlaylist: XtreamPlaylistRecord | null };
  props: { portalStatus: Signal<XtreamPortalStatus> };
  methods: {
    checkPortalStatus(): Promise<void>;
    getSettledPortalStatus(): Promise<XtreamPortalStatus>;
  };
}

/** The categories and titles of the open source, their import, and what keeps them from being shown. */
export function withContent() {
  return signalStoreFeature(
    type<OpenSource>(),
    withState(INITIAL_CONTENT_STATE),
    withComputed(({ sections, contentScope, importProgress, currentPlaylist }) => {
      const lock = inject(ParentalLockService);
      // What the lock withholds goes at once; reading the lists again takes a moment.
      const shown = (section: XtreamSection): Signal<ShownContent> => {
        const content = computed(() => sections()[section]);
        // The lock is applied when the list is read, so the content in the state itself is not
        // changed by it.
        return computed(() =>
          withoutLockedContent(content(), lock, currentPlaylist()?.id ?? '', categoryTypeOf(section)),
        );
      };
      const lists = { live: shown('live'), vod: shown('vod'), series: shown('series') };
      // Reads all three signals, so whatever is computed from it runs again when one of them
      // changes. The selectors below pick single values, which keeps their readers still while
      // those values stay equal.
      const state = () => ({
        sections: sections(),
        contentScope: contentScope(),
        importProgress: importProgress(),
      });
      const isWaiting = computed(() => isWaitingForImport(state()));
      const progress = computed(() => shownProgress(state()));
      return {
        liveCategories: computed(() => lists.live().categories),
        vodCategories: computed(() => lists.vod().categories),
        liveStreams: computed(() => lists.live().titles),
        vodStreams: computed(() => lists.vod().titles),
        serialStreams: computed(() => lists.series().titles),
        getCategoriesByType: computed(() => (section: XtreamSection) => lists[section]().categories),
        getContentByType: computed(() => (section: XtreamSection) => lists[section]().titles),
        contentLoadStateByType: computed(() => {
          // Taken from the state and not from the locked lists: a list emptied by the lock is
          // still `ready`.
          const { live, vod, series } = sections();
          return { live: live.loadState, vod: vod.loadState, series: series.loadState } satisfies Record<
            XtreamSection,
            XtreamContentLoadState
          >;
        }),
        /** Why the page has nothing to show. */
        contentInitBlockReason: computed(() => blockReasonOf(state())),
        /** Also while older lists are shown. */
        isImporting: computed(() => importProgress() !== null),
        /** Only while the page has to wait for it. */
        activeImportSessionId: computed(() => (isWaiting() ? (importProgress()?.id ?? null) : null)),
        isCancellingImport: computed(() => importProgress()?.isCancelling ?? false),
        currentImportPhase: computed(() => progress()?.phase ?? null),
        activeImportContentType: computed(() => progress()?.section ?? null),
        activeImportCurrentCount: computed(() => progress()?.done ?? 0),
        activeImportTotalCount: computed(() => progress()?.total ?? 0),
      };
    }),
    withMethods((store) => {
      const dataSource = inject(XtreamDataSource);
      const refreshRequests = inject(XtreamRefreshRequests);
      const data = inject(DataService);
      const notices = inject(NoticesService);
      const playlists = inject(Store);
      const translate = injectTranslator();
      let content: XtreamSourceContent | undefined;

      // Returns the same object until a reset, even if the current playlist has changed since.
      // Without a playlist or credentials it gives undefined, so opening and retrying do nothing,
      // and a later call tries again.
      const open = (): XtreamSourceContent | undefined => {
        const playlist = store.currentPlaylist();
        if (content || !playlist) return content;
        const credentials = xtreamAccountOf(playlist);
        if (!credentials) return undefined;
        return (content = new XtreamSourceContent({
          source: { playlistId: playlist.id, credentials },
          dataSource,
          refreshRequests,
          accountStatus: () => store.getSettledPortalStatus(),
          // Called without a failure when the refresh went well. Only then does the playlist get a
          // new update date; a failure leaves the date alone and stays on screen longer, with its
          // reason.
          onRefreshed: (failure) => {
            if (!failure) {
              const refreshed = { _id: playlist.id, updateDate: Date.now() };
              playlists.dispatch(PlaylistActions.updatePlaylistMeta({ playlist: refreshed }));
              notices.show('HOME.PLAYLISTS.REFRESH_SUCCESS', { duration: 2000 });
              return;
            }
            notices.show('HOME.PLAYLISTS.REFRESH_XTREAM_FAILED', {
              params: { reason: blockReasonTexts(failure, translate).description },
              action: 'CLOSE',
              duration: 10_000,
              error: true,
            });
          },
          state: () => ({
            sections: store.sections(),
            contentScope: store.contentScope(),
            importProgress: store.importProgress(),
          }),
          // The update is a function of the current state, so a change that arrives late builds on
          // what is there by then and not on an older copy.
          change: (update) => patchState(store, update),
        }));
      };
      /** The server may be back: then it is asked for what it could not give. */
      const askAgain = async (): Promise<void> => {
        await store.checkPortalStatus();
        // Both must hold: a page blocked as `expired` is not fetched again because the server
        // answers, and an `unavailable` one waits until the status is `active`. The check is
        // awaited first, as it may change the status.
        const isBack = store.portalStatus() === 'active' && store.contentInitBlockReason() === 'unavailable';
        if (isBack) await content?.retry();
      };
      return {
        /**
         * Shows the lists that a page needs, the beginning of its `listing` first, and imports what is missing. Resolves
         * when they are there or on their way; may be called at each navigation.
         */
        async openContent(scope: XtreamContentScope | null, listing?: CatalogListing): Promise<void> {
          // `untracked` keeps an effect that calls this from depending on the portal status. The
          // check is not awaited, so lists that are already kept need not wait for the server.
          if (untracked(store.portalStatus) === 'unavailable') void askAgain();
          await open()?.open(scope, listing);
        },
        async retryContentInitialization(): Promise<void> {
          // Awaited so that the requests of the retry come after the reset. The status check runs
          // beside the retry and does not hold it up.
          await requestConnectivityGuardReset(data, store.currentPlaylist()?.serverUrl);
          void store.checkPortalStatus();
          await open()?.retry();
        },
        cancelImport(): void {
          // Uses the existing object instead of `open()`: where none was made, no import is
          // running, and none should be created just to be stopped.
          content?.cancelImport();
        },
        async reloadCategories(): Promise<void> {
          await content?.reloadCategories();
        },
        async reloadContent(): Promise<void> {
          await content?.reload();
        },
        /** For another source, or the same one with another login or a refreshed catalogue. */
        resetContent(): void {
          // The old object is ended before the state is cleared; otherwise an answer still on its
          // way could write the former source's lists into the fresh state.
          content?.end();
          content = undefined;
          patchState(store, INITIAL_CONTENT_STATE);
        },
      };
    }),
    withHooks((store) => {
      const lock = inject(ParentalLockService);
      return {
        onInit() {
          effect(() => {
            // Read only to make the effect depend on it. The effect also runs once at the start,
            // where the reload does nothing if no content has been opened. `untracked` keeps the
            // signals read by the reload from triggering it again.
            lock.version();
            untracked(() => void store.reloadContent());
          });
        },
        onDestroy: () => store.resetContent(),
      };
    }),
  );
}
