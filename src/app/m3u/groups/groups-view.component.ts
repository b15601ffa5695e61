/*
 * Narrows the channels of a source step by step to the rows of one group. Channels are grouped by
 * title, then withheld groups, groups hidden by the user and those that match neither search drop
 * out. The selected group is chosen from what remains, and its channels are sorted for the list.
 * Everything is computed from inputs and signals, so a change of lock, search or watched channel
 * passes through the whole chain. Lock changes go to `GroupManagement`, which asks for the PIN.
 */
import {
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { outputFromObservable, toObservable } from '@angular/core/rxjs-interop';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { normalizeSearchText } from '~common/text/plain-text';
import { CountKeyPipe } from '~/core/locale/count-key';
import { injectTranslator } from '~/core/locale/translator';
import type { WithheldIds } from '~/library/parental-lock/lock-map';
import { CategoryLockMenuComponent } from '~/library/parental-lock/category-lock-menu.component';
import { WatchedChannel } from '~/player/live/watched-channel';
import { CategoryFilterBoxComponent } from '~/widgets/categories/category-filter-box.component';
import {
  type CategoryContextMenuRequest,
  CategoryViewComponent,
} from '~/widgets/categories/category-view.component';
import { LabelDirective } from '~/widgets/label.directive';
import { ResizableDirective } from '~/widgets/panels/resizable.directive';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { ChannelListHeaderComponent } from '~/widgets/channels/channel-list-header.component';
import { ChannelRowsComponent } from '../channels/channel-rows.component';
import { ListedChannels } from '../channels/listed-channels';
import { withoutHeadings } from '~/widgets/channels/channel-heading';
import { prepareChannelSearch } from '~/widgets/channels/channel-search';
import { ChannelSort } from '~/widgets/channels/channel-sort';
import { NoChannelsFoundComponent } from '~/widgets/channels/no-channels-found.component';
import {
  type ChannelGroup,
  chooseGroup,
  groupChannelsByTitle,
  groupDisplayName,
  hasInTitle,
  searchGroups,
  sortGroups,
} from './group-list';
import { GroupManagement } from './group-management';

/** Width of the groups in a narrow place, where it can't be changed. */
const COMPACT_GROUPS_NAV_WIDTH = 148;

/** The groups of a source beside the channels of one of them. */
@Component({
  selector: 'app-groups-view',
  templateUrl: './groups-view.component.html',
  styleUrl: './groups-view.component.scss',
  imports: [
    CategoryFilterBoxComponent,
    CategoryLockMenuComponent,
    CategoryViewComponent,
    ChannelListHeaderComponent,
    ChannelRowsComponent,
    CountKeyPipe,
    IllustratedMessageComponent,
    LabelDirective,
    MatIcon,
    MatIconButton,
    NoChannelsFoundComponent,
    ResizableDirective,
    TranslatePipe,
  ],
})
export class GroupsViewComponent {
  private readonly activeChannel = inject<WatchedChannel<M3uChannel>>(WatchedChannel).channel;
  private readonly translate = injectTranslator();
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly listed = inject(ListedChannels);
  protected readonly management = inject(GroupManagement);

  /** All of the source, those of withheld groups too. */
  readonly channels = input.required<readonly M3uChannel[]>();
  readonly withheldGroupTitles = input.required<WithheldIds>();
  /** In the form of `normalizeSearchText`, trimmed. */
  readonly searchTerm = input('');
  /** For a narrow place: no headers over the channels, and groups of a fixed width. */
  readonly compact = input(false);

  /** How wide the view has to be so that the channels keep their width while the groups get another one. */
  readonly sidebarWidthRequested = output<number>();
  readonly sidebarWidthRequestEnded = output<number>();
  readonly sidebarToggleRequested = output();

  protected readonly sort = new ChannelSort('m3u-groups-channel-sort-mode');
  protected readonly isSearchOpen = signal(false);
  /**
   * Emptied whenever the search box opens or closes, so an invisible term can't go on filtering
   * the groups.
   */
  protected readonly groupSearchTerm = linkedSignal({ source: this.isSearchOpen, computation: () => '' });
  /**
   * The group whose context menu was opened last; the menu's toggle reports only the new state,
   * not the group.
   */
  private menuGroup: string | null = null;
  private contentWidth = 0;

  private readonly allGroups = computed(() => groupChannelsByTitle(this.channels()));
  private readonly allowedGroups = computed(() =>
    this.allGroups().filter(({ title }) => !this.withheldGroupTitles().has(title)),
  );
  /**
   * Counts withheld groups only. Those that the user has hidden drop out one step later: of 10
   * groups with 2 withheld and 3 others hidden, this gives 2 and 5 stay visible.
   */
  protected readonly withheldGroupCount = computed(
    () => this.allGroups().length - this.allowedGroups().length,
  );
  private readonly visibleGroups = computed(() => {
    const hidden = new Set(this.management.hiddenGroupTitles());
    return sortGroups(this.allowedGroups().filter(({ title }) => !hidden.has(title)));
  });
  /**
   * Takes the term as it is, since the input has to arrive normalized already.
   */
  private readonly workspaceFilteredGroups = computed(() =>
    searchGroups(this.visibleGroups(), this.searchTerm(), this.listed.headingOf),
  );
  /**
   * Searches within the result of the other search, so a group has to pass both. This term comes
   * raw and is normalized here.
   */
  private readonly filteredGroups = computed(() => {
    const text = normalizeSearchText(this.groupSearchTerm().trim());
    return this.workspaceFilteredGroups().filter((group) => hasInTitle(group, text));
  });
  protected readonly hasSearchTerm = computed(
    () => (this.searchTerm() + this.groupSearchTerm()).trim() !== '',
  );

  /** What the user chose stays until another channel is watched. */
  protected readonly selectedGroupKey = linkedSignal<
    { groups: readonly ChannelGroup[]; channel: M3uChannel | null },
    string | undefined
  >({
    // Holds both groups and channel, so the choice is made anew when either changes. The source
    // kept from the last run tells which of them it was.
    source: () => ({ groups: this.filteredGroups(), channel: this.activeChannel() }),
    // Channels are compared by address, so a list read again with new objects doesn't count as a
    // new channel. On the first run there is no previous source, and a channel that already plays
    // counts as new.
    computation: ({ groups, channel }, previous) =>
      chooseGroup(groups, {
        shown: previous?.value,
        ofChannel: channel?.group.title,
        isNewChannel: channel?.url !== previous?.source.channel?.url,
      }),
  });
  /**
   * Follows the computed choice and not the clicks, so a change caused by a search, a lock or a
   * new channel is reported too.
   */
  readonly selectedGroupChange = outputFromObservable(toObservable(this.selectedGroupKey));

  /**
   * Headings are entries of the list but no channels to play, so they are left out of the count
   * while `channels` keeps them.
   */
  protected readonly groupItems = computed(() =>
    this.filteredGroups().map(({ title, channels }) => ({
      id: title,
      name: groupDisplayName(title, this.translate),
      count: withoutHeadings(channels, this.listed.headingOf).length,
    })),
  );
  /**
   * Undefined when no group has the selected key, as when a search finds nothing; `groupChannels`
   * is then empty.
   */
  protected readonly selectedGroup = computed(() => {
    const group = this.filteredGroups().find(({ title }) => title === this.selectedGroupKey());
    return (
      group && {
        ...group,
        name: groupDisplayName(group.title, this.translate),
        count: withoutHeadings(group.channels, this.listed.headingOf).length,
      }
    );
  });
  protected readonly groupChannels = computed(() => this.sort.apply(this.selectedGroup()?.channels ?? []));

  /**
   * Equal limits fix the compact width at 148. The separate storage key keeps that width from
   * replacing the one chosen for the wide view.
   */
  protected readonly navigation = computed(() =>
    this.compact()
      ? {
          minWidth: COMPACT_GROUPS_NAV_WIDTH,
          maxWidth: COMPACT_GROUPS_NAV_WIDTH,
          defaultWidth: COMPACT_GROUPS_NAV_WIDTH,
          storageKey: 'm3u-groups-nav-width-fullscreen',
        }
      : { minWidth: 164, maxWidth: 320, defaultWidth: 208, storageKey: 'm3u-groups-nav-width' },
  );

  constructor() {
    // Takes the visible groups before either search, so typing a term doesn't change what is
    // prepared.
    prepareChannelSearch(() => this.visibleGroups().map(({ channels }) => channels));
  }

  /**
   * An arrow function, so `this` stays bound when it is handed on as a value. Without locks it is
   * false for every group.
   */
  protected readonly isLocked = ({ id }: { id: string }): boolean =>
    this.management.lockedGroupTitles()?.includes(id) ?? false;

  protected onGroupContextMenu(
    { item, event }: CategoryContextMenuRequest<{ id: string }>,
    menu: CategoryLockMenuComponent,
  ): void {
    // While groups can't be locked there is nothing to offer, so no menu opens.
    if (!this.management.lockedGroupTitles()) return;
    this.menuGroup = item.id;
    menu.open(event, this.isLocked(item));
  }

  protected onGroupLockToggle(isLocked: boolean): void {
    // Compared with null and not for truth, so a group with an empty title could be locked too.
    if (this.menuGroup !== null) void this.management.setLocked(this.menuGroup, isLocked);
  }

  /**
   * Has to run before `widthWith`, when a resize begins. The content's own width may change while
   * the groups are dragged, so the first measure is kept.
   */
  protected holdContentWidth(): void {
    this.contentWidth = this.content().nativeElement.offsetWidth;
  }

  /**
   * With a held width of 600 and groups of 250.4 this gives 850. Without a held width only that of
   * the groups would count.
   */
  protected widthWith(navigationWidth: number): number {
    return Math.round(navigationWidth + this.contentWidth);
  }
}
