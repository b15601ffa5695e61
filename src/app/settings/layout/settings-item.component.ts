import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SETTINGS_SEARCH_ENTRIES } from '../search/settings-search-entries';

const ENTRIES = new Map(SETTINGS_SEARCH_ENTRIES.map((entry) => [entry.id, entry]));

/** One setting: its title and description as the search knows them, and the control inside this element. */
@Component({
  selector: 'app-settings-item',
  template: `
    <div class="text">
      <h3 [id]="titleId()">{{ entry().labelKey | translate }}</h3>
      @if (entry().descriptionKey; as key) {
        <p [id]="descriptionId()">{{ key | translate }}</p>
      }
      <ng-content select="[settingsNote]" />
    </div>
    <div class="control"><ng-content /></div>
  `,
  styleUrl: './settings-item.component.scss',
  host: { '[attr.data-setting-id]': 'setting()', '[class.wide]': 'isWide()' },
  imports: [TranslatePipe],
})
export class SettingsItemComponent {
  /** The id of its search entry. */
  readonly setting = input.required<string>();
  /** Whether the control stands under the text. */
  readonly isWide = input(false);

  protected readonly entry = computed(() => {
    const entry = ENTRIES.get(this.setting());
    if (!entry) throw new Error(`No search entry for the setting ${this.setting()}`);
    return entry;
  });
  /** For `aria-labelledby` and `aria-describedby` of the control. */
  readonly titleId = computed(() => `setting-${this.setting()}`);
  readonly descriptionId = computed(() => `setting-${this.setting()}-description`);
}
