/*
 * Gives the settings navigation its handlers and hands the search service to the template. Neither
 * handler keeps any state here: one closes the drawer, the other leaves the settings through the
 * history entry.
 */
import { Component, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { StartupPreferencesService } from '~/navigation/start-page/startup-preferences.service';
import { SettingsSearchService } from '~/settings/search/settings-search.service';

/** Leads to the sections of the settings, and tells in which of them a search finds something. */
@Component({
  selector: 'app-workspace-settings-context-panel',
  templateUrl: './workspace-settings-context-panel.component.html',
  styleUrls: ['./context-panel.scss', './workspace-settings-context-panel.component.scss'],
  imports: [MatIcon, RouterLink, RouterLinkActive, TranslatePipe],
})
export class WorkspaceSettingsContextPanelComponent {
  private readonly entry = inject(HistoryEntry);
  private readonly preferences = inject(StartupPreferencesService);
  private readonly drawer = inject(ContextDrawerService);
  protected readonly settings = inject(SettingsSearchService);

  /**
   * Only closes the drawer; it does not navigate itself.
   */
  protected onSectionClicked(): void {
    this.drawer.close();
  }

  /**
   * The start path is asked for at the click and not when the panel is made, so it is the answer
   * of that moment that is passed along.
   */
  protected onBack(): void {
    this.entry.goBackOr(this.preferences.getFirstAvailableWorkspacePath());
  }
}
