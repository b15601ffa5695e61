/*
 * Shows season tabs in two states and the rail of coming episodes. Both sets of tabs read and
 * write one season signal, so a choice in either reaches the other too. The rail's items are built
 * once, and a press on one puts its label into a second signal, which the output element prints.
 */
import { Component, signal } from '@angular/core';
import { buildUpNextEpisodes } from '~/player/episodes/up-next-episodes';
import { UpNextRailComponent } from '~/player/episodes/up-next-rail.component';
import { SeasonTabsComponent } from '~/widgets/seasons/season-tabs.component';
import { PLAYING_EPISODE, SAMPLE_POSITIONS, sampleSeries } from './sample-series';
import { samplePicture } from './samples';
import { WidgetStateComponent } from './widget-state.component';

@Component({
  selector: 'app-episodes-section',
  template: `
    <app-widget-state label="Few seasons, one of them watched">
      <app-season-tabs
        seasonDescription="A year with the people who live along the river."
        playingSeasonKey="2"
        [seasonKeys]="['1', '2', 'Specials']"
        [selectedSeason]="season()"
        [episodeCounts]="{ '1': 10, '2': 10 }"
        [watchedCounts]="{ '1': 10, '2': 5 }"
        (seasonSelected)="season.set($event)"
        (backToPlayingRequested)="season.set('2')"
      />
    </app-widget-state>
    <app-widget-state label="Many seasons">
      <app-season-tabs
        [seasonKeys]="many"
        [selectedSeason]="season()"
        [episodeCounts]="{ '1': 10, '2': 8 }"
        [watchedCounts]="{ '1': 10 }"
        [seasonPosters]="posters"
        (seasonSelected)="season.set($event)"
      />
    </app-widget-state>
    <app-widget-state label="Beside the player">
      <app-up-next-rail
        style="height: 320px"
        [items]="upNext"
        (episodeSelected)="pressed.set($event.label)"
      />
      <output class="last-event">{{ pressed() }}</output>
    </app-widget-state>
  `,
  styleUrl: './section.scss',
  imports: [SeasonTabsComponent, UpNextRailComponent, WidgetStateComponent],
})
export class EpisodesSection {
  /**
   * A choice of '3' to '12' gives the first set of tabs a key that isn't among its own, and
   * 'Specials' does the same to the second set.
   */
  protected readonly season = signal('1');
  protected readonly pressed = signal('');
  /**
   * The keys '1' to '12', as text like the keys of the counts and posters. Only '1' and '2' have
   * an episode count.
   */
  protected readonly many = Array.from({ length: 12 }, (_, index) => String(index + 1));
  /**
   * Seasons '4' to '12' have no entry at all, so the tabs also meet a missing poster.
   */
  protected readonly posters = { '1': samplePicture(1), '2': samplePicture(2), '3': 'assets/not-there.png' };
  /**
   * The playing id 206 lies in the second of three seasons, so there are episodes before and after
   * it. Its position is 900 of 2700 seconds, a third of the way.
   */
  protected readonly upNext = buildUpNextEpisodes({
    episodesBySeason: sampleSeries(3),
    currentEpisodeId: PLAYING_EPISODE,
    playbackPositions: SAMPLE_POSITIONS,
  });
}
