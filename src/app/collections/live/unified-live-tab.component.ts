/*
 * Joins the channel list, the player stage and the guide panel of a collection into one page. The
 * component provides its own set of services, so the watched channel, its programmes and the
 * previews live and end with this page. The general tokens for the watched channel, the programmes
 * and the fullscreen panel point to these same instances, so that whoever injects them shares
 * their state. Items come in from the parent, a choice goes through the channel switch, and what
 * gets recorded as played comes out again as an output. Removing, starring and reordering are
 * emitted as well, since the page doesn't change the collection itself.
 */
import {
  Component,
  computed,
  effect,
  forwardRef,
  inject,
  input,
  output,
  type TemplateRef,
  untracked,
  viewChild,
} from '@angular/core';
import { outputFromObservable } from '@angular/core/rxjs-interop';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { injectTranslator } from '~/core/locale/translator';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import { LiveGuidePanelComponent } from '~/epg/live-panel/live-guide-panel.component';
import type { CollectionLoadRequest, UnifiedCollectionItem } from '~/library/collections/collection-item';
import type { DatedListOrder } from '~/core/sort-choice';
import { type ArrivingChannel, liveItemMatchesCollectionItem } from '~/library/links/history-state';
import { buildLiveItemLink } from '~/library/links/source-links';
import { LiveStageComponent } from '~/player/live/live-stage.component';
import { WatchedChannel } from '~/player/live/watched-channel';
import {
  FULLSCREEN_CHANNEL_PANEL,
  type FullscreenChannelPanelHost,
  type FullscreenPanelContext,
} from '~/player/side-panel/fullscreen-channel-panel';
import { NoChannelChosenComponent } from '~/widgets/channels/no-channel-chosen.component';
import { LabelDirective } from '~/widgets/label.directive';
import { ResizableDirective } from '~/widgets/panels/resizable.directive';
import { isRadioItem } from '../resolver/channel-resolver';
import { CollectionArchive } from './collection-archive';
import { CollectionChannel } from './collection-channel';
import { CollectionChannelSwitch } from './collection-channel-switch';
import { CollectionPreviews } from './collection-previews';
import { CollectionProgrammes } from './collection-programmes';
import { GlobalFavoritesListComponent } from './global-favorites-list.component';
import { OpenInPlaylistChipComponent } from './open-in-playlist-chip.component';

/** The live page of a collection: its channels, whatever sources they are from, the one that plays, and what is on there. */
@Component({
  selector: 'app-unified-live-tab',
  templateUrl: './unified-live-tab.component.html',
  styleUrl: './unified-live-tab.component.scss',
  providers: [
    CollectionArchive,
    CollectionChannel,
    CollectionChannelSwitch,
    CollectionPreviews,
    CollectionProgrammes,
    { provide: FULLSCREEN_CHANNEL_PANEL, useExisting: forwardRef(() => UnifiedLiveTabComponent) },
    { provide: WatchedChannel, useExisting: CollectionChannel },
    { provide: ChannelProgrammes, useExisting: CollectionProgrammes },
  ],
  imports: [
    GlobalFavoritesListComponent,
    LabelDirective,
    LiveGuidePanelComponent,
    LiveStageComponent,
    MatIcon,
    MatIconButton,
    NoChannelChosenComponent,
    OpenInPlaylistChipComponent,
    ResizableDirective,
    TranslatePipe,
  ],
})
export class UnifiedLiveTabComponent implements FullscreenChannelPanelHost {
  /**
   * Stands above itemPlayed, which reads recorded$ from it while the fields are being set up.
   */
  readonly live = inject(CollectionChannel);
  protected readonly channels = inject(CollectionChannelSwitch);
  protected readonly supportsEpg = inject(RuntimeService).supportsEpg;
  private readonly router = inject(Router);
  private readonly translate = injectTranslator();

  readonly items = input.required<readonly UnifiedCollectionItem[]>();
  readonly mode = input<CollectionLoadRequest['mode']>('favorites');
  readonly searchTerm = input('');
  /** Played on arrival. */
  readonly autoOpenItem = input<ArrivingChannel | null>(null);
  readonly favoriteUids = input<ReadonlySet<string>>(new Set());
  /** Of favourites alone. */
  readonly sortMode = input<DatedListOrder>('custom');
  readonly isSidebarCollapsed = input(false);
  readonly reloading = input(false);

  readonly removeItem = output<UnifiedCollectionItem>();
  readonly favoriteToggled = output<UnifiedCollectionItem>();
  /** All channels in their new order. */
  readonly reorderItems = output<UnifiedCollectionItem[]>();
  /** As it stands in the history now. */
  readonly itemPlayed = outputFromObservable(this.live.recorded$);
  readonly autoOpenHandled = output();
  readonly restoreSidebarRequested = output();

  /** A station would end the fullscreen picture. */
  protected readonly pictures = computed(() => this.items().filter((item) => !isRadioItem(item)));
  /**
   * Empty without a channel, and also when no link can be built for its source.
   */
  protected readonly sourceLink = computed(() => {
    const item = this.live.channel();
    return item && buildLiveItemLink(item);
  });
  protected readonly sourceName = computed(() => sanitizePlaylistTitle(this.live.channel()?.playlistName));

  /**
   * Reading it before the view exists throws, so the constructor only reads it inside functions
   * that run later.
   */
  private readonly list = viewChild.required<GlobalFavoritesListComponent>('list');
  /**
   * Public, like the title below, because the page serves as the fullscreen panel's host.
   * Undefined as long as the view holds no such template.
   */
  readonly panelTemplate = viewChild<TemplateRef<FullscreenPanelContext>>('fullscreenList');
  readonly panelTitle = computed(() =>
    this.translate(
      this.mode() === 'favorites' ? 'HOME.PLAYLISTS.GLOBAL_FAVORITES' : 'PORTALS.SIDEBAR.RECENT',
    ),
  );

  /**
   * The switch gets both the whole collection and the list as searched and sorted. The second is
   * wrapped in a computed, since the list component doesn't exist yet at this point.
   */
  constructor() {
    this.channels.follow(
      this.items,
      computed(() => this.list().shown()),
    );
    // Runs again when the wanted channel or the items change, so a channel wanted before the items
    // are there is opened once they arrive. Without a match nothing is emitted and the wish
    // stands.
    effect(() => {
      const wanted = this.autoOpenItem();
      const item = wanted && this.items().find((one) => liveItemMatchesCollectionItem(one, wanted));
      // Untracked, because opening reads the shown list: as a dependency, that would start the
      // channel again after a search or a new sorting.
      if (item) untracked(() => this.openOnArrival(item));
    });
  }

  /**
   * Among favourites the star can only mean removal; in a history it asks the parent to switch the
   * favourite on or off and the entry stays.
   */
  protected toggleFavorite(item: UnifiedCollectionItem): void {
    if (this.mode() === 'favorites') this.removeItem.emit(item);
    else this.favoriteToggled.emit(item);
  }

  /**
   * The state travels with the link, so both have to come from the same target. Does nothing for
   * an item without a link.
   */
  protected openSource(item: UnifiedCollectionItem): void {
    const target = buildLiveItemLink(item);
    if (target) void this.router.navigate(target.link, { state: target.state });
  }

  /** Once: who could not be brought to the channel has heard why, and chooses again. */
  private openOnArrival(item: UnifiedCollectionItem): void {
    // Reported before the channel is chosen, so the parent can drop the wish whatever comes of the
    // attempt. If the wish stayed, the next change of the items would open the channel again.
    this.autoOpenHandled.emit();
    this.channels.choose(item, this.list().shown(), true);
  }
}
