/*
 * Frames the content of discover and actor pages and leaves the loading to them: they hand in
 * whether they load or have failed, and `retry` tells them to ask again. Only the way back and the
 * state of the metadata key are its own concern.
 */
import { Component, inject, input, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { TmdbApiService } from '~/library/metadata/tmdb-api.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { PORTAL_TITLES } from './title-matches';

/** The frame of discover and actor pages: the way back, and their content or why there is none yet. */
@Component({
  selector: 'app-discover-page',
  templateUrl: './discover-page.component.html',
  styleUrl: './discover-page.component.scss',
  host: { 'data-scroll-place': 'page' },
  imports: [
    IllustratedMessageComponent,
    MatButton,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    RouterLink,
    TranslatePipe,
  ],
})
export class DiscoverPageComponent {
  private readonly entry = inject(HistoryEntry);
  /**
   * Has to be provided above the page, as the title matches need it too; without it the page can't
   * be created.
   */
  private readonly portal = inject(PORTAL_TITLES);

  readonly isLoading = input(false);
  /** The metadata service did not answer. */
  readonly hasFailed = input(false);
  readonly retry = output();
  protected readonly isKeyRefused = inject(TmdbApiService).isKeyRefused;

  protected goBack(): void {
    // The root of the open source is where the user lands if there is nothing to go back to. It is
    // read at the click, so it is the current one.
    this.entry.goBackOr(this.portal.root());
  }
}
