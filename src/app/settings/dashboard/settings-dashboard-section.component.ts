/*
 * Offers a checkbox for the dashboard as a whole and one for each rail that the settings search
 * lists as visible. A fixed table pairs the id of a row with the name of its form control, and its
 * order is the order on the page. A row appears only if its id is spelled here exactly as in the
 * search entries. The checkboxes work on the controls of the shared settings form.
 */
import { Component, computed, inject } from '@angular/core';
import type { DashboardRailsSettings } from '~common/settings/app-settings';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsCheckboxComponent } from '../layout/settings-checkbox.component';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsSearchService } from '../search/settings-search.service';

/** In the order of the dashboard, by the ids of their rows. */
const RAILS: readonly [setting: string, rail: keyof DashboardRailsSettings][] = [
  ['dashboard-hero', 'hero'],
  ['dashboard-rail-continue-watching', 'continueWatching'],
  ['dashboard-rail-live-favorites', 'liveFavorites'],
  ['dashboard-rail-recent-live', 'recentlyWatchedLive'],
  ['dashboard-rail-favorite-vod', 'favoriteMoviesAndSeries'],
  ['dashboard-rail-sources', 'recentSources'],
  ['dashboard-rail-xtream-added', 'xtreamRecentlyAdded'],
  ['dashboard-rail-tmdb-trending', 'tmdbTrending'],
  ['dashboard-rail-tmdb-recommendations', 'tmdbRecommendations'],
];

/** Whether there is a dashboard, and what is on it. */
@Component({
  selector: 'app-settings-dashboard-section',
  template: `
    <app-settings-group
      icon="dashboard"
      titleKey="SETTINGS.DASHBOARD"
      subtitleKey="SETTINGS.DASHBOARD_SUBTITLE"
    >
      <app-settings-checkbox setting="show-dashboard" [control]="controls.showDashboard" />
      @for (rail of rails(); track rail[0]) {
        <app-settings-checkbox [setting]="rail[0]" [control]="controls.dashboardRails.controls[rail[1]]" />
      }
    </app-settings-group>
  `,
  imports: [SettingsCheckboxComponent, SettingsGroupComponent],
})
export class SettingsDashboardSectionComponent {
  protected readonly controls = inject(SettingsFormService).form.controls;
  /**
   * Kept as a signal and read while the rails are computed, so the rows follow its changes.
   * Without an entry 'dashboard-rail-sources', say, that row is dropped and the others keep their
   * order; the control `recentSources` stays in the form with its value.
   */
  private readonly entries = inject(SettingsSearchService).visibleEntries;
  /** Those that this device can fill. */
  protected readonly rails = computed(() =>
    RAILS.filter(([setting]) => this.entries().some(({ id }) => id === setting)),
  );
}
