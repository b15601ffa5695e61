import { Component, computed, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { IllustratedMessageComponent } from './illustrated-message.component';

/** What the program does, for those who have not begun yet. */
const WELCOME_FEATURE_CARDS = [
  {
    icon: 'live_tv',
    titleKey: 'HOME.PLAYLISTS.FEATURE_LIVE_TITLE',
    descKey: 'HOME.PLAYLISTS.FEATURE_LIVE_DESC',
  },
  {
    icon: 'movie',
    titleKey: 'HOME.PLAYLISTS.FEATURE_VOD_TITLE',
    descKey: 'HOME.PLAYLISTS.FEATURE_VOD_DESC',
  },
  {
    icon: 'event_note',
    titleKey: 'HOME.PLAYLISTS.FEATURE_EPG_TITLE',
    descKey: 'HOME.PLAYLISTS.FEATURE_EPG_DESC',
    desktopOnly: true,
  },
  {
    icon: 'download_for_offline',
    titleKey: 'HOME.PLAYLISTS.FEATURE_OFFLINE_TITLE',
    descKey: 'HOME.PLAYLISTS.FEATURE_OFFLINE_DESC',
    desktopOnly: true,
  },
];

/**
 * Fills a page or a list that has nothing to show. Content of the page stands below, links in `welcome-dashboard` below its
 * text; `welcome-sources` is a place for content and shows nothing itself.
 */
@Component({
  selector: 'app-empty-state',
  templateUrl: './empty-state.component.html',
  styleUrl: './empty-state.component.scss',
  imports: [IllustratedMessageComponent, MatButton, MatIcon, TranslatePipe],
})
export class EmptyStateComponent {
  readonly type = input.required<'welcome-dashboard' | 'welcome-sources' | 'no-results' | 'no-data'>();

  // Of `welcome-dashboard` and `no-data`.
  readonly titleKey = input('');
  readonly descriptionKey = input('');

  // Of `no-data` alone.
  readonly icon = input('inbox');
  readonly secondaryActionLabelKey = input<string>();

  /** Whether `welcome-dashboard` also names what only the desktop version can do. */
  readonly showDesktopOnlyValueProps = input(false);

  readonly secondaryActionClicked = output();

  protected readonly featureCards = computed(() =>
    WELCOME_FEATURE_CARDS.filter(({ desktopOnly }) => !desktopOnly || this.showDesktopOnlyValueProps()),
  );
}
