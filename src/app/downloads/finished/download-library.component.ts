/*
 * Prepares finished downloads for a wall of covers and reports what the user asks for, without
 * carrying anything out itself. Small helpers give the template title, poster and facts for either
 * shape of entity: a series with its members, or a single item. Requests leave through three
 * outputs, and those that concern one download are held back while that download has an action
 * under way.
 */
import { Component, input, output } from '@angular/core';
import { formatDate } from '@angular/common';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { DownloadItem } from '~common/downloads/download';
import { countKey } from '~/core/locale/count-key';
import { intlLocaleSignal } from '~/core/locale/interface-locale';
import { injectTranslator } from '~/core/locale/translator';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { CoverComponent } from '~/widgets/cards/cover.component';
import type { DownloadActionRequest, DownloadActionType } from '../actions/download-actions.service';
import type { DownloadLibraryEntity, SeriesEntity } from '../listing/download-library-entities';
import { DownloadSourceMenuHeaderComponent } from '../source/download-source-menu-header.component';

const KINDS: Record<DownloadLibraryEntity['kind'], { badge: string; icon: string }> = {
  movie: { badge: 'DOWNLOADS.MOVIE', icon: 'movie' },
  catchup: { badge: 'DOWNLOADS.CATCHUP', icon: 'live_tv' },
  episode: { badge: 'DOWNLOADS.EPISODE', icon: 'live_tv' },
  series: { badge: 'DOWNLOADS.SERIES', icon: 'tv' },
};

/** Finished downloads as a wall of covers; the episodes of a series share one. */
@Component({
  selector: 'app-download-library',
  templateUrl: './download-library.component.html',
  styleUrl: './download-library.component.scss',
  imports: [
    CoverComponent,
    DownloadSourceMenuHeaderComponent,
    FocusableGroupDirective,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatTooltip,
    TranslatePipe,
  ],
})
export class DownloadLibraryComponent {
  /**
   * Read as a signal while the template renders, so a change of language also renews the dates.
   */
  private readonly locale = intlLocaleSignal();
  private readonly translate = injectTranslator();

  readonly entities = input.required<readonly DownloadLibraryEntity[]>();
  /** Downloads with an action under way. */
  readonly pendingIds = input<ReadonlySet<number>>(new Set());
  /**
   * The parent must run the action and keep pendingIds up to date, as this component does not mark
   * an item busy after emitting.
   */
  readonly itemAction = output<DownloadActionRequest>();
  readonly openRequested = output<DownloadItem>();
  readonly episodesOpened = output<SeriesEntity>();

  protected readonly kinds = KINDS;

  /**
   * Gives the one download that stands for a cover, so that code made for a single item also works
   * for a series.
   */
  protected representativeOf(entity: DownloadLibraryEntity): DownloadItem {
    return entity.kind === 'series' ? entity.representative : entity.item;
  }

  protected titleOf(entity: DownloadLibraryEntity): string {
    return entity.kind === 'series' ? entity.title : entity.item.title;
  }

  protected posterOf(entity: DownloadLibraryEntity): string | undefined {
    // A missing poster stays undefined, while one made of spaces becomes an empty string; both are
    // falsy.
    return (entity.kind === 'series' ? entity.posterUrl : entity.item.posterUrl)?.trim();
  }

  protected episodesText({ members }: SeriesEntity): string {
    // The number is used twice: to choose the translation key and as the value shown in the text.
    return this.translate(countKey('DOWNLOADS.EPISODE_COUNT_', members.length), { count: members.length });
  }

  protected seasonsText({ firstSeason: first, lastSeason: last }: SeriesEntity): string {
    // The test is against undefined, so a season 0 is still shown. Checking the first season is
    // enough to leave the text out.
    if (first === undefined) return '';
    return first === last
      ? this.translate('DOWNLOADS.SEASON', { season: first })
      : this.translate('DOWNLOADS.SEASON_RANGE', { first, last });
  }

  protected programmeText({ catchup }: DownloadItem): string {
    if (!catchup) return '';
    // formatDate reads a number as milliseconds, so the seconds are multiplied by 1000. The filter
    // drops a missing channel name, which leaves the date without a leading dot.
    return [catchup.channelName, formatDate(catchup.startTimestamp * 1000, 'medium', this.locale())]
      .filter(Boolean)
      .join(' · ');
  }

  protected emitAction(type: DownloadActionType, item: DownloadItem): void {
    // A click on a busy item is dropped without a message, which keeps a quick second click from
    // asking for the same action again once pendingIds holds the id.
    if (!this.pendingIds().has(item.id)) this.itemAction.emit({ type, item });
  }

  protected openDetails(item: DownloadItem): void {
    // A programme is played instead of opened. emitAction makes the pending check itself, so only
    // the other branch needs one here.
    if (item.contentType === 'catchup') this.emitAction('play', item);
    else if (!this.pendingIds().has(item.id)) this.openRequested.emit(item);
  }
}
