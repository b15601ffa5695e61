/*
 * Brings downloads and recordings together on one page, for a single source or for all. Route,
 * search text and chosen category form a shared view, from which two page models are computed;
 * queue, cards, counts and categories derive from those models. Actions from the template are
 * sorted by kind and handed to the matching action service, whose pending ids flow back to mark
 * busy rows. The categories are published to a navigation service, which also supplies the chosen
 * one. Both lists are loaded on creation, and recordings are loaded again at intervals while one
 * is running.
 */
import { Component, computed, DestroyRef, effect, inject } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { ActivatedRoute, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import type { DownloadItem } from '~common/downloads/download';
import type { RecordingItem } from '~common/downloads/recording';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { injectTranslator } from '~/core/locale/translator';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { RecordingsService } from '~/library/downloads/recordings.service';
import { CollectionCategories } from '~/navigation/collection-categories.service';
import { routeParamSignal, routeQueryParamSignal } from '~/navigation/route-signals';
import { selectAllPlaylists, selectAllPlaylistsLoaded } from '~/playlists/store/playlist.selectors';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { DownloadActionsService, type DownloadActionType } from './actions/download-actions.service';
import { RecordingActionsService, type RecordingActionType } from './actions/recording-actions.service';
import { DownloadsHeaderComponent } from './downloads-header.component';
import { toDownloadCard } from './finished/download-cards';
import { DownloadedSeriesDialogComponent } from './finished/downloaded-series-dialog.component';
import { ItemQueueComponent, type QueueSection } from './items/item-queue.component';
import { ItemWallComponent } from './items/item-wall.component';
import type { DownloadLibraryEntity } from './listing/download-library-entities';
import { buildDownloadCategories, normalizeDownloadsFilter } from './listing/downloads-filter';
import { buildDownloadsPageModel, type DownloadsPageRow } from './listing/downloads-page-model';
import { buildRecordingsPageModel } from './listing/recordings-page-model';
import { downloadKey, toDownloadQueueRow } from './queue/download-queue-rows';
import { recordingKey, toRecordingCard, toRecordingQueueRow } from './recordings/listed-recording';
import { DownloadSourceNavigationService } from './source/download-source-navigation.service';

const RECORDINGS_POLL_INTERVAL_MS = 15_000;

interface DownloadAction {
  type: DownloadActionType;
  item: DownloadItem;
}

interface RecordingAction {
  /**
   * 'open-detail' is handled by this component and never reaches the recording service, whose own
   * type does not know it.
   */
  type: RecordingActionType | 'open-detail';
  item: RecordingItem;
}

type QueueAction = DownloadAction | RecordingAction;

/**
 * Goes by the presence of the key, not its value, so a recording must carry startedAt and a
 * download must not.
 */
const isRecording = (item: QueueAction['item']): item is RecordingItem => 'startedAt' in item;
/**
 * Narrows the whole action. A check on the nested item alone would not tell TypeScript that `type`
 * belongs to the same kind.
 */
const isOfRecording = (action: QueueAction): action is RecordingAction => isRecording(action.item);

/** The downloads and recordings of one source, or of all. */
@Component({
  selector: 'app-downloads',
  templateUrl: './downloads.component.html',
  styleUrl: './downloads.component.scss',
  host: { role: 'region', 'aria-labelledby': 'downloads-title', 'data-scroll-place': 'page' },
  providers: [DownloadActionsService, DownloadSourceNavigationService, RecordingActionsService],
  imports: [
    AmountPipe,
    DownloadsHeaderComponent,
    EmptyStateComponent,
    IllustratedMessageComponent,
    ItemQueueComponent,
    ItemWallComponent,
    TranslatePipe,
  ],
})
export class DownloadsComponent {
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly dialogs = inject(MatDialog);
  private readonly sources = inject(DownloadSourceNavigationService);
  private readonly translate = injectTranslator();
  protected readonly kinds = inject(CollectionCategories);
  private readonly recordings = inject(RecordingsService);
  protected readonly downloads = inject(DownloadsService);
  /**
   * This service and the one for recordings are provided by the component, so each page gets its
   * own instances.
   */
  protected readonly actions = inject(DownloadActionsService);
  protected readonly recordingActions = inject(RecordingActionsService);

  private readonly playlistId = routeParamSignal(this.route, 'id');
  /**
   * Trimmed, so that a search of nothing but spaces equals no search.
   */
  private readonly searchTerm = routeQueryParamSignal(this.route, 'q', (text) => text?.trim() ?? '');
  private readonly store = inject(Store);
  private readonly listed = this.store.selectSignal(selectAllPlaylists);
  private readonly isListed = this.store.selectSignal(selectAllPlaylistsLoaded);
  /**
   * Undefined until the store has loaded the playlists. This keeps "not known yet" apart from
   * "there are none", which isLoading relies on.
   */
  protected readonly playlists = computed(() => (this.isListed() ? this.listed() : undefined));
  protected readonly filter = computed(() => normalizeDownloadsFilter(this.kinds.chosenId()));

  /**
   * The part both models have in common, so that downloads and recordings are narrowed by the same
   * source, category and search. An empty id becomes undefined, which stands for all sources.
   */
  private readonly view = computed(() => ({
    scopePlaylistId: this.playlistId() || undefined,
    filter: this.filter(),
    searchTerm: this.searchTerm(),
  }));
  protected readonly model = computed(() =>
    buildDownloadsPageModel({
      ...this.view(),
      downloads: this.downloads.downloads(),
      playlists: this.playlists() ?? [],
    }),
  );
  protected readonly recordingModel = computed(() =>
    buildRecordingsPageModel({ ...this.view(), recordings: this.recordings.recordings() }),
  );

  /**
   * All three sections are returned even when they have no rows. The last one mixes both kinds,
   * recordings first.
   */
  protected readonly queue = computed((): QueueSection<QueueAction['item'], QueueAction['type']>[] => {
    const [downloads, recordings] = [this.model(), this.recordingModel()];
    const toRow = (row: DownloadsPageRow) =>
      toDownloadQueueRow(row, (item) => this.downloads.progressOf(item));
    return [
      {
        id: 'recordings-active-heading',
        title: 'DOWNLOADS.RECORDING_NOW',
        rows: recordings.active.map(toRecordingQueueRow),
      },
      {
        id: 'downloads-active-heading',
        title: 'DOWNLOADS.DOWNLOADING_NOW',
        rows: downloads.active.map(toRow),
      },
      {
        id: 'attention-heading',
        title: 'DOWNLOADS.NEEDS_ATTENTION',
        rows: [...recordings.attention.map(toRecordingQueueRow), ...downloads.attention.map(toRow)],
      },
    ];
  });
  /**
   * Ids are turned into row keys by kind before the two sets are merged, as a bare id would not
   * say whether a download or a recording is busy.
   */
  protected readonly pendingRows = computed(
    () =>
      new Set([
        ...[...this.actions.pendingIds()].map(downloadKey),
        ...[...this.recordingActions.pendingIds()].map(recordingKey),
      ]),
  );
  protected readonly library = computed(() =>
    this.model().library.map((entity) => toDownloadCard(entity, this.translate)),
  );
  protected readonly recordingLibrary = computed(() =>
    this.recordingModel().library.map((row) => toRecordingCard(row, this.translate)),
  );

  private readonly hasRunningRecording = computed(() => this.recordingModel().active.length > 0);
  /**
   * Running recordings count as active too: two active downloads and one recording give 3.
   */
  protected readonly activeCount = computed(
    () => this.model().activeCount + this.recordingModel().active.length,
  );
  protected readonly categories = computed(() => {
    const { count, active } = this.recordingModel();
    // Nobody looks for them before there are any.
    const recordings = this.recordings.hasRecordings() ? { count, running: active.length } : undefined;
    return buildDownloadCategories(this.model().counts, recordings, this.translate);
  });
  protected readonly hasScoped = computed(
    () => this.model().scopedItems.length > 0 || this.recordingModel().count > 0,
  );
  protected readonly hasVisible = computed(() =>
    [this.model(), this.recordingModel()].some(
      ({ active, attention, library }) => active.length + attention.length + library.length > 0,
    ),
  );
  /**
   * Entries already at hand for this source keep the page visible during a reload. With none, it
   * counts as loading until the first load is done and again during each later one. Unknown
   * playlists count as loading in any case.
   */
  protected readonly isLoading = computed(
    () =>
      !this.playlists() ||
      (!this.hasScoped() && (!this.downloads.hasLoadedDownloads() || this.downloads.isLoadingDownloads())),
  );

  constructor() {
    // Runs again whenever counts or texts change, so the navigation shows current categories.
    effect(() => this.kinds.shown.set(this.categories()));
    // The service is not provided by this component, so the categories would otherwise remain
    // after the page is gone.
    inject(DestroyRef).onDestroy(() => this.kinds.shown.set([]));
    void this.downloads.loadDownloads();
    void this.recordings.loadRecordings();
    // The host tells when a recording ends, not how large it is by now.
    effect((onCleanup) => {
      // Depends on a computed boolean, not on the list itself, so the new list from each poll does
      // not restart the timer. The timer starts with the first running recording and is cleared
      // when the last one ends or the page is destroyed.
      if (!this.hasRunningRecording()) return;
      const timer = setInterval(() => void this.recordings.loadRecordings(), RECORDINGS_POLL_INTERVAL_MS);
      onCleanup(() => clearInterval(timer));
    });
  }

  protected goTo(page: 'sources' | 'dashboard'): void {
    void this.router.navigate(['/workspace', page]);
  }

  protected clearFinished(): void {
    // The empty id of the page for all sources is passed as undefined, the form in which
    // clearFinished takes "no source".
    this.actions.clearFinished(this.playlistId() || undefined);
  }

  protected runLibraryAction(action: {
    type: DownloadActionType | 'open-episodes';
    item: DownloadLibraryEntity;
  }): void {
    const { type, item: entity } = action;
    // A series opens its dialog whatever the action type is. For the rest, the test on
    // 'open-episodes' leaves only types the action service accepts.
    if (entity.kind === 'series') this.openDownloadedSeries(entity);
    else if (type !== 'open-episodes') void this.actions.run({ type, item: entity.item });
  }

  protected runQueueAction(action: QueueAction): void {
    if (isOfRecording(action)) this.runRecordingAction(action);
    else void this.actions.run(action);
  }

  protected openQueued(item: QueueAction['item']): void {
    if (isRecording(item)) this.openRecordingDetail(item);
    else void this.openInLibrary(item);
  }

  protected runRecordingAction(action: RecordingAction): void {
    const { type, item } = action;
    if (type === 'open-detail') this.openRecordingDetail(item);
    else void this.recordingActions.run({ type, item });
  }

  /** Programmes have no page of their own. */
  protected openFinished(entity: DownloadLibraryEntity): void {
    // The detail route takes the id of one download, so a series is opened through its
    // representative.
    const item = entity.kind === 'series' ? entity.representative : entity.item;
    if (entity.kind === 'catchup') void this.actions.run({ type: 'play', item });
    else void this.router.navigate([item.id], { relativeTo: this.route });
  }

  protected openRecordingDetail({ id }: RecordingItem): void {
    // An absolute path, so the address is the same whether or not the page is limited to a source.
    void this.router.navigate(['/workspace/downloads/recording', id]);
  }

  private async openInLibrary(item: DownloadItem): Promise<void> {
    const playlistIds = new Set(this.playlists()?.map(({ _id }) => _id));
    // There are three ways to end without opening: an unknown source gives a notice, an item that
    // cannot be opened there gives nothing, and an attempt that fails gives the action error.
    if (!playlistIds.has(item.playlistId)) {
      this.actions.showMessage('DOWNLOADS.SOURCE_PLAYLIST_MISSING', 3000);
    } else if (this.sources.canOpen(item, playlistIds) && !(await this.sources.open(item))) {
      this.actions.showActionError();
    }
  }

  protected openDownloadedSeries(series: DownloadLibraryEntity): void {
    if (series.kind !== 'series') return;
    // Looks the series up by key in the current model instead of using the entity passed in, so
    // the open dialog follows later changes such as a removed episode. A series that has left the
    // model gives an empty list.
    const members = computed(() => {
      const card = this.model().library.find(({ key }) => key === series.key);
      return card?.kind === 'series' ? card.members : [];
    });
    const dialog = this.dialogs.open(DownloadedSeriesDialogComponent, {
      data: series,
      width: 'min(720px, calc(100vw - 32px))',
      maxWidth: 'min(720px, calc(100vw - 32px))',
      maxHeight: 'min(760px, calc(100vh - 32px))',
    });
    // The signals themselves are passed here and below, not their present values; a value read now
    // would never change in the dialog.
    dialog.componentRef?.setInput('members', members);
    dialog.componentRef?.setInput('pendingIds', this.actions.pendingIds);
    // Goes through the page's own action service, so an episode busy in the dialog is pending on
    // the page as well.
    dialog.componentInstance.itemAction.subscribe((action) => void this.actions.run(action));
  }
}
