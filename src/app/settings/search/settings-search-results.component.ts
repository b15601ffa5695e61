/*
 * Lists the hits of a settings search as buttons, or a hint when there are none. It doesn't search
 * or navigate: query and results come in from the parent, and a click only hands the chosen entry
 * back. The count is a status, so screen readers announce it when it changes.
 */
import { Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import type { SettingsSearchEntry } from './settings-search-entries';
import type { SettingsSearchResult } from './settings-search.service';

/** What a search in the settings found, in place of a section. */
@Component({
  selector: 'app-settings-search-results',
  template: `
    <app-settings-group titleKey="SETTINGS.SEARCH_RESULTS_TITLE">
      <p role="status">
        {{ 'SETTINGS.SEARCH_RESULTS_COUNT' | translate: { query: query(), count: results().length } }}
      </p>
      <ul>
        @for (result of results(); track result.entry.id) {
          <li>
            <button type="button" (click)="selected.emit(result.entry)">
              <mat-icon aria-hidden="true">{{ result.section.icon }}</mat-icon>
              <span class="text">
                <b>{{ result.label }}</b>
                {{ result.description }}
              </span>
              <span class="section">{{ result.sectionLabel }}</span>
              <mat-icon aria-hidden="true" class="mirrored">chevron_right</mat-icon>
            </button>
          </li>
        } @empty {
          <li class="nothing">
            <mat-icon aria-hidden="true">search_off</mat-icon>
            {{ 'SETTINGS.SEARCH_EMPTY_HINT' | translate }}
          </li>
        }
      </ul>
    </app-settings-group>
  `,
  styleUrl: './settings-search-results.component.scss',
  imports: [MatIcon, SettingsGroupComponent, TranslatePipe],
})
export class SettingsSearchResultsComponent {
  /**
   * Used only in the text with the count. The results are not filtered by it here.
   */
  readonly query = input.required<string>();
  /**
   * Shown in the given order. The rows are tracked by the id of the entry, so an entry should
   * appear only once.
   */
  readonly results = input.required<readonly SettingsSearchResult[]>();
  readonly selected = output<SettingsSearchEntry>();
}
