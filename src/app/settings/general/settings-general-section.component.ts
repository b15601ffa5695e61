/*
 * Connects the general section's template to the settings form that the sections share. It keeps
 * no state of its own: the inputs write into the shared controls, and saving is left to the form
 * service. The lists of options are constants, which become fields here because a template sees
 * only the members of its class.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsCheckboxComponent } from '../layout/settings-checkbox.component';
import { SettingsChoiceComponent } from '../layout/settings-choice.component';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsSelectComponent } from '../layout/settings-select.component';
import {
  COVER_SIZE_OPTIONS,
  LANGUAGE_OPTIONS,
  STARTUP_BEHAVIOR_OPTIONS,
  STARTUP_WINDOW_MODE_OPTIONS,
  THEME_OPTIONS,
} from './general-options';

/** Language, look, start-up and the requests to portals. */
@Component({
  selector: 'app-settings-general-section',
  templateUrl: './settings-general-section.component.html',
  imports: [
    SettingsCheckboxComponent,
    SettingsChoiceComponent,
    SettingsGroupComponent,
    SettingsSelectComponent,
    TranslatePipe,
  ],
})
export class SettingsGeneralSectionComponent {
  protected readonly runtime = inject(RuntimeService);
  /**
   * Not provided in root or here, so an injector above has to provide it; a provider of its own
   * would give this section a separate form that is not saved with the rest.
   */
  private readonly form = inject(SettingsFormService);
  protected readonly controls = this.form.form.controls;
  /**
   * A signal of the whole raw form, disabled fields included, so the template can react to other
   * fields.
   */
  protected readonly value = this.form.value;

  protected readonly languages = LANGUAGE_OPTIONS;
  protected readonly themes = THEME_OPTIONS;
  protected readonly coverSizes = COVER_SIZE_OPTIONS;
  protected readonly startupBehaviors = STARTUP_BEHAVIOR_OPTIONS;
  protected readonly startupWindowModes = STARTUP_WINDOW_MODE_OPTIONS;
}
