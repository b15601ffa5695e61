/*
 * Turns the playback and the series data that a page passes in into what the player and its
 * surroundings show: titles, backdrop, rail, next episode and other copies. Nearly everything is
 * computed from inputs and settings, and the only state written here is the measured size of the
 * frame. Wishes of the user go back to the page as outputs, and the page answers by setting new
 * inputs. The episodes also reach the fullscreen player, through a token that this component
 * provides to its children.
 */
import {
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  output,
  signal,
  type TemplateRef,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import { isWebPlayer } from '~common/settings/settings-rules';
import { redactForLog } from '~common/text/redaction';
import { NoticesService } from '~/core/dialogs/notices.service';
import { type ElementSize, observeElementSize } from '~/core/dom/element-size';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { StreamAddressCopies } from '~/library/parental-lock/stream-address-copies.service';
import type { PlayerTimeUpdate, PlayerUpNextItem, SeriesNavigationState } from '../controller/hosted-player';
import type { PlaybackIssueCode } from '../diagnostics/playback-diagnostic';
import type { EpisodeMetadata } from '../episodes/episode-context';
import { createEpisodePanelHost } from '../episodes/episode-panel-host';
import type { EpisodePanelContent } from '../episodes/episode-panel-seasons';
import { FullscreenEpisodePanelComponent } from '../episodes/fullscreen-episode-panel.component';
import type { EpisodeEntry } from '../episodes/series-episodes';
import type { UpNextEpisode } from '../episodes/up-next-episodes';
import { UpNextRailComponent } from '../episodes/up-next-rail.component';
import type { FilmCopies } from '../movie-copies/film-copies';
import { VodSourcesChipComponent } from '../movie-copies/picker/vod-sources-chip.component';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import {
  FULLSCREEN_CHANNEL_PANEL,
  type FullscreenPanelContext,
} from '../side-panel/fullscreen-channel-panel';
import { type ExternalFallbackRequest, WebPlayerViewComponent } from '../view/web-player-view.component';
import { ambientImageValue, hasRoomForRail, inlinePlayerMediaTitle } from './inline-player-layout';

/**
 * Destructured while there is no playback, so that optional fields such as `isLive` and
 * `thumbnail` read as undefined and the computed values need no null check of their own.
 */
const NOTHING: ResolvedPlayback = { streamUrl: '', title: '' };

/** The player that a page about a film or a series shows above its content. What plays, the page decides. */
@Component({
  selector: 'app-portal-inline-player',
  templateUrl: './portal-inline-player.component.html',
  styleUrl: './portal-inline-player.component.scss',
  providers: [
    {
      provide: FULLSCREEN_CHANNEL_PANEL,
      // Runs when the token is first asked for. The component has to be constructed by then,
      // because `episodePanel` is one of its fields.
      useFactory: () => inject(PortalInlinePlayerComponent).episodePanel,
    },
  ],
  imports: [
    FullscreenEpisodePanelComponent,
    MatButton,
    MatIcon,
    MatTooltip,
    TranslatePipe,
    UpNextRailComponent,
    VodSourcesChipComponent,
    WebPlayerViewComponent,
  ],
})
export class PortalInlinePlayerComponent {
  readonly playbackSessionKey = input.required<PlaybackSessionKey>();
  /** Without an address there is no player. Another object starts anew. */
  readonly playback = input<ResolvedPlayback | null>(null);
  /** Another value asks again for what failed or has ended. */
  readonly request = input<unknown>();
  /** Takes the place of the player that the user has set. */
  readonly playerOverride = input<VideoPlayer | null>(null);

  // Of series
  readonly seriesTitle = input<string | null>(null);
  readonly episodeMetadata = input<EpisodeMetadata | null>(null);
  readonly seriesNavigation = input<SeriesNavigationState | null>(null);
  /** The playing episode and those behind it, also of the next seasons. */
  readonly upNextEpisodes = input<readonly UpNextEpisode[] | null>(null);
  readonly seriesEpisodes = input<EpisodePanelContent['episodesBySeason']>(null);
  readonly episodePlaybackPositions = input<EpisodePanelContent['playbackPositions']>(null);
  readonly seasonLoadStates = input<EpisodePanelContent['seasonLoadStates']>(null);
  readonly seasonPosters = input<EpisodePanelContent['seasonPosters']>(null);

  /** Of films that have some. */
  readonly copies = input<FilmCopies | null>(null);

  readonly closed = output();
  readonly timeUpdate = output<PlayerTimeUpdate>();
  readonly playbackFailed = output<PlaybackIssueCode>();
  readonly playbackEnded = output();
  readonly externalFallbackRequested = output<ExternalFallbackRequest>();
  readonly previousEpisodeRequested = output();
  readonly nextEpisodeRequested = output();
  readonly upNextEpisodeSelected = output<EpisodeEntry>();
  /** Also to load a season once more. */
  readonly episodePanelSeasonSelected = output<string>();

  private readonly settings = inject(SettingsStore);
  private readonly addresses = inject(StreamAddressCopies);
  private readonly notices = inject(NoticesService);
  private readonly frame = viewChild<ElementRef<HTMLElement>>('frame');
  /**
   * Null until the frame has been measured, which counts as no room for a rail.
   */
  private readonly frameSize = signal<ElementSize | null>(null);
  private readonly episodeList = viewChild<TemplateRef<FullscreenPanelContext>>('episodeList');

  protected readonly title = computed(() => {
    const { title, isLive } = this.playback() ?? NOTHING;
    // `isLive` may be undefined, hence the strict comparison. Titles of films and episodes are
    // never asked to lose a prefix, whatever the setting says.
    return channelDisplayName(title, isLive === true && this.settings.stripCountryPrefix());
  });
  protected readonly episodeText = computed(() => {
    const { label, title } = this.episodeMetadata() ?? {};
    // Filtering first avoids a dangling dash: 'S02E05' and 'The Call' give 'S02E05 - The Call',
    // while a label alone stays 'S02E05'.
    return [label, title].filter(Boolean).join(' - ');
  });
  protected readonly mediaTitle = computed(() =>
    inlinePlayerMediaTitle(this.title(), this.episodeMetadata(), this.seriesTitle()),
  );
  /** The address may hold a login. It is copied whole, but not shown. */
  protected readonly shownUrl = computed(() => redactForLog(this.playback()?.streamUrl ?? ''));

  /** What other players draw leaves no room beside the picture. */
  private readonly playsInPage = computed(() => isWebPlayer(this.settings.player()));
  protected readonly ambientImage = computed(() => {
    const { isLive, thumbnail } = this.playback() ?? NOTHING;
    const isWanted = this.playsInPage() && this.settings.playerAmbientMode() && !isLive;
    return isWanted ? ambientImageValue(thumbnail) : null;
  });

  /**
   * Decided by the playback and not by the presence of series inputs, so episodes left in
   * `upNextEpisodes` offer nothing while something else plays.
   */
  private readonly isEpisode = computed(() => this.playback()?.contentInfo?.contentType === 'episode');
  /** Those that the rail shows; null when there is none. */
  protected readonly railEpisodes = computed(() => {
    const isWanted = this.playsInPage() && this.settings.playerUpNextRail();
    const isSeries = this.isEpisode() && !this.playback()?.isLive;
    const episodes = this.upNextEpisodes();
    // Every condition has to hold, and an empty list counts as none. The size is read last, so
    // while an earlier condition fails, resizing the frame does not compute this again.
    return isWanted && isSeries && episodes?.length && hasRoomForRail(this.frameSize()) ? episodes : null;
  });
  private readonly nextEpisode = computed(() => {
    const episodes = this.upNextEpisodes() ?? [];
    const playing = episodes.findIndex(({ isPlaying }) => isPlaying);
    // With the second of three episodes playing, index 1 leads to the third. After the last one
    // the lookup yields undefined, which becomes null. The check for `playing >= 0` matters
    // because a missing mark gives -1, and -1 + 1 would offer the first episode as the next.
    return (this.isEpisode() && playing >= 0 && episodes[playing + 1]) || null;
  });
  /**
   * The setting hides only the card. `requestNextEpisode` reads `nextEpisode` itself and can still
   * cross into another season with the card switched off.
   */
  protected readonly upNext = computed((): PlayerUpNextItem | null =>
    this.settings.playerUpNextCard() ? this.nextEpisode() : null,
  );

  /**
   * The active copy is left out, so a film whose single source is playing yields an empty list,
   * just like a film without copies.
   */
  protected readonly otherCopies = computed(
    () =>
      this.copies()
        ?.sources()
        .filter(({ isActive }) => !isActive) ?? [],
  );

  /** Lends the episodes to the fullscreen player. */
  readonly episodePanel = createEpisodePanelHost({
    template: this.episodeList,
    // Handed over as a function, so each call reads the current playback and not the one from the
    // time of construction.
    playback: () => this.playback() ?? NOTHING,
    seriesEpisodes: this.seriesEpisodes,
    playbackPositions: this.episodePlaybackPositions,
    seasonLoadStates: this.seasonLoadStates,
    seasonPosters: this.seasonPosters,
    seriesTitle: () => this.seriesTitle() ?? '',
    fallbackTitle: this.title,
  });

  constructor() {
    // Runs again whenever the frame element appears, disappears or is replaced, since `frame` is a
    // view query.
    effect((onCleanup) => {
      const frame = this.frame();
      // Forgets the size of the previous element at once. Otherwise the rail could be laid out by
      // old measurements until the observer reports.
      this.frameSize.set(null);
      // What `observeElementSize` returns goes to `onCleanup`, which calls it before the next run
      // and when the component is destroyed, so an old element is not observed any longer.
      if (frame) onCleanup(observeElementSize(frame.nativeElement, (size) => this.frameSize.set(size)));
    });
  }

  /** Navigation ends with the season. What comes next goes on in the one after it. */
  protected requestNextEpisode(): void {
    const next = this.nextEpisode();
    // Only an explicit false takes this way; missing navigation data does not. If the playing
    // episode closes its season and the list goes on with the next one, that entry is emitted
    // itself. With no entry behind it, the plain request goes out and the page decides.
    if (this.seriesNavigation()?.canNext === false && next) this.upNextEpisodeSelected.emit(next);
    else this.nextEpisodeRequested.emit();
  }

  protected async copyUrl(): Promise<void> {
    const { streamUrl = '', place } = this.playback() ?? {};
    // The unredacted address is passed on, unlike `shownUrl`, together with the playlist it
    // belongs to.
    const outcome = await this.addresses.copy(streamUrl, place?.playlistId);
    // Any outcome other than these two ends without a notice.
    if (outcome === 'copied') this.notices.show('PORTALS.STREAM_URL_COPIED');
    else if (outcome === 'failed') this.notices.show('PLAYBACK_DIAGNOSTICS.COPY_FAILED', { error: true });
  }
}
