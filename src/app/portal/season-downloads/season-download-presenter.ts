/*
 * Derives the download buttons of a season from signals and carries out their clicks. The sources
 * give candidates, and these joined with the list and the reservations give the rows and the
 * number of eligible episodes. Clicks read the same derived values, so they act on the current
 * state. New downloads go through the shared coordinator, while resuming and playing go to the
 * downloads service by way of the action runner. The fields call inject, so an instance must be
 * created in an injection context.
 */
import { computed, inject, type Signal, signal } from '@angular/core';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { NoticesService } from '~/core/dialogs/notices.service';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { ItemActionRunner } from '~/library/downloads/item-action-runner';
import { buildEpisodeDownloadRow, type EpisodeDownloadRow } from './episode-download-row';
import type { SeasonDownloadAdapter } from './season-download-adapter';
import { SeasonDownloadCoordinator } from './season-download-coordinator';

interface SeasonDownloadSources {
  /** Absent where nothing is to be downloaded. */
  adapter: Signal<SeasonDownloadAdapter | null | undefined>;
  selectedSeason: Signal<string | undefined>;
  selectedEpisodes: Signal<readonly XtreamEpisode[]>;
}

const NOTICE_MS = 5000;

/** The download buttons of one season panel. */
export class SeasonDownloadPresenter {
  private readonly downloads = inject(DownloadsService);
  private readonly coordinator = inject(SeasonDownloadCoordinator);
  private readonly notices = inject(NoticesService);
  private readonly actions = new ItemActionRunner();
  private readonly isAdding = signal(false);
  readonly batchRunning = this.isAdding.asReadonly();

  readonly presentationVisible = computed(() => this.downloads.isAvailable() && !!this.sources.adapter());

  /** Apart from the list of downloads, which is new again and again while something runs. */
  private readonly candidates = computed(() => {
    const { adapter, selectedSeason, selectedEpisodes } = this.sources;
    const season = selectedSeason();
    const create = adapter();
    if (!this.presentationVisible() || !create || season === undefined) return new Map();
    // Keyed by the episode object itself, so a lookup needs the very instance that
    // selectedEpisodes gave; an equal copy finds nothing. An episode that can't be told apart
    // stays in the map with null.
    return new Map(selectedEpisodes().map((episode) => [episode, create.createCandidate(episode, season)]));
  });
  readonly rowByEpisode = computed((): ReadonlyMap<XtreamEpisode, EpisodeDownloadRow> => {
    const isListKnown = this.downloads.hasAuthoritativeDownloadList();
    return new Map(
      [...this.candidates()].map(([episode, candidate]) => {
        // A null candidate passes on as a null match, which makes the row blocked.
        const match = candidate && this.coordinator.resolveDownload(candidate.identity);
        const isPending = !!candidate && this.coordinator.isPending(candidate.identity);
        return [episode, buildEpisodeDownloadRow(match, { isPending, isListKnown })];
      }),
    );
  });
  readonly eligibleEpisodeCount = computed(
    () => [...this.candidates().values()].filter((one) => one && this.coordinator.isEligible(one)).length,
  );
  /**
   * The count drops as soon as episodes are reserved, but an episode that fails is freed during
   * the run, so batchRunning is needed to keep the button off until the end.
   */
  readonly seasonDisabled = computed(() => this.batchRunning() || this.eligibleEpisodeCount() === 0);

  constructor(private readonly sources: SeasonDownloadSources) {}

  async runEpisodeAction(episode: XtreamEpisode): Promise<void> {
    // Taken at the moment of the click. A second quick click finds the row already pending and
    // falls through all the actions below.
    const row = this.rowByEpisode().get(episode);
    const candidate = this.candidates().get(episode);
    if (!row || !candidate) return;
    const { download, presentation } = row;
    if (presentation.action === 'resume' && download) {
      await this.actions.run(download.id, () => this.downloads.resumeDownload(download.id));
    }
    if (presentation.action === 'play' && download) {
      await this.actions.runWithFile(download, (path) => this.downloads.playDownload(path));
    }
    if (presentation.action !== 'download') return;
    const outcome = await this.coordinator.enqueueOne(candidate);
    // Added and skipped need no notice, as the row itself shows where the episode stands.
    if (outcome === 'failed') {
      this.notices.show('DOWNLOADS.EPISODE_DOWNLOAD_FAILED', { duration: NOTICE_MS, error: true });
    }
  }

  async enqueueSeason(): Promise<void> {
    if (this.seasonDisabled()) return;
    // Set with no await after the check above, so a second call in the same turn already finds the
    // button disabled.
    this.isAdding.set(true);
    try {
      // All candidates are passed, not just the eligible ones, so the skipped count covers the
      // whole season. The counts also fill in the text of the notice.
      const params = await this.coordinator.enqueueSeason([...this.candidates().values()]);
      const key = params.failed > 0 ? 'SEASON_QUEUE_RESULT_WITH_FAILURES' : 'SEASON_QUEUE_RESULT';
      this.notices.show(`DOWNLOADS.${key}`, { params, duration: NOTICE_MS });
    } finally {
      // Loading the list may reject, and without the finally the season button would then stay
      // disabled.
      this.isAdding.set(false);
    }
  }
}
