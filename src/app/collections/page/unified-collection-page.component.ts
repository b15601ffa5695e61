/*
 * Shows the favourites or the history and keeps list, scope, tab and open title in step. Mode,
 * source, kind and scope form one request, and an effect loads it when it changes, unless a title
 * is open or a clearing runs. The loaded items feed the tabs, and a playing channel keeps its tab
 * in turn. Tab and scope are also noted in the history entry, from which they are taken up again.
 * Changes to stored items pass through one helper that reports a failure and loads the list anew.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressBar } from '@angular/material/progress-bar';
import { MatTooltip } from '@angular/material/tooltip';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import type { SourceType } from '~common/playlists/playlist-kind';
import { DATED_LIST_ORDERS, SortChoice } from '~/core/sort-choice';
import { LabelDirective } from '~/widgets/label.directive';
import { SortMenuComponent } from '~/widgets/sort-menu.component';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { commandKey, followPageKeys } from '~/core/dom/keyboard';
import { createLogger } from '~/core/logging/logger';
import { hasSameContent } from '~/core/same-content';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import type { CollectionLoadRequest, UnifiedCollectionItem } from '~/library/collections/collection-item';
import { GlobalCollectionDataService } from '~/library/collections/global-collection-data.service';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { routeParamSignal, routeQueryParamSignal } from '~/navigation/route-signals';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';
import { ChannelListSkeletonComponent } from '~/widgets/channels/channel-list-skeleton.component';
import { ChoiceComponent } from '~/widgets/choice/choice.component';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { GlobalCollectionDetailHostComponent } from '../detail/global-collection-detail-host.component';
import { UnifiedLiveTabComponent } from '../live/unified-live-tab.component';
import { createClearCollectionAction } from './clear-collection';
import { CollectionEmptyStateComponent } from './collection-empty-state.component';
import { CollectionHistoryEntry } from './collection-history-entry';
import { COLLECTION_LABELS } from './collection-labels';
import { createCollectionScopeState } from './collection-scope-state';
import { ContentTypeSelection } from './content-type-selection';
import { UnifiedGridTabComponent } from './unified-grid-tab.component';

const SCOPES = [
  { value: 'playlist', labelKey: 'PORTALS.THIS_PLAYLIST', icon: 'playlist_play' },
  { value: 'all', labelKey: 'PORTALS.ALL_PLAYLISTS', icon: 'public' },
] as const;

/** The favourites or the history, of one source or of all. Channels play here, and titles open over the list. */
@Component({
  selector: 'app-unified-collection-page',
  templateUrl: './unified-collection-page.component.html',
  styleUrl: './unified-collection-page.component.scss',
  providers: [GlobalCollectionDataService],
  imports: [
    ChannelListSkeletonComponent,
    ChoiceComponent,
    CollectionEmptyStateComponent,
    EmptyStateComponent,
    GlobalCollectionDetailHostComponent,
    IllustratedMessageComponent,
    LabelDirective,
    MatButton,
    MatIcon,
    MatIconButton,
    MatProgressBar,
    MatTooltip,
    SortMenuComponent,
    TranslatePipe,
    UnifiedGridTabComponent,
    UnifiedLiveTabComponent,
  ],
})
export class UnifiedCollectionPageComponent {
  private readonly route = inject(ActivatedRoute);
  private readonly notices = inject(NoticesService);
  private readonly sidebar = inject(LiveSidebarStateService);
  private readonly playlists = inject(Store).selectSignal(selectAllPlaylists);
  private readonly logger = createLogger('UnifiedCollectionPage');
  protected readonly data = inject(GlobalCollectionDataService);
  protected readonly supportsEpg = inject(RuntimeService).supportsEpg;

  readonly mode = input.required<CollectionLoadRequest['mode']>();
  /** The source of `playlist`, and its kind. Without one it is that of the address, if that names any. */
  readonly playlistId = input<string | null>();
  readonly portalType = input<SourceType | null>();
  /** The page belongs to no source. */
  readonly isGlobal = input(false);

  private readonly routePlaylistId = routeParamSignal(this.route, 'id');
  /**
   * With || an empty id also gives way to that of the address, and at last to null.
   */
  protected readonly sourceId = computed(() => this.playlistId() || this.routePlaylistId() || null);
  protected readonly searchTerm = routeQueryParamSignal(this.route, 'q', (text) => text?.trim() ?? '');
  protected readonly labels = computed(() => COLLECTION_LABELS[this.mode()]);

  /**
   * Has to stand before `scope` and `title`, which take it over while the fields are being set up.
   */
  protected readonly entry = new CollectionHistoryEntry();
  protected readonly autoOpenItem = computed(() => this.entry.liveItem() ?? null);
  protected readonly scope = createCollectionScopeState({
    mode: this.mode,
    playlistId: this.sourceId,
    isGlobal: this.isGlobal,
    entry: this.entry,
  });
  protected readonly scopes = SCOPES;
  private readonly liveTab = viewChild(UnifiedLiveTabComponent);
  /** A channel plays on when it is taken off the list, but not when the page goes over to another source. */
  private readonly isWatching = computed(() => {
    const channel = this.liveTab()?.live.channel();
    // Goes by the request of the loaded list, not by the one wanted now. With scope 'playlist' and
    // source 'a', a channel of 'b' no longer counts; with 'all', or before any list is loaded,
    // every channel does.
    const { scope, playlistId } = this.data.loadedRequest() ?? {};
    return !!channel && (scope !== 'playlist' || channel.playlistId === playlistId);
  });
  protected readonly types = new ContentTypeSelection({
    items: this.data.allItems,
    loaded: this.data.loadedRequest,
    wanted: computed(() => {
      // What is open outranks the noted tab: with a film open and 'live' noted, the result is
      // 'movie'. An open channel gives 'live', and only without either does the noted tab count.
      const opened = this.entry.detail()?.item.contentType ?? (this.entry.liveItem() && 'live');
      return opened ?? this.entry.view()?.selectedContentType;
    }),
    isWatching: this.isWatching,
  });
  protected readonly typeOptions = computed(() =>
    this.types.available().map(({ type: value, labelKey }) => ({ value, labelKey })),
  );
  protected readonly sort = new SortChoice('favorites-channel-sort-mode', DATED_LIST_ORDERS);
  protected readonly isSidebarCollapsed = this.sidebar.isCollapsedFor('collection');
  /**
   * True also for a channel tab without items while a channel plays, since isShown allows for
   * that.
   */
  protected readonly showsChannels = computed(() => this.types.selected() === 'live' && this.types.isShown());

  /** The film or series that is open over the list. */
  protected readonly title = this.entry.detail;
  /**
   * The element that had the focus when a title was opened from the list. It is null when the page
   * begins with an open title, and then no focus is moved.
   */
  private focusBefore: Element | null = null;

  private readonly request = computed<CollectionLoadRequest>(() => ({
    mode: this.mode(),
    portalType: this.portalType(),
    playlistId: this.sourceId(),
    scope: this.scope.scope(),
  }));
  /** The favourites that the records of the sources keep; they change also elsewhere. */
  private readonly storedFavorites = computed(
    () => this.mode() === 'favorites' && this.playlists().map(({ _id, favorites }) => ({ _id, favorites })),
    { equal: hasSameContent },
  );
  /** The frame changes it after it has cleared a history. */
  private readonly refresh = routeQueryParamSignal(this.route, 'refresh');

  /**
   * Holds the load effect back while stored items are being cleared. Its return to false lets the
   * effect run again.
   */
  private readonly isClearing = signal(false);
  protected readonly clear = createClearCollectionAction({
    mode: this.mode,
    types: this.types,
    // Goes by the list on the screen, since its items are the ones cleared. The wanted request
    // counts only until a first list is loaded.
    isOneSource: () => (this.data.loadedRequest() ?? this.request()).scope === 'playlist',
    clear: () => void this.clearTab(),
  });

  constructor() {
    effect(() => {
      // These two are read only to make the effect follow them. They and the request come before
      // the condition, because a signal that isn't read in a run isn't tracked. In the history
      // storedFavorites is a constant false, so changed favourites cause no load there.
      this.storedFavorites();
      this.refresh();
      const request = this.request();
      // Both change what is stored, perhaps in several places. The list is read anew afterwards.
      if (!this.title() && !this.isClearing()) void this.data.load(request);
    });
    effect(() => {
      const live = this.liveTab()?.live;
      // When a list of another source is loaded, isWatching turns false though the tab still has
      // its channel. The call is untracked, so that signals read by stop() don't set off this
      // effect.
      if (live?.channel() && !this.isWatching()) untracked(() => live.stop());
    });
    // Runs after rendering, so that on closing it can tell whether the card is still in the
    // document.
    afterRenderEffect({ write: () => this.handOverFocus(this.title() !== undefined) });

    followPageKeys((event) => {
      // The key counts only while the channels are shown and no title lies over them. The result
      // tells whether it was used.
      const isToggle = commandKey(event) === 'B' && this.showsChannels() && !this.title();
      if (isToggle) this.toggleSidebar();
      return isToggle;
    });
  }

  /**
   * Loads at once, also while a title is open or a clearing runs, unlike the effect.
   */
  protected reload(): void {
    void this.data.load(this.request());
  }

  protected selectType(type: UnifiedCollectionItem['contentType']): void {
    this.types.selected.set(type);
    this.entry.changeView({ selectedContentType: type });
  }

  protected open(item: UnifiedCollectionItem): void {
    // Has to come before the title opens, as handOverFocus looks for this element afterwards.
    this.focusBefore = document.activeElement;
    this.entry.open(item);
  }

  protected remove(item: UnifiedCollectionItem): Promise<void> {
    return this.attempt(() => this.data.removeItem(this.mode(), item));
  }

  protected toggleFavorite(item: UnifiedCollectionItem): Promise<void> {
    return this.attempt(() => this.data.toggleFavorite(item));
  }

  protected reorder(items: UnifiedCollectionItem[]): Promise<void> {
    // The new order belongs to the list that was shown, so its request goes before the one wanted
    // by now.
    return this.attempt(() => this.data.reorder(items, this.data.loadedRequest() ?? this.request()));
  }

  protected notePlayed(item: UnifiedCollectionItem): void {
    // Playing a channel changes the list only in the history; favourites are left as they are.
    if (this.mode() === 'recent') this.data.promoteRecentItem(item);
  }

  protected toggleSidebar(): void {
    this.sidebar.toggle('collection');
  }

  private async clearTab(): Promise<void> {
    // Taken first, because after the drop or a change of tab current() may give another list.
    const items = this.types.current();
    this.data.dropContentType(this.types.selected());
    this.types.leaveEmpty();
    // Set before the first await, in the same turn as the drop, so the load effect can't run in
    // between and bring back items that are still stored.
    this.isClearing.set(true);
    await this.attempt(() => this.data.clear(this.mode(), items));
    // A failed clearing is handled in attempt(), so this line is reached then too and loading
    // doesn't stay blocked.
    this.isClearing.set(false);
  }

  /** After a failure the list shows what is stored. */
  private async attempt(change: () => Promise<void>): Promise<void> {
    try {
      // The await keeps a rejection inside the try. Callers therefore get a promise that is
      // fulfilled even when the change failed.
      await change();
    } catch (error) {
      this.logger.error('A change of the collection could not be stored:', error);
      // A failure of storage that is recognised has a text of its own; others get the general one.
      const text = storageFailureKey(error) ?? 'WORKSPACE.DASHBOARD.ACTION_FAILED';
      this.notices.show(text, { duration: 5000, error: true });
      this.reload();
    }
  }

  /** The open title takes it, and gives it back. */
  private handOverFocus(isOpen: boolean): void {
    const card = this.focusBefore;
    // No title was opened from the list, or the focus was given back already.
    if (!(card instanceof HTMLElement)) return;
    // The card loses the focus but stays in focusBefore until the title closes.
    if (isOpen) card.blur();
    else if (card.isConnected) untracked(() => card.focus({ preventScroll: true }));
    // Forgotten also when the card has left the document, so that a later run doesn't move the
    // focus again.
    if (!isOpen) this.focusBefore = null;
  }
}
