/*
 * Shows channels of several sources as one virtual list, searched and sorted, with a menu for each
 * row. The channels come in as an input and pass through the filter into the shown rows; the rows
 * now drawn are handed to the previews, which load programmes for these alone. Changes to the
 * collection itself are not made here but emitted for the parent to carry out. The watched channel
 * is shared with the rest of the live page through injected services, so a newly mapped guide can
 * refresh both the row and the programmes of that channel.
 */
import { moveItemInArray } from '@angular/cdk/drag-drop';
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { PointerMenuDirective } from '~/core/dialogs/pointer-menu.directive';
import type { DatedListOrder } from '~/core/sort-choice';
import { SettingsStore } from '~/core/settings/settings.store';
import { EpgMapping } from '~/epg/mapping/epg-mapping.service';
import type { CollectionLoadRequest, UnifiedCollectionItem } from '~/library/collections/collection-item';
import { filterAndSortFavorites } from '~/library/collections/favorites-sort';
import { sourcesOfNamesakes } from '~/library/collections/namesakes';
import { buildLiveItemLink } from '~/library/links/source-links';
import { ChannelDetailsService } from '~/m3u/channels/channel-details.service';
import { ChannelScrollFocusDirective } from '~/navigation/live-panels/channel-scroll-focus.directive';
import { ChannelListItemComponent } from '~/widgets/channels/channel-list-item.component';
import { ChannelScroller } from '~/widgets/channels/channel-scroller';
import { type RowMove, RowOrderDirective } from '~/widgets/channels/row-order.directive';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { COLLECTION_LABELS } from '../page/collection-labels';
import { isRadioItem } from '../resolver/channel-resolver';
import { StreamResolver } from '../resolver/stream-resolver.service';
import { archiveDaysOf } from './collection-archive';
import { CollectionChannel } from './collection-channel';
import { CollectionChannelSwitch } from './collection-channel-switch';
import { CollectionPreviews } from './collection-previews';
import { CollectionProgrammes } from './collection-programmes';

/** Favourite or recent channels of any sources below each other. */
@Component({
  selector: 'app-global-favorites-list',
  templateUrl: './global-favorites-list.component.html',
  styleUrl: './global-favorites-list.component.scss',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    ChannelListItemComponent,
    ChannelScrollFocusDirective,
    IllustratedMessageComponent,
    MatIcon,
    MatMenu,
    MatMenuItem,
    PointerMenuDirective,
    RowOrderDirective,
    TranslatePipe,
  ],
})
export class GlobalFavoritesListComponent {
  private readonly mapping = inject(EpgMapping);
  private readonly resolver = inject(StreamResolver);
  private readonly programmes = inject(CollectionProgrammes);
  protected readonly details = inject(ChannelDetailsService);
  protected readonly live = inject(CollectionChannel);
  protected readonly switcher = inject(CollectionChannelSwitch);
  protected readonly previews = inject(CollectionPreviews);
  protected readonly opensOnDoubleClick = inject(SettingsStore).openStreamOnDoubleClick;
  private readonly viewport = viewChild(CdkVirtualScrollViewport);
  private readonly pointer = viewChild(PointerMenuDirective);

  readonly channels = input<readonly UnifiedCollectionItem[]>([]);
  readonly mode = input<CollectionLoadRequest['mode']>('favorites');
  readonly searchTerm = input('');
  /** Of favourites alone: a history keeps its order. */
  readonly sortMode = input<DatedListOrder>('custom');
  /** The channels with a star in a history. */
  readonly favoriteUids = input<ReadonlySet<string>>(new Set());
  /**
   * Not enough by itself: canReorder also asks for favourites in their custom order without a
   * search.
   */
  readonly draggable = input(false);

  /** All channels in their new order. */
  readonly channelsReordered = output<UnifiedCollectionItem[]>();
  readonly favoriteToggled = output<UnifiedCollectionItem>();
  readonly removeRequested = output<UnifiedCollectionItem>();
  readonly openInPlaylistRequested = output<UnifiedCollectionItem>();

  /**
   * With null as its sort mode a history is searched but not sorted.
   */
  readonly shown = computed(() =>
    filterAndSortFavorites(this.channels(), {
      searchTerm: this.searchTerm(),
      sortMode: this.mode() === 'favorites' ? this.sortMode() : null,
      getName: ({ name }) => name,
      getAddedAt: ({ addedAt }) => addedAt,
    }),
  );
  /** Part of a list can't be put in order. */
  protected readonly canReorder = computed(
    () =>
      this.draggable() &&
      this.mode() === 'favorites' &&
      this.sortMode() === 'custom' &&
      this.searchTerm().trim() === '',
  );
  /**
   * Depends on all channels rather than the shown ones, so a search doesn't change it.
   */
  protected readonly sources = computed(() => sourcesOfNamesakes(this.channels()));
  protected readonly labels = computed(() => COLLECTION_LABELS[this.mode()]);
  protected readonly isRadio = isRadioItem;
  protected readonly menuItem = signal<UnifiedCollectionItem | null>(null);
  /** The height of a row. */
  protected readonly itemSize = this.previews.areSupported ? 68 : 52;

  /**
   * Has to stand below the fields it reads while it is created, above all itemSize, whose value is
   * copied into a signal here and stays fixed.
   */
  private readonly scroller = new ChannelScroller({
    viewport: this.viewport,
    itemSize: signal(this.itemSize),
    listKey: this.sortMode,
    // Blanks alone don't count as a search, just as in canReorder.
    isSearched: () => this.searchTerm().trim() !== '',
    activeId: this.live.uid,
    // Gives -1 when the playing channel isn't among the shown ones, for instance while a search
    // hides it.
    findActive: () => this.shown().findIndex(({ uid }) => uid === this.live.uid()),
  });

  /**
   * Follows the drawn rows: with start 20 and end 35 these are the fifteen rows 20 to 34. The call
   * belongs in the constructor because follow injects a DestroyRef, which ends the following
   * together with this component.
   */
  constructor() {
    const { drawnRows } = this.scroller;
    this.previews.follow(computed(() => this.shown().slice(drawnRows().start, drawnRows().end)));
  }

  /**
   * Leaves the index out, so a channel keeps its key when it moves to another row.
   */
  protected uidOf(_index: number, { uid }: UnifiedCollectionItem): string {
    return uid;
  }

  protected sourceName({ playlistName }: UnifiedCollectionItem): string {
    return sanitizePlaylistTitle(playlistName);
  }

  /**
   * Null alone means no catch-up; a result of 0 days would still count as having it. No parsed M3U
   * channel is passed, so the answer rests on the item.
   */
  protected hasCatchup(item: UnifiedCollectionItem): boolean {
    return archiveDaysOf(item, null) !== null;
  }

  protected catchupDays(item: UnifiedCollectionItem): number {
    return archiveDaysOf(item, null) ?? 0;
  }

  /**
   * In a history each row has a menu. Among favourites a row needs M3U data, a link to its source
   * or a guide that can be mapped.
   */
  protected hasMenu(item: UnifiedCollectionItem): boolean {
    return this.mode() === 'recent' || !!item.m3uChannel || this.canOpenSource(item) || this.canMap(item);
  }

  protected canOpenSource(item: UnifiedCollectionItem): boolean {
    return buildLiveItemLink(item) !== null;
  }

  /**
   * Radio stations are left out even where mapping is possible.
   */
  protected canMap(item: UnifiedCollectionItem): boolean {
    return this.mapping.isPossible && !isRadioItem(item) && this.resolver.mappedChannelOf(item) !== null;
  }

  /**
   * The item is set before the menu opens, so that the menu is about this row and not the one
   * before.
   */
  protected openMenu(event: MouseEvent, item: UnifiedCollectionItem): void {
    this.menuItem.set(item);
    this.pointer()?.open(event);
  }

  /**
   * Nothing is reloaded if the mapping ends without a result. Otherwise the row's old programme is
   * dropped and asked for anew. The watched channel is read only after the wait, so a switch made
   * in the meantime is taken into account.
   */
  protected async mapGuide(item: UnifiedCollectionItem): Promise<void> {
    const channel = this.resolver.mappedChannelOf(item);
    if (!channel || !(await this.mapping.open(channel))) return;
    void this.previews.reload(item);
    if (item.uid === this.live.channel()?.uid) void this.programmes.load();
  }

  /**
   * The indexes are applied to the whole list, so the rows have to stand as they do there;
   * canReorder rules out a search or another sorting for that reason. Moving 0 to 2 turns a, b, c
   * into b, c, a. The move works in place, hence the copy, which leaves the input as it was until
   * the parent passes a new list.
   */
  protected reorder({ from, to }: RowMove): void {
    const channels = [...this.channels()];
    moveItemInArray(channels, from, to);
    this.channelsReordered.emit(channels);
  }
}
