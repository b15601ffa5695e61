/*
 * Hosts the full guide on a trial source that the component provides itself. The guide's token
 * points to the same instance through useExisting, so what the guide does to the source shows in
 * this page's signals. Around it the page tries out the import of a guide from a typed address,
 * the mapping of a channel and the collapsible dock.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { EpgGuideNowPlayingComponent } from '~/epg/guide/epg-guide-now-playing.component';
import { EPG_GUIDE_SOURCE } from '~/epg/guide/epg-guide-source';
import { EpgGuideComponent } from '~/epg/guide/epg-guide.component';
import { readGuideDockCollapsed, writeGuideDockCollapsed } from '~/epg/guide/guide-preferences';
import { EpgSourceStatusComponent } from '~/epg/imports/epg-source-status.component';
import { EpgMapping } from '~/epg/mapping/epg-mapping.service';
import { SAMPLE_GUIDES } from '../guide/sample-programs';
import { TrialGuideSource } from './trial-guide-source';

/** The full guide as a live page shows it, and everything around the import of guides. */
@Component({
  selector: 'app-full-guide-page',
  templateUrl: './full-guide-page.component.html',
  styleUrl: './full-guide-page.component.scss',
  providers: [TrialGuideSource, { provide: EPG_GUIDE_SOURCE, useExisting: TrialGuideSource }],
  imports: [EpgGuideComponent, EpgGuideNowPlayingComponent, EpgSourceStatusComponent, MatButton],
})
export class FullGuidePageComponent {
  protected readonly source = inject(TrialGuideSource);
  private readonly settings = inject(SettingsStore);
  private readonly epg = inject(EpgService);
  private readonly mapping = inject(EpgMapping);

  protected readonly isOpen = signal(false);
  protected readonly isDockCollapsed = signal(readGuideDockCollapsed());
  protected readonly address = signal('');
  /**
   * Searches only the channels of the current scope. Channel '12' is active at first, but
   * 'favorites' holds 1, 5, 9, 13 and so on, so there the name becomes empty.
   */
  protected readonly channelName = computed(
    () => this.source.channels().find(({ id }) => id === this.source.activeChannelId())?.name ?? '',
  );
  /**
   * Start counts, end does not, so of two adjoining programmes just one matches. No signal is read
   * here, so the first result is kept.
   */
  protected readonly program = computed(() => {
    const now = Date.now();
    return (
      SAMPLE_GUIDES.days().find(({ start, stop }) => Date.parse(start) <= now && now < Date.parse(stop)) ??
      null
    );
  });

  protected collapseDock(isCollapsed: boolean): void {
    this.isDockCollapsed.set(isCollapsed);
    // The signal updates the view, the write keeps the choice for the next time the page reads it.
    writeGuideDockCollapsed(isCollapsed);
  }

  /** As the settings do it. */
  protected async importGuide(): Promise<void> {
    // The steps run strictly one after another: the address is in the settings before the guide is
    // fetched, and a rejection in one step skips those after it.
    await this.settings.loadSettings();
    await this.settings.updateSettings({ epgUrl: [this.address()] });
    await this.epg.fetchEpg([this.address()]);
  }

  protected async map(): Promise<void> {
    // The ids are the same for every channel; only the name follows the active one.
    const channel = { playlistId: 'trial', channel: 'trial', channelName: this.channelName() };
    const hasChanged = await this.mapping.open(channel);
    this.source.lastEvent.set(`mapping changed: ${hasChanged}`);
  }

  protected toggleTheme(): void {
    document.body.classList.toggle('dark-theme');
  }
}
