/*
 * Derives what the season panel shows from the page's inputs through signals and hands the user's
 * wishes back as outputs. The season keys and the presence of positions decide `selectedSeason`;
 * from it follow the shown episodes, the poster and the presenters for watching and downloads.
 * Marking runs in a circle: a toggle method emits a request, and the result comes back as new
 * `playbackPositions`, from which the watched counts and states are computed again. `hasMarked`
 * and `reportedSeason` are plain fields, not signals, so writing them triggers no recomputation.
 */
import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaybackPosition } from '~common/players/player-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { injectTranslator } from '~/core/locale/translator';
import { hasSameContent } from '~/core/same-content';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import { isPositionWatched } from '~/library/positions/position-progress';
import { isSpecials } from '~/library/positions/series-quick-start';
import { orderSeasonKeys } from '~/player/episodes/series-episodes';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { neighbourControl } from '~/tv/focus/neighbour-control';
import { PictureDirective } from '~/widgets/picture.directive';
import { SeasonTabsComponent } from '~/widgets/seasons/season-tabs.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import type { SeasonDownloadAdapter } from '../season-downloads/season-download-adapter';
import { SeasonDownloadPresenter } from '../season-downloads/season-download-presenter';
import {
  buildEpisodeInfoDialogData,
  EpisodeInfoDialogComponent,
  type EpisodeInfoDialogData,
} from './episode-info-dialog.component';
import { type EpisodePlayState, haveOwnPictures, showEpisode, type ShownEpisode } from './episode-state';
import { EpisodeComponent } from './episode.component';
import { EPISODE_DIALOG_PLAY, resolveAutoSeasonKey } from './season-choice';
import { type EpisodeLayout, SeasonHeaderComponent } from './season-header.component';
import { SeasonWatchPresenter } from './season-watch-presenter';
import {
  buildWatchedEpisodePosition,
  type EpisodeWatchToggle,
  type SeasonWatchToggle,
  type SeriesEpisodes,
  type SeriesWatchToggle,
} from './watch-toggles';

/**
 * The local storage key of the chosen layout. Under another key the stored choice is no longer
 * found and the grid comes back.
 */
const LAYOUT_KEY = 'tivox_episode_view_mode';

/**
 * The seasons and episodes of a series. It chooses the season and tells what the user wants; the page around it plays,
 * stores positions and loads seasons.
 */
@Component({
  selector: 'app-season-container',
  templateUrl: './season-container.component.html',
  styleUrl: './season-container.component.scss',
  imports: [
    EpisodeComponent,
    IllustratedMessageComponent,
    MatButton,
    MatProgressSpinner,
    PictureDirective,
    SeasonHeaderComponent,
    SeasonTabsComponent,
    TranslatePipe,
  ],
})
export class SeasonContainerComponent {
  /**
   * Searched for rendered episodes by `onKey` and `showPlayingEpisode`.
   */
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly dialogs = inject(MatDialog);
  private readonly translate = injectTranslator();

  /**
   * Episodes by season key. A list may be null or undefined, so reads here fall back to an empty
   * list or skip the season.
   */
  readonly seasons = input.required<SeriesEpisodes>();
  readonly seriesId = input.required<number>();
  /** Without one nothing can be marked as watched. */
  readonly playlistId = input.required<string>();
  /** The episodes of the chosen season are on their way. */
  readonly isLoading = input(false);
  /** They could not be had. */
  readonly hasFailed = input(false);
  /** By the episode's id. */
  readonly playbackPositions = input<ReadonlyMap<number, PlaybackPosition>>(new Map());
  /** The ids of the episodes that are being opened, play in mpv or VLC, and play on the page. */
  readonly openingEpisodeId = input<number | null>();
  readonly activeEpisodeId = input<number | null>();
  readonly playingEpisodeId = input<number | null>();
  readonly seasonDescriptions = input<Readonly<Record<string, string>>>();
  /**
   * By season key, as `poster` looks them up with the selected season.
   */
  readonly seasonPosters = input<Readonly<Record<string, string>>>();
  /** The page still marks a season or the series. */
  readonly seasonWatchBatchRunning = input(false);
  /** Whether the episodes of some seasons are not known yet. */
  readonly hasUnloadedSeasons = input(false);
  /** Absent where nothing is to be downloaded. */
  readonly downloads = input<SeasonDownloadAdapter | null>();

  readonly episodeClicked = output<XtreamEpisode>();
  readonly playbackToggleRequested = output<EpisodeWatchToggle>();
  readonly seasonPlaybackToggleRequested = output<SeasonWatchToggle>();
  readonly seriesPlaybackToggleRequested = output<SeriesWatchToggle>();
  /** Also the season that the panel chooses by itself. */
  readonly seasonSelected = output<string>();
  /** After `hasFailed`. */
  readonly retryRequested = output();

  /**
   * The equality check keeps the old array while the keys stay the same, for instance when a
   * season's episodes arrive. `selectedSeason` compares these arrays by identity and relies on
   * that.
   */
  protected readonly seasonKeys = computed(() => orderSeasonKeys(Object.keys(this.seasons())), {
    equal: hasSameContent,
  });
  /**
   * By season key; a season without a list counts 0.
   */
  protected readonly episodeCounts = computed(() => this.countEpisodes(() => true));
  protected readonly watchedCounts = computed(() =>
    this.countEpisodes((episode) => isPositionWatched(this.positionOf(episode))),
  );
  /**
   * The first season whose list holds the playing episode. It is undefined when nothing plays or
   * when that season has no episodes here yet.
   */
  protected readonly playingSeasonKey = computed(() => {
    const isPlaying = ({ id }: XtreamEpisode): boolean => Number(id) === this.playingEpisodeId();
    return Object.entries(this.seasons()).find(([, episodes]) => episodes?.some(isPlaying))?.[0];
  });

  /** Once the user has marked something, positions that come and go no longer lead to another season. */
  private hasMarked = false;
  /**
   * Holds only whether there are positions, not which. Going from none to one lets the season be
   * chosen again; going from one to two, or saving progress during playback, does not.
   */
  private readonly selectionBasis = computed(
    () => ({ keys: this.seasonKeys(), hasPositions: this.playbackPositions().size > 0 }),
    { equal: hasSameContent },
  );
  /**
   * Can be set directly, and such a choice lasts until `selectionBasis` changes. New season keys
   * lead to a new choice even after the user has marked something.
   */
  readonly selectedSeason = linkedSignal<{ keys: string[] }, string | undefined>({
    source: this.selectionBasis,
    // `chooseSeason` reads positions, episodes and what plays. Without `untracked` each change of
    // those would run this again and throw away the season that the user had picked.
    computation: ({ keys }, previous) =>
      previous?.source.keys === keys && this.hasMarked
        ? previous.value
        : untracked(() => this.chooseSeason(keys)),
  });
  /**
   * The season last emitted through `seasonSelected`.
   */
  private reportedSeason: string | undefined;

  /**
   * A missing or unknown stored value gives the grid.
   */
  protected readonly layout = signal<EpisodeLayout>(readLocalText(LAYOUT_KEY) === 'list' ? 'list' : 'grid');
  /**
   * Gets the signals themselves rather than their values, so its counts and states follow the
   * inputs.
   */
  protected readonly watch = new SeasonWatchPresenter({
    seasons: this.seasons,
    selectedSeason: this.selectedSeason,
    seriesId: this.seriesId,
    playlistId: this.playlistId,
    hasUnloadedSeasons: this.hasUnloadedSeasons,
    isBusy: this.seasonWatchBatchRunning,
    playingEpisodeIds: computed(() => {
      // Opening, active and playing episodes are all treated as playing here. The filter drops
      // null and undefined: 21, null and undefined give a set with 21 alone.
      const ids = [this.playingEpisodeId(), this.activeEpisodeId(), this.openingEpisodeId()];
      return new Set(ids.filter((id) => typeof id === 'number'));
    }),
    // Reads `playbackPositions` while the presenter computes, which makes its results depend on
    // the positions.
    isEpisodeWatched: (episode) => isPositionWatched(this.positionOf(episode)),
  });
  /**
   * Built again when the season, its episodes, a position or a play state changes, as each entry
   * carries its own position and state.
   */
  protected readonly episodes = computed(() => {
    const season = this.selectedSeason() ?? '';
    return (this.seasons()[season] ?? []).map((episode) =>
      showEpisode(
        episode,
        season,
        this.positionOf(episode),
        this.playStateOf(Number(episode.id)),
        this.translate,
      ),
    );
  });
  protected readonly seasonDownloads = new SeasonDownloadPresenter({
    adapter: this.downloads,
    selectedSeason: this.selectedSeason,
    selectedEpisodes: computed(() => this.seasons()[this.selectedSeason() ?? ''] ?? []),
  });
  /**
   * The grid shows pictures in any case, the list only if `haveOwnPictures` accepts the episodes.
   */
  protected readonly showsPictures = computed(
    () => this.layout() === 'grid' || haveOwnPictures(this.episodes()),
  );

  // The episodes are one tab stop, and the arrow keys lead from one to the next.
  protected readonly focusedEpisode = signal<number | null>(null);
  /**
   * Falls back to the first episode when the focused one is not in the list. With 12 focused, a
   * change to a season with 21 and 22 makes 21 the tab stop; otherwise the keyboard could no
   * longer enter the list. Undefined for an empty season.
   */
  protected readonly tabStop = computed(() => {
    const ids = this.episodes().map(({ id }) => id);
    return ids.find((id) => id === this.focusedEpisode()) ?? ids[0];
  });

  /**
   * Kept by URL and not by season: two seasons sharing a broken picture both lose it, while a new
   * URL for a season gets its own try.
   */
  private readonly failedPosters = signal<ReadonlySet<string>>(new Set());
  /**
   * Null when the season has no poster, when its poster failed, or when the series has a single
   * season.
   */
  protected readonly poster = computed(() => {
    const url = this.seasonPosters()?.[this.selectedSeason() ?? ''];
    return url && this.seasonKeys().length > 1 && !this.failedPosters().has(url) ? url : null;
  });

  constructor() {
    // Runs for the first choice as well as for later ones, whether they came from the user or from
    // `chooseSeason`.
    effect(() => {
      const season = this.selectedSeason();
      // A season that goes away and comes back, such as 1, undefined, 1, is reported once.
      if (season === undefined || season === this.reportedSeason) return;
      this.reportedSeason = season;
      this.seasonSelected.emit(season);
    });
  }

  /**
   * Reads the episodes from the page at each key press, so the neighbours are those rendered now,
   * in document order. The key keeps its usual effect, such as scrolling, unless the focus really
   * moved.
   */
  protected onKey(event: KeyboardEvent): void {
    const episodes = Array.from(this.host.querySelectorAll<HTMLElement>('app-episode .open'));
    if (moveFocusTo(neighbourControl(event, episodes))) event.preventDefault();
  }

  protected setLayout(layout: EpisodeLayout): void {
    this.layout.set(layout);
    writeLocalText(LAYOUT_KEY, layout);
  }

  /**
   * Makes a new set because a signal compares by identity; adding to the old one would leave
   * `poster` unchanged.
   */
  protected dropPoster(url: string): void {
    this.failedPosters.update((failed) => new Set(failed).add(url));
  }

  /**
   * The season has to change first: the element of the playing episode may exist only after the
   * next rendering, so scrolling waits for it.
   */
  protected showPlayingEpisode(): void {
    this.selectedSeason.set(this.playingSeasonKey());
    // Looks up the id when it runs, after rendering. Without a matching element nothing scrolls.
    const show = (): void =>
      this.host
        .querySelector(`[data-episode-id="${this.playingEpisodeId()}"]`)
        ?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    // Called from a user action, outside an injection context, hence the explicit injector.
    afterNextRender({ read: show }, { injector: this.injector });
  }

  protected showInfo({ episode }: ShownEpisode): void {
    this.dialogs
      .open<EpisodeInfoDialogComponent, EpisodeInfoDialogData, string>(EpisodeInfoDialogComponent, {
        data: buildEpisodeInfoDialogData(episode, this.selectedSeason()),
        width: '560px',
        maxWidth: 'calc(100vw - 32px)',
        autoFocus: 'dialog',
      })
      .afterClosed()
      .subscribe((answer) => {
        // Closing the dialog in another way gives a different answer or none, and nothing is
        // played. `afterClosed` completes by itself, so there is nothing to unsubscribe.
        if (answer === EPISODE_DIALOG_PLAY) this.episodeClicked.emit(episode);
      });
  }

  protected toggleEpisode({ episode, id, isWatched }: ShownEpisode): void {
    if (this.playlistId() === '') return;
    // Set before the request goes out. Clearing the only position turns `hasPositions` to false,
    // and without this flag the panel could jump to another season right after the click.
    this.hasMarked = true;
    const position = {
      episode,
      seriesId: this.seriesId(),
      playlistId: this.playlistId(),
      fallbackSeasonKey: this.selectedSeason(),
    };
    // A watched episode gets null, which clears its position; another gets a position at its end.
    this.playbackToggleRequested.emit({
      contentXtreamId: id,
      nextPosition: isWatched ? null : buildWatchedEpisodePosition(position),
    });
  }

  /**
   * The presenter refuses while the page is busy or nothing can be marked; then `hasMarked` stays
   * as it was.
   */
  protected toggleSeason(): void {
    const toggle = this.watch.seasonToggle();
    if (!toggle) return;
    this.hasMarked = true;
    this.seasonPlaybackToggleRequested.emit(toggle);
  }

  /**
   * The request list may be empty when only seasons without loaded episodes are left; it is
   * emitted all the same, for the page to complete.
   */
  protected toggleSeries(): void {
    const toggle = this.watch.seriesToggle();
    if (!toggle) return;
    this.hasMarked = true;
    this.seriesPlaybackToggleRequested.emit(toggle);
  }

  private chooseSeason(keys: readonly string[]): string | undefined {
    // Newest first. ISO times sort as text in the order of time, and a position without one
    // becomes '' and goes last. The spread makes a copy, so sorting leaves the map alone.
    const seen = [...this.playbackPositions().values()].sort((one, other) =>
      (other.updatedAt ?? '').localeCompare(one.updatedAt ?? ''),
    );
    // Specials are left out of the automatic choice unless the series has nothing else.
    const regular = keys.filter((key) => !isSpecials(key));
    return resolveAutoSeasonKey({
      keys: regular.length > 0 ? regular : keys,
      lastSeasonNumber: seen.at(0)?.seasonNumber,
      playingSeasonKey: this.playingSeasonKey(),
      seasons: this.seasons(),
      positionOf: (episode) => this.positionOf(episode),
      hasUnloadedSeasons: this.hasUnloadedSeasons(),
      episodeCounts: new Map(Object.entries(this.episodeCounts())),
      watchedCounts: new Map(Object.entries(this.watchedCounts())),
    });
  }

  /**
   * Ids may arrive as text while the map is keyed by numbers, so '12' must become 12 to be found.
   */
  private positionOf({ id }: XtreamEpisode): PlaybackPosition | undefined {
    return this.playbackPositions().get(Number(id));
  }

  /**
   * Opening is tested first, so an episode that is both opening and active shows as launching.
   */
  private playStateOf(id: number): EpisodePlayState {
    if (id === this.openingEpisodeId()) return 'launching';
    return id === this.activeEpisodeId() || id === this.playingEpisodeId() ? 'playing' : 'idle';
  }

  /**
   * Keeps each season key even without a list: two episodes in season 1 and null for season 2 give
   * 2 and 0.
   */
  private countEpisodes(counts: (episode: XtreamEpisode) => boolean): Record<string, number> {
    const seasons = Object.entries(this.seasons());
    return Object.fromEntries(
      seasons.map(([key, episodes]) => [key, (episodes ?? []).filter(counts).length]),
    );
  }
}
