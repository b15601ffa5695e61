/*
 * Lets the user test the key for the film metadata service and see and clear the cache of what was
 * fetched. The key comes from the shared settings form, so the test takes what stands in the field
 * at that moment. The cache statistics are read on construction and again after a clear that
 * worked. Key test and cache have their own state and don't wait for each other.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { formatDownloadSize } from '~/core/byte-size';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { CountKeyPipe } from '~/core/locale/count-key';
import { TmdbApiService } from '~/library/metadata/tmdb-api.service';
import { TmdbCacheService, type TmdbCacheStats } from '~/library/metadata/tmdb-cache.service';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsCheckboxComponent } from '../layout/settings-checkbox.component';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsItemComponent } from '../layout/settings-item.component';

/** Details of films and series from the film metadata service. */
@Component({
  selector: 'app-settings-tmdb-section',
  templateUrl: './settings-tmdb-section.component.html',
  styleUrls: ['../layout/settings-field.scss', './settings-tmdb-section.component.scss'],
  providers: [FORM_FIELD_LOOK],
  imports: [
    CountKeyPipe,
    MatButton,
    MatFormFieldModule,
    MatIcon,
    MatInput,
    ReactiveFormsModule,
    SettingsCheckboxComponent,
    SettingsGroupComponent,
    SettingsItemComponent,
    TranslatePipe,
  ],
})
export class SettingsTmdbSectionComponent {
  private readonly api = inject(TmdbApiService);
  private readonly cache = inject(TmdbCacheService);
  private readonly form = inject(SettingsFormService);
  protected readonly controls = this.form.form.controls;

  protected readonly isEnabled = computed(() => this.form.value().tmdb.enabled);
  protected readonly apiKey = computed(() => this.form.value().tmdb.apiKey.trim());
  protected readonly refusedKey = this.api.refusedKey;
  /** Of the key that stands in the field. */
  protected readonly keyTest = linkedSignal<string, 'idle' | 'testing' | 'success' | 'error'>({
    source: this.apiKey,
    // A changed key drops the verdict on the old one. Blanks around the key don't, because the
    // trimmed key stays equal and the source doesn't change.
    computation: () => 'idle',
  });
  /** Undefined until they are read, null when they can't be. */
  protected readonly cacheStats = signal<TmdbCacheStats | null | undefined>(undefined);
  protected readonly isClearing = signal(false);
  protected readonly formatSize = formatDownloadSize;

  constructor() {
    void this.readCacheStats();
  }

  protected async testApiKey(): Promise<void> {
    const key = this.apiKey();
    this.keyTest.set('testing');
    const isAccepted = await this.api.validateApiKey(key);
    // The key may have been edited during the request. The state has then gone back to idle, and a
    // late answer about the old key must not replace that.
    if (key === this.apiKey()) this.keyTest.set(isAccepted ? 'success' : 'error');
  }

  protected async clearCache(): Promise<void> {
    this.isClearing.set(true);
    // A null result puts the statistics straight into the state for "can't be read", without
    // asking the cache again.
    if ((await this.cache.clear()) === null) this.cacheStats.set(null);
    else await this.readCacheStats();
    this.isClearing.set(false);
  }

  private async readCacheStats(): Promise<void> {
    this.cacheStats.set(await this.cache.getStats());
  }
}
