import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { SourceFieldComponent } from '../forms/source-field.component';
import { buildManualGuide, type GuideSourcesForm } from './guide-sources-form';

/** Which programme guides an M3U list uses. */
@Component({
  selector: 'app-guide-sources-form',
  templateUrl: './guide-sources-form.component.html',
  styleUrl: './guide-sources-form.component.scss',
  hostDirectives: [FocusableGroupDirective],
  imports: [
    NgTemplateOutlet,
    MatButton,
    MatCheckbox,
    MatIcon,
    MatIconButton,
    MatTooltip,
    ReactiveFormsModule,
    SourceFieldComponent,
    TranslatePipe,
  ],
})
export class GuideSourcesFormComponent {
  readonly form = input.required<GuideSourcesForm>();

  private readonly guides = inject(EpgBridgeService);
  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  protected readonly canBrowse = this.guides.supportsFilePicker;
  protected readonly canRefresh = this.guides.supportsDataManagement;
  protected readonly field = { label: 'SETTINGS.EPG_URL_PLACEHOLDER' };

  protected add(): void {
    this.form().controls.manual.push(buildManualGuide());
  }

  protected remove(index: number): void {
    this.form().controls.manual.removeAt(index);
    this.form().markAsDirty();
  }

  protected async browse(control: FormControl<string>): Promise<void> {
    const path = await this.guides.pickEpgFile();
    if (!path) return;
    control.setValue(path);
    control.markAsDirty();
  }

  protected async refresh(url: string): Promise<void> {
    const trust = this.settings.getTrustOptions();
    const result = await this.guides.forceFetchEpg(url.trim(), trust).catch(() => null);
    if (result?.success) this.notices.show('EPG.FETCH_SUCCESS');
    else this.notices.show('EPG.ERROR', { action: 'CLOSE', error: true });
  }
}
