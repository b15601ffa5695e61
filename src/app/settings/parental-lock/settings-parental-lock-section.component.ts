/*
 * Turns the parental lock on and off, changes its PIN and relock time, and locks or unlocks it by
 * hand. The lock service holds the state, and this class passes requests on and reports the
 * outcome in notices. What may ask for the PIN goes through one guarded method, so a second
 * request can't start while the first is open. The relock time and locking at once skip that
 * guard.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { type MatSelect, MatSelectModule } from '@angular/material/select';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { ParentalLockRelockMinutes } from '~common/settings/app-settings';
import { PARENTAL_LOCK_RELOCK_OPTIONS } from '~common/settings/settings-rules';
import { NoticesService } from '~/core/dialogs/notices.service';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsItemComponent } from '../layout/settings-item.component';

/** Switches the parental lock, which asks for the PIN. Everything here is stored at once, not with the form. */
@Component({
  selector: 'app-settings-parental-lock-section',
  templateUrl: './settings-parental-lock-section.component.html',
  styleUrls: ['../layout/settings-field.scss', './settings-parental-lock-section.component.scss'],
  providers: [FORM_FIELD_LOOK],
  imports: [
    MatButton,
    MatFormFieldModule,
    MatIcon,
    MatSelectModule,
    MatSlideToggle,
    SettingsGroupComponent,
    SettingsItemComponent,
    TranslatePipe,
  ],
})
export class SettingsParentalLockSectionComponent {
  protected readonly lock = inject(ParentalLockService);
  private readonly notices = inject(NoticesService);
  protected readonly relockOptions = PARENTAL_LOCK_RELOCK_OPTIONS;
  /** While a PIN is asked for or stored. What asked for it stays enabled, and has the focus again afterwards. */
  private isBusy = false;

  constructor() {
    // Not awaited, so the section can render before the lock is ready.
    void this.lock.initialize();
  }

  /** The switch moves only when the lock does: after the PIN. */
  protected async toggle(control: MatSlideToggle): Promise<void> {
    const isWanted = control.checked;
    // The control already holds the wanted state here, so that is read first and the control then
    // put back to the state of the lock. In the other order the wish would be lost.
    control.checked = this.lock.enabled();
    const isDone = await this.run(() => (isWanted ? this.lock.setupPin() : this.lock.disable()));
    const notice = isWanted ? 'ENABLED_TOAST' : 'DISABLED_TOAST';
    if (isDone) this.notices.show(`SETTINGS.PARENTAL_LOCK.${notice}`);
  }

  protected async changePin(): Promise<void> {
    if (await this.run(() => this.lock.changePin())) {
      this.notices.show('SETTINGS.PARENTAL_LOCK.PIN_CHANGED_TOAST');
    }
  }

  protected async setRelockMinutes(control: MatSelect, minutes: ParentalLockRelockMinutes): Promise<void> {
    if (await this.lock.setRelockMinutes(minutes)) return;
    // The select already shows the new choice. As it could not be stored, it goes back to the
    // minutes that the lock still has.
    control.value = this.lock.relockMinutes();
    this.notices.show('SETTINGS.SETTINGS_SAVE_FAILED', { action: 'CLOSE', error: true, duration: 10_000 });
  }

  protected lockNow(): void {
    this.lock.lock();
    this.notices.show('SETTINGS.PARENTAL_LOCK.LOCKED_TOAST');
  }

  protected async unlock(): Promise<void> {
    await this.run(() => this.lock.requestUnlock());
  }

  /**
   * Returns false without calling the operation when another one is running, which the callers
   * treat like a PIN that was not given: no notice. The flag is cleared even when the operation
   * rejects, as otherwise the section would refuse each later request.
   */
  private async run(operation: () => Promise<boolean>): Promise<boolean> {
    if (this.isBusy) return false;
    this.isBusy = true;
    try {
      return await operation();
    } finally {
      this.isBusy = false;
    }
  }
}
