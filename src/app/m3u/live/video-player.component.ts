/*
 * Joins the parts of the live page around one shared state. The providers give the page its own
 * set of channels, watched channel, programmes and guide source, so those parts see the same
 * choice and end with the page. The view in the address is narrowed to a known one and passed on
 * as a signal to the sidebar width, the full guide and the hand-over of an arriving channel. The
 * class holds little itself: the chosen group, the panels and the wiring. An external player is
 * opened from here, and the end of its session flows back and stops the channel.
 */
import {
  Component,
  computed,
  effect,
  ElementRef,
  forwardRef,
  inject,
  input,
  signal,
  type TemplateRef,
  untracked,
  viewChild,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { EPG_GUIDE_SOURCE } from '~/epg/guide/epg-guide-source';
import { EpgGuideNowPlayingComponent } from '~/epg/guide/epg-guide-now-playing.component';
import { EpgGuideComponent } from '~/epg/guide/epg-guide.component';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import { LiveGuidePanelComponent } from '~/epg/live-panel/live-guide-panel.component';
import { ShowPopoverDirective } from '~/epg/timeline/show-popover.directive';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import { createLivePanelsController } from '~/navigation/live-panels/live-panels-controller';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { LiveStageComponent } from '~/player/live/live-stage.component';
import { WatchedChannel } from '~/player/live/watched-channel';
import {
  FULLSCREEN_CHANNEL_PANEL,
  type FullscreenChannelPanelHost,
  type FullscreenPanelContext,
} from '~/player/side-panel/fullscreen-channel-panel';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { playlistDisplayTitle } from '~/playlists/records/playlist-patch';
import { NoChannelChosenComponent } from '~/widgets/channels/no-channel-chosen.component';
import { ResizableDirective } from '~/widgets/panels/resizable.directive';
import { ChannelListContainerComponent } from '../channels/channel-list-container.component';
import { CHANNEL_LIST_VIEWS } from '../channels/channel-list-view';
import { ListedChannels } from '../channels/listed-channels';
import { M3uVodDetailComponent } from '../movie/m3u-vod-detail.component';
import { openArrivingChannel, openListOfAddress } from './channel-hand-over';
import { M3uChannelSwitch } from './channel-switch';
import { M3uFullGuide } from './full-guide';
import { M3uWatchedChannel } from './watched-channel';
import { M3uLiveKeys } from './live-keys';
import { M3uLiveProgrammes } from './live-programmes';
import { M3uEpgGuideSource } from './m3u-epg-guide-source';
import { M3uFullscreenChannelListComponent } from './m3u-fullscreen-channel-list.component';
import { M3uSidebarWidth } from './sidebar-width';

/** The live page of an M3U source: its channels, the one that plays, and what is on there. */
@Component({
  selector: 'app-video-player',
  templateUrl: './video-player.component.html',
  styleUrl: './video-player.component.scss',
  providers: [
    ListedChannels,
    M3uWatchedChannel,
    M3uLiveProgrammes,
    { provide: WatchedChannel, useExisting: M3uWatchedChannel },
    { provide: ChannelProgrammes, useExisting: M3uLiveProgrammes },
    M3uChannelSwitch,
    M3uEpgGuideSource,
    { provide: EPG_GUIDE_SOURCE, useExisting: M3uEpgGuideSource },
    { provide: FULLSCREEN_CHANNEL_PANEL, useExisting: forwardRef(() => VideoPlayerComponent) },
  ],
  imports: [
    ChannelListContainerComponent,
    EpgGuideComponent,
    EpgGuideNowPlayingComponent,
    LiveGuidePanelComponent,
    LiveStageComponent,
    M3uFullscreenChannelListComponent,
    M3uVodDetailComponent,
    MatIcon,
    MatIconButton,
    MatTooltip,
    NoChannelChosenComponent,
    ResizableDirective,
    ShowPopoverDirective,
    TranslatePipe,
  ],
})
export class VideoPlayerComponent implements FullscreenChannelPanelHost {
  protected readonly live = inject(M3uWatchedChannel);
  /**
   * Without an active list the heading is plain "M3U", and the same word goes along when the title
   * of a list is worked out.
   */
  protected readonly heading = computed(() => {
    const playlist = this.live.playlist();
    return playlist ? playlistDisplayTitle(playlist, 'M3U') : 'M3U';
  });
  protected readonly programmes = inject(M3uLiveProgrammes);
  protected readonly channels = inject(M3uChannelSwitch);
  protected readonly supportsEpg = inject(RuntimeService).supportsEpg;
  protected readonly epgOffset = inject(SettingsStore).resolvedEpgOffsetMinutes;
  private readonly player = inject(PORTAL_PLAYER);

  /** From the address. */
  readonly view = input<string>();

  /**
   * The address can hold any text, so an unknown or absent view counts as "all". Searching the
   * known views also narrows the type from a plain string to one of them.
   */
  protected readonly activeView = computed(
    () => CHANNEL_LIST_VIEWS.find((known) => known === this.view()) ?? 'all',
  );
  private readonly restoreButton = viewChild('restore', { read: ElementRef });
  /**
   * Field initialisers run from top to bottom, so restoreButton has to stand above this one.
   */
  private readonly panels = createLivePanelsController({
    surface: 'm3u',
    // This page has no column of categories to fold away: the answer is a constant no, and the
    // signal for its button stays undefined.
    hasSelectedCategory: () => false,
    restoreButton: this.restoreButton,
    showCategoriesButton: signal(undefined),
  });
  protected readonly isCollapsed = this.panels.isSidebarCollapsed;
  /**
   * Takes the signal and not its present value, since the view can change while the page stays
   * open. The guide below gets its view and group in the same way.
   */
  protected readonly width = new M3uSidebarWidth(this.activeView);
  protected readonly selectedGroup = signal<string | undefined>(undefined);
  protected readonly guide = new M3uFullGuide({ view: this.activeView, group: this.selectedGroup });
  /**
   * The arrow function keeps "this" bound to the page when a key calls it later.
   */
  protected readonly keys = new M3uLiveKeys({ guide: this.guide, toggleSidebar: () => this.toggleSidebar() });

  /**
   * Public, like panelTitle, because the fullscreen panel reaches this page through
   * FULLSCREEN_CHANNEL_PANEL. It is undefined while the template has no such element.
   */
  readonly panelTemplate = viewChild<TemplateRef<FullscreenPanelContext>>('fullscreenList');
  readonly panelTitle = computed(() => sanitizePlaylistTitle(this.live.playlist()?.title));

  /**
   * followExternalPlayer calls inject and effect, which work only in an injection context, so it
   * has to be called during construction and not from an event handler.
   */
  constructor() {
    openArrivingChannel(this.activeView);
    openListOfAddress();
    this.followExternalPlayer();
  }

  protected toggleSidebar(): void {
    this.panels.toggleSidebar();
  }

  /**
   * The result of the launch goes to trackLaunch, so the player view that asked for the fallback
   * can follow how it ends.
   */
  protected openExternally({ player, playback, trackLaunch }: ExternalFallbackRequest): void {
    trackLaunch(this.player.openExternalPlayback(playback, player));
  }

  /** Who closes the window of a channel has watched it. */
  private followExternalPlayer(): void {
    const session = inject(ExternalPlaybackService).activeSession;
    // Only the session is tracked. An ended session may still be the active one when the user
    // picks the same channel again; if the playback were tracked too, that choice would run the
    // effect again and stop the channel at once.
    effect(() => {
      const current = session();
      if (!current || isExternalSessionActive(current)) return;
      untracked(() => {
        // The session may belong to another stream, such as one started before the user switched
        // channels, and its end must not stop what is watched now.
        const isOwn = current.streamUrl === this.live.playback()?.streamUrl;
        // A channel that plays in the page goes on when an external window with the same stream is
        // closed.
        if (isOwn && !this.live.playsInPage()) this.live.stop();
      });
    });
  }
}
