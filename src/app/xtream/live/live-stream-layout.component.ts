/*
 * Puts the live page together: the channel lists, the player, the guide panel and the sidebar that
 * can be collapsed. The services are provided by the component itself, so they share one state
 * within the page and go when it goes. The class mostly derives what the template shows from the
 * store and those services, and passes requests for external players on. It also offers itself as
 * the host of the channel panel in full screen, and listens to the whole document for the key that
 * toggles the sidebar.
 */
import {
  Component,
  computed,
  DestroyRef,
  ElementRef,
  forwardRef,
  inject,
  type TemplateRef,
  viewChild,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { isTextInputTarget } from '~/core/dom/page-state';
import { SettingsStore } from '~/core/settings/settings.store';
import { LiveGuidePanelComponent } from '~/epg/live-panel/live-guide-panel.component';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { createLivePanelsController } from '~/navigation/live-panels/live-panels-controller';
import {
  FULLSCREEN_CHANNEL_PANEL,
  type FullscreenChannelPanelHost,
  type FullscreenPanelContext,
} from '~/player/side-panel/fullscreen-channel-panel';
import {
  type ExternalFallbackRequest,
  WebPlayerViewComponent,
} from '~/player/view/web-player-view.component';
import { ChannelListHeaderComponent } from '~/widgets/channels/channel-list-header.component';
import { ChannelListHiddenStateComponent } from '~/widgets/channels/channel-list-hidden-state.component';
import { GridListComponent } from '~/widgets/grid/grid-list.component';
import { InfiniteScrollDirective } from '~/widgets/grid/infinite-scroll.directive';
import { ResizableDirective } from '~/widgets/panels/resizable.directive';
import { PortalEmptyStateComponent } from '~/widgets/states/portal-empty-state.component';
import { XtreamStore } from '../store/xtream.store';
import { XtreamChannelPreviews } from './channel-previews';
import { XtreamChannelSwitch } from './channel-switch';
import { XtreamFavoriteChannels } from './favorite-channels';
import { XtreamArchive } from './live-archive';
import { openHandedOverChannel } from './live-auto-open';
import { XtreamLiveChannel } from './live-channel';
import { XtreamLiveChannels } from './live-channels';
import { XtreamLiveProgrammes } from './live-programmes';
import { PortalChannelsListComponent } from './portal-channels-list.component';
import { XtreamFullscreenChannelListComponent } from './xtream-fullscreen-channel-list.component';

/** The live page of an Xtream source: its channels, the one that plays, and what is on there. */
@Component({
  selector: 'app-live-stream-layout',
  templateUrl: './live-stream-layout.component.html',
  styleUrl: './live-stream-layout.component.scss',
  providers: [
    XtreamArchive,
    XtreamChannelPreviews,
    XtreamChannelSwitch,
    XtreamFavoriteChannels,
    XtreamLiveChannel,
    XtreamLiveChannels,
    XtreamLiveProgrammes,
    { provide: FULLSCREEN_CHANNEL_PANEL, useExisting: forwardRef(() => LiveStreamLayoutComponent) },
  ],
  imports: [
    ChannelListHeaderComponent,
    ChannelListHiddenStateComponent,
    GridListComponent,
    InfiniteScrollDirective,
    LiveGuidePanelComponent,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    MatTooltip,
    PortalChannelsListComponent,
    PortalEmptyStateComponent,
    ResizableDirective,
    TranslatePipe,
    WebPlayerViewComponent,
    XtreamFullscreenChannelListComponent,
  ],
})
export class LiveStreamLayoutComponent implements FullscreenChannelPanelHost {
  protected readonly store = inject(XtreamStore);
  protected readonly channels = inject(XtreamLiveChannels);
  protected readonly live = inject(XtreamLiveChannel);
  protected readonly programmes = inject(XtreamLiveProgrammes);
  protected readonly switcher = inject(XtreamChannelSwitch);
  protected readonly supportsEpg = inject(RuntimeService).supportsEpg;
  private readonly showsFullscreenPanel = inject(SettingsStore).fullscreenChannelPanel;
  private readonly player = inject(PORTAL_PLAYER);
  /**
   * Kept for the key handler, which has to know whether the page is inert.
   */
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly heading = computed(() => this.store.currentPlaylist()?.name ?? '');
  /**
   * An empty name falls back to the general one as well. The count is taken before the search, so
   * it stays the same while the user types.
   */
  protected readonly category = computed(() => ({
    name: this.store.getSelectedCategory()?.name || 'Channels',
    count: this.channels.ofCategory().length,
  }));
  /**
   * Changes with the source, the category or the sorting, for example from "home 2 …" to "home
   * null …" when all channels are shown. The search term is left out, so typing does not count as
   * another list.
   */
  protected readonly listKey = computed(
    () => `${this.store.playlistId()} ${this.store.selectedCategoryId()} ${this.channels.sort.mode()}`,
  );
  /** Without a category or a search, all channels stand in the place of the player. */
  protected readonly hasSidebar = computed(
    () => this.store.selectedCategoryId() !== null || this.channels.searchTerm() !== '',
  );
  /**
   * Idle counts as loading, because otherwise the page would look empty for the moment before the
   * first request starts.
   */
  protected readonly isLoading = computed(() =>
    ['idle', 'loading'].includes(this.store.contentLoadStateByType().live),
  );

  /**
   * These queries are undefined until the template has drawn the elements, and again when it
   * removes them. They stand above the panels controller because its options use them while the
   * fields are being set.
   */
  private readonly restoreButton = viewChild('restore', { read: ElementRef });
  private readonly listHeader = viewChild(ChannelListHeaderComponent);
  protected readonly panels = createLivePanelsController({
    surface: 'portal',
    // A function, so the controller sees the category of the moment and not the one at creation.
    hasSelectedCategory: () => this.store.selectedCategoryId() !== null,
    restoreButton: this.restoreButton,
    showCategoriesButton: computed(() => this.listHeader()?.showCategoriesButton()),
  });
  /**
   * Reads the controller, so it has to stay below it.
   */
  protected readonly isCollapsed = this.panels.isSidebarCollapsed;

  private readonly fullscreenList = viewChild<TemplateRef<FullscreenPanelContext>>('fullscreenList');
  /**
   * Null when the setting is off, and also as long as the template is not there, so the player's
   * side has one value to check.
   */
  readonly panelTemplate = computed(() =>
    this.showsFullscreenPanel() ? (this.fullscreenList() ?? null) : null,
  );
  /**
   * The same name as above the list, including the fallback for no category.
   */
  readonly panelTitle = computed(() => this.category().name);

  constructor() {
    openHandedOverChannel();
    // One function kept in a constant, since removing a listener needs the very function that was
    // added. Passing the method itself would also lose its this.
    const onKey = (event: KeyboardEvent): void => this.onKey(event);
    document.addEventListener('keydown', onKey);
    // The document outlives the page. Without this, each visit would leave a listener behind that
    // still toggles the panels of a destroyed page.
    inject(DestroyRef).onDestroy(() => document.removeEventListener('keydown', onKey));
  }

  /**
   * The promise of the launch goes back to whoever asked, who can then follow whether the player
   * started. Nothing is awaited here.
   */
  protected openExternally({ player, playback, trackLaunch }: ExternalFallbackRequest): void {
    trackLaunch(this.player.openExternalPlayback(playback, player));
  }

  private onKey(event: KeyboardEvent): void {
    // Ctrl+B or Cmd+B. Lower case is compared because Caps Lock or Shift gives "B". Alt is
    // excluded, as AltGr is reported as Ctrl+Alt on some systems and would otherwise toggle the
    // sidebar while a character is typed.
    const isToggle = (event.ctrlKey || event.metaKey) && !event.altKey && event.key.toLowerCase() === 'b';
    // Left alone when another handler has taken the key, when the user is typing, where the same
    // keys may mean bold, or when the page or something around it is inert, as behind a dialog.
    if (!isToggle || event.defaultPrevented || isTextInputTarget(event) || this.host.closest('[inert]'))
      return;
    // Called only now that the key is certainly used, so that in all other cases the browser's own
    // shortcut still works.
    event.preventDefault();
    this.panels.toggleSidebar();
  }
}
