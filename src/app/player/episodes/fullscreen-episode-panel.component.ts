/*
 * Shows one season at a time and works out which: the one that holds the playing episode, until
 * the user picks another. The selected key leads to the season, and from that come the poster
 * strip and the key that decides about scrolling. Counts and posters are kept by season key for
 * the tabs. After rendering, the list is scrolled to the playing episode if the drawer is open and
 * its season is the one shown. Choices leave as outputs for the parent to act on.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  type ElementRef,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { CountKeyPipe } from '~/core/locale/count-key';
import { PictureDirective } from '~/widgets/picture.directive';
import { SeasonTabsComponent } from '~/widgets/seasons/season-tabs.component';
import type { EpisodePanelEpisode, EpisodePanelSeason } from './episode-panel-seasons';

/** The seasons and episodes of the playing series, in the drawer of a fullscreen player. It loads and plays nothing. */
@Component({
  selector: 'app-fullscreen-episode-panel',
  templateUrl: './fullscreen-episode-panel.component.html',
  styleUrls: ['./episode-entry.scss', './fullscreen-episode-panel.component.scss'],
  imports: [
    CountKeyPipe,
    MatButton,
    MatIcon,
    MatProgressSpinner,
    PictureDirective,
    SeasonTabsComponent,
    TranslatePipe,
  ],
})
export class FullscreenEpisodePanelComponent {
  readonly seasons = input.required<readonly EpisodePanelSeason[]>();
  /** Whether the drawer around it is open. */
  readonly open = input(false);
  /** Also to load a season once more. */
  readonly seasonSelected = output<string>();
  readonly episodeSelected = output<EpisodePanelEpisode>();

  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly playing = computed(() =>
    this.seasons()
      .flatMap(({ episodes }) => episodes)
      .find(({ isPlaying }) => isPlaying),
  );
  protected readonly playingSeasonKey = computed(() => this.playing()?.seasonKey);
  /**
   * Kept apart from the episode object: when the seasons are built anew with the same playing id,
   * this value stays equal and doesn't set off scrolling again.
   */
  private readonly playingEpisodeId = computed(() => this.playing()?.id);

  /** The user's choice stands until an episode of another season plays. */
  protected readonly selectedSeasonKey = linkedSignal({
    // While an episode plays, only its season key counts, so seasons that are built anew leave the
    // user's choice alone. When none plays, the list itself is the source, and a new list goes
    // back to its first season.
    source: () => this.playingSeasonKey() ?? this.seasons(),
    computation: (source) => (typeof source === 'string' ? source : source.at(0)?.key),
  });
  /**
   * The chosen key may be gone from a new list; then the first season is shown, or none if the
   * list is empty.
   */
  protected readonly selectedSeason = computed(
    () => this.seasons().find(({ key }) => key === this.selectedSeasonKey()) ?? this.seasons().at(0),
  );
  private readonly shownSeasonKey = computed(() => this.selectedSeason()?.key);

  protected readonly seasonKeys = computed(() => this.seasons().map(({ key }) => key));
  protected readonly episodeCounts = computed(() => this.bySeason(({ episodes }) => episodes.length));
  protected readonly watchedCounts = computed(() =>
    this.bySeason(({ episodes }) => episodes.filter(({ watched }) => watched).length),
  );
  protected readonly seasonPosters = computed(() => this.bySeason(({ posterUrl }) => posterUrl ?? ''));
  private readonly failedPosters = signal<ReadonlySet<string>>(new Set());
  protected readonly seasonStrip = computed(() => {
    const { posterUrl = '', episodes = [] } = this.selectedSeason() ?? {};
    // With a single season there is no strip. Failures are kept by address, so seasons with the
    // same poster lose it together.
    const isShown = posterUrl && this.seasons().length > 1 && !this.failedPosters().has(posterUrl);
    return isShown ? { posterUrl, count: episodes.length } : null;
  });

  constructor() {
    // The row must be in the page before it can be measured, hence after rendering. The signals
    // read here run it again when the drawer opens or the shown season or playing episode changes.
    afterRenderEffect({
      write: () => {
        const isShown = this.shownSeasonKey() === this.playingSeasonKey();
        // The id is checked as well because without a playing episode and without seasons both
        // keys are undefined, and so equal.
        if (this.playingEpisodeId() !== undefined && this.open() && isShown) this.showPlayingEpisode();
      },
    });
  }

  protected onSeasonSelected(key: string): void {
    this.selectedSeasonKey.set(key);
    this.seasonSelected.emit(key);
  }

  protected onEpisodeClick(episode: EpisodePanelEpisode): void {
    // A click on the playing episode does nothing, so it isn't started over.
    if (!episode.isPlaying) this.episodeSelected.emit(episode);
  }

  protected dropPoster(address: string): void {
    // A new set is needed: a signal compares by identity, so adding to the old one would notify
    // nobody.
    this.failedPosters.update((failed) => new Set(failed).add(address));
  }

  private bySeason<Value>(valueOf: (season: EpisodePanelSeason) => Value): Record<string, Value> {
    return Object.fromEntries(this.seasons().map((season) => [season.key, valueOf(season)]));
  }

  private showPlayingEpisode(): void {
    const list = this.list().nativeElement;
    const row = list.querySelector<HTMLElement>('[aria-current]');
    // Puts the middle of the row in the middle of the list: for a row at 900 that is 80 high, in a
    // list 600 high, 900 + (80 - 600) / 2 = 640. Near the top the result is negative, which the
    // browser takes as 0. This counts on offsetTop being measured from the list.
    if (row) list.scrollTop = row.offsetTop + (row.offsetHeight - list.clientHeight) / 2;
  }
}
