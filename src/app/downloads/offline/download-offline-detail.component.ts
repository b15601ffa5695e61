/*
 * Shows the page of one downloaded title, built from the download list and the snapshots stored
 * with it. The route parameter becomes a numeric id, buildOfflineDetail turns that id and the list
 * into `detail`, and the title view, season tabs and episode list are all computed from it. The
 * constructor starts loading the list, leaves the page when a title that was shown disappears, and
 * asks for fresh metadata for the opened download. Actions go through DownloadActionsService,
 * whose pending ids flow back into the episode list.
 */
import { Component, computed, effect, inject, input, linkedSignal, resource, untracked } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { Router } from '@angular/router';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { DownloadItem, MetadataPerson } from '~common/downloads/download';
import { formatDownloadSize } from '~/core/byte-size';
import { injectTranslator } from '~/core/locale/translator';
import { formatDuration } from '~/core/text/duration';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { type ShownTitle, TitleViewComponent } from '~/portal/details/title-view.component';
import { DetailActionsDirective } from '~/widgets/detail/detail-slots';
import { SeasonTabsComponent } from '~/widgets/seasons/season-tabs.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { DownloadActionsService } from '../actions/download-actions.service';
import { DownloadSourceNavigationService } from '../source/download-source-navigation.service';
import { buildOfflineDetail } from './offline-detail';
import { OfflineMetadataService } from './offline-metadata.service';

/**
 * A missing picture becomes null here, while toPeople in offline-metadata.ts turns null back into
 * undefined for storage. No list at all stays undefined.
 */
const toCredits = (people: MetadataPerson[] | undefined) =>
  people?.map(({ name, role, profileUrl = null, tmdbPersonId }) => ({
    name,
    character: role,
    profileUrl,
    tmdbPersonId,
  }));

/** A downloaded film or series, from what is on disk alone. */
@Component({
  selector: 'app-download-offline-detail',
  templateUrl: './download-offline-detail.component.html',
  styleUrl: './download-offline-detail.component.scss',
  providers: [DownloadActionsService, DownloadSourceNavigationService],
  imports: [
    DetailActionsDirective,
    IllustratedMessageComponent,
    MatButton,
    MatIcon,
    MatIconButton,
    MatTooltip,
    SeasonTabsComponent,
    TitleViewComponent,
    TranslatePipe,
  ],
})
export class DownloadOfflineDetailComponent {
  /** A parameter of the route. */
  readonly downloadId = input('');

  private readonly router = inject(Router);
  private readonly entry = inject(HistoryEntry);
  private readonly downloads = inject(DownloadsService);
  private readonly sources = inject(DownloadSourceNavigationService);
  private readonly metadata = inject(OfflineMetadataService);
  private readonly translations = inject(TranslateService);
  private readonly translate = injectTranslator();
  protected readonly actions = inject(DownloadActionsService);

  /**
   * Text that isn't all digits, such as the empty default, "-3" or "12a", gives 0 instead of NaN;
   * "12" gives 12.
   */
  private readonly id = computed(() => (/^\d+$/.test(this.downloadId()) ? Number(this.downloadId()) : 0));
  protected readonly detail = computed(() => buildOfflineDetail(this.id(), this.downloads.downloads()));
  /**
   * A reload doesn't count as loading while the title is still found, so a page already shown
   * keeps its state.
   */
  protected readonly isLoading = computed(
    () => !this.detail() && (!this.downloads.hasLoadedDownloads() || this.downloads.isLoadingDownloads()),
  );
  /**
   * `detail` can be null, so all fields are read from a possibly empty object. The title uses ||
   * so that an empty snapshot title gives way to the download's own. Minutes become seconds: 95 is
   * passed on as 5700. Only a film gets a size here, since a series has one for each episode.
   */
  protected readonly shown = computed((): ShownTitle => {
    const { snapshot, download, kind } = this.detail() ?? {};
    const size =
      kind === 'movie' ? formatDownloadSize(download?.totalBytes ?? download?.bytesDownloaded) : '';
    return {
      title: snapshot?.title || download?.title || '',
      description: snapshot?.plot,
      posterUrl: snapshot?.posterUrl ?? download?.posterUrl,
      backdropUrl: snapshot?.backdropUrl,
      year: snapshot?.year,
      genre: snapshot?.genres?.slice(0, 5).join(', '),
      rating: snapshot?.rating,
      duration: formatDuration((snapshot?.durationMinutes ?? 0) * 60),
      tmdbCast: toCredits(snapshot?.cast),
      tmdbDirectors: toCredits(snapshot?.creators),
      moreTags: [this.translate('DOWNLOADS.OFFLINE_DETAIL.AVAILABLE'), ...(size ? [size] : [])],
    };
  });

  protected readonly seasonKeys = computed(() => [...(this.detail()?.seasons.keys() ?? [])]);
  /**
   * Two episodes in season 1 and one without a season give { '1': 2, '': 1 }.
   */
  protected readonly episodeCounts = computed(() =>
    Object.fromEntries([...(this.detail()?.seasons ?? [])].map(([key, { length }]) => [key, length])),
  );
  /**
   * The list of keys is a new array after each change of `detail`, so this runs often and must
   * keep the user's choice. With seasons 1 and 2 and the choice on 2, it stays on 2; once season 2
   * is gone, the season of the opened episode is taken, then the first one.
   */
  protected readonly selectedSeason = linkedSignal<string[], string | undefined>({
    source: this.seasonKeys,
    computation: (keys, previous) => {
      const own = String(this.detail()?.download.seasonNumber ?? '');
      // Compared with undefined and not tested for truth, because the empty text is a real key:
      // that of episodes without a season.
      return [previous?.value, own].find((key) => key !== undefined && keys.includes(key)) ?? keys.at(0);
    },
  });
  /**
   * Pending ids are read in here, so an episode's state changes with them without a change in the
   * download list.
   */
  protected readonly episodes = computed(() => {
    const { pendingIds } = this.actions;
    return (this.detail()?.seasons.get(this.selectedSeason() ?? '') ?? []).map((episode) => ({
      ...episode,
      size: formatDownloadSize(episode.download.totalBytes ?? episode.download.bytesDownloaded),
      isPending: pendingIds().has(episode.download.id),
    }));
  });

  /** The title in its source; null when that is gone. */
  protected readonly target = resource({
    // The id alone is the parameter, so a new list with the same download doesn't resolve the
    // source again. While it is undefined the loader doesn't run.
    params: () => this.detail()?.download.id,
    loader: async () => {
      const { download, snapshot } = this.detail() ?? {};
      if (!download) return null;
      // The merged snapshot replaces the download's own, so the lookup also gets what other
      // episodes of the series know.
      return this.sources.resolveProviderTarget({ ...download, metadataSnapshot: snapshot });
    },
  });

  constructor() {
    void this.downloads.loadDownloads();
    // There was a page, until the file was found missing.
    let hadDetail = false;
    // A page that never had a title stays where it is. The flag is a plain variable, so setting it
    // doesn't run the effect again, and clearing it before going back makes one loss cause one
    // step back.
    effect(() => {
      if (this.detail()) hadDetail = true;
      else if (hadDetail && !this.isLoading()) {
        hadDetail = false;
        this.goBack();
      }
    });
    // Not each time that the list has come again.
    const openedId = computed(() => this.detail()?.download.id);
    // `openedId` compares by value and `detail` is read untracked. Tracking `detail` would ask for
    // a renewal after each list update, including the one that follows storing the renewed
    // snapshot.
    effect(() => {
      const language = this.translations.currentLang() ?? 'en';
      const detail = openedId() === undefined ? null : untracked(this.detail);
      if (detail) void this.metadata.refresh(detail, language);
    });
  }

  protected run(type: 'play' | 'reveal', item: DownloadItem): void {
    void this.actions.run({ type, item });
  }

  /**
   * Without a resolved target nothing happens; the error is for a navigation that reports failure.
   */
  protected async viewInPortal(): Promise<void> {
    const target = this.target.value();
    if (target && !(await this.sources.navigateResolvedTarget(target))) this.actions.showActionError();
  }

  /**
   * The fallback is the present address without its number, query and fragment:
   * "/a/offline/12?x=1" gives "/a/offline".
   */
  protected goBack(): void {
    this.entry.goBackOr(this.router.url.replace(/\/\d+(?:[?#].*)?$/, ''));
  }
}
