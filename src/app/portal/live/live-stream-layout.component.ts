/*
 * Puts the live page of a portal together from what `LIVE_SOURCE` gives: signals of the source
 * decide the title, the rows and whether the list stands beside the player or fills its place.
 * Choosing a tile of the large grid notes the scroll position and the tile, then starts the
 * channel. When a grid is rendered again for the same list, an effect takes that note and scrolls
 * back. The component also provides itself as the host of the fullscreen channel panel, to which
 * it lends a template and the title.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  forwardRef,
  inject,
  type TemplateRef,
  untracked,
  viewChild,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { commandKey, followPageKeys } from '~/core/dom/keyboard';
import { CountKeyPipe } from '~/core/locale/count-key';
import { injectTranslator } from '~/core/locale/translator';
import { LiveGuidePanelComponent } from '~/epg/live-panel/live-guide-panel.component';
import { createLivePanelsController } from '~/navigation/live-panels/live-panels-controller';
import { LiveStageComponent } from '~/player/live/live-stage.component';
import { WatchedChannel } from '~/player/live/watched-channel';
import {
  FULLSCREEN_CHANNEL_PANEL,
  type FullscreenChannelPanelHost,
  type FullscreenPanelContext,
} from '~/player/side-panel/fullscreen-channel-panel';
import { ChannelListHeaderComponent } from '~/widgets/channels/channel-list-header.component';
import { NoChannelChosenComponent } from '~/widgets/channels/no-channel-chosen.component';
import { withoutHeadings } from '~/widgets/channels/channel-heading';
import { GridListComponent } from '~/widgets/grid/grid-list.component';
import { LabelDirective } from '~/widgets/label.directive';
import { ResizableDirective } from '~/widgets/panels/resizable.directive';
import { PortalEmptyStateComponent } from '~/widgets/states/portal-empty-state.component';
import { FullscreenPortalChannelsComponent } from './fullscreen-portal-channels.component';
import { LIVE_SOURCE, type LiveChannel } from './live-source';
import { PortalChannelsListComponent } from './portal-channels-list.component';

/** The live page of a portal: its channels, the one that plays, and what is on there. */
@Component({
  selector: 'app-live-stream-layout',
  templateUrl: './live-stream-layout.component.html',
  styleUrl: './live-stream-layout.component.scss',
  providers: [
    { provide: FULLSCREEN_CHANNEL_PANEL, useExisting: forwardRef(() => LiveStreamLayoutComponent) },
  ],
  imports: [
    ChannelListHeaderComponent,
    CountKeyPipe,
    FullscreenPortalChannelsComponent,
    GridListComponent,
    LabelDirective,
    LiveGuidePanelComponent,
    LiveStageComponent,
    MatIcon,
    MatIconButton,
    MatTooltip,
    NoChannelChosenComponent,
    PortalChannelsListComponent,
    PortalEmptyStateComponent,
    ResizableDirective,
    TranslatePipe,
  ],
})
export class LiveStreamLayoutComponent implements FullscreenChannelPanelHost {
  protected readonly source = inject(LIVE_SOURCE);
  protected readonly lists = this.source.lists;
  protected readonly watched = inject(WatchedChannel);
  protected readonly switcher = this.source.switcher;
  protected readonly supportsEpg = inject(RuntimeService).supportsEpg;
  private readonly translate = injectTranslator();

  /**
   * With `||` an empty category name falls back to the general title too, not just null.
   */
  protected readonly listTitle = computed(
    () => this.source.categoryName() || this.translate('HOME.PLAYLISTS.CHANNELS'),
  );
  /**
   * Another sort mode counts as another list, since places in the old order mean nothing in the
   * new one. Without a sort the second half is the constant text "undefined", so the source's key
   * alone decides.
   */
  protected readonly listKey = computed(() => `${this.source.listKey()} ${this.lists.sort?.mode()}`);
  /** Without a category or a search, all channels stand in the place of the player until one is watched. */
  protected readonly hasSidebar = computed(
    () =>
      this.source.categoryName() !== null ||
      this.lists.searchTerm() !== '' ||
      this.watched.channel() !== null,
  );

  /**
   * Free of headings, so an index in here counts channels alone. `playTile` keeps such an index
   * for the way back.
   */
  protected readonly tiles = computed(() => withoutHeadings(this.lists.shown()));
  /** Headings stand over the right channels only in the order of a category. */
  protected readonly rows = computed(() =>
    this.source.categoryName() === null ? this.tiles() : this.lists.shown(),
  );

  /**
   * Undefined while no grid is rendered. `returnToTile` reads this signal, and that is what makes
   * it run again when the grid reappears.
   */
  private readonly grid = viewChild(GridListComponent);
  /**
   * The same grid read as its host element, for its scroll position.
   */
  private readonly gridElement = viewChild<unknown, ElementRef<HTMLElement>>(GridListComponent, {
    read: ElementRef,
  });
  /**
   * Set by `playTile` and used up by `returnToTile`. It is a plain field, so writing it does not
   * set off the render effect while the old grid still stands.
   */
  private leftGrid?: { key: string; top: number; card: number };

  private readonly restoreButton = viewChild('restore', { read: ElementRef });
  private readonly listHeader = viewChild(ChannelListHeaderComponent);
  protected readonly panels = createLivePanelsController({
    surface: 'portal',
    // Compares with null, as `hasSidebar` does: a category with an empty name still counts as
    // chosen.
    hasSelectedCategory: () => this.source.categoryName() !== null,
    restoreButton: this.restoreButton,
    showCategoriesButton: computed(() => this.listHeader()?.showCategoriesButton()),
  });
  protected readonly isCollapsed = this.panels.isSidebarCollapsed;

  readonly panelTemplate = viewChild<TemplateRef<FullscreenPanelContext>>('fullscreenList');
  readonly panelTitle = this.listTitle;

  constructor() {
    // The answer is true for command key B alone; for other keys the callback does nothing and
    // returns false.
    followPageKeys((event) => {
      const isToggle = commandKey(event) === 'B';
      if (isToggle) this.panels.toggleSidebar();
      return isToggle;
    });
    // Runs after rendering, when a new grid is already in the document. The grid is the one signal
    // it follows.
    afterRenderEffect({ write: () => this.returnToTile() });
  }

  protected playTile(channel: LiveChannel): void {
    // Has to be read before `play`: a watched channel turns `hasSidebar` on, and the grid with its
    // scroll position may be gone after that.
    const top = this.gridElement()?.nativeElement.scrollTop ?? 0;
    // The third tile in a grid scrolled by 480 pixels is kept as `top` 480 and `card` 2. The
    // channel is looked up by identity, so it must come from `tiles`; otherwise the index is -1.
    this.leftGrid = { key: this.listKey(), top, card: this.tiles().indexOf(channel) };
    this.switcher.play(channel);
  }

  /** The grid comes back as it was left. */
  private returnToTile(): void {
    const grid = this.grid();
    const { key, top, card } = this.leftGrid ?? {};
    // Without a note `key` is undefined and never equals the list's key. `top` and `card` are
    // compared with undefined because 0 is a valid value for both. Under another key the note
    // stays, and can still serve if a grid of its own list is rendered later. The key is read
    // untracked, so a change of list alone does not start a return.
    if (!grid || key !== untracked(this.listKey) || top === undefined || card === undefined) return;
    // Cleared before the frames are awaited, so one note leads to one return, even if the effect
    // runs again meanwhile.
    this.leftGrid = undefined;
    // By then it knows how long it is.
    requestAnimationFrame(() => requestAnimationFrame(() => grid.returnTo(top, card)));
  }
}
