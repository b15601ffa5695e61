/*
 * Puts a message with a button where the list was; a press is only passed on through `restore`, so
 * the parent has to show the list again.
 */
import { Component, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PortalEmptyStateComponent } from '../states/portal-empty-state.component';

/** Stands where a hidden channel list was, and brings it back. */
@Component({
  selector: 'app-channel-list-hidden-state',
  template: `
    <app-portal-empty-state
      icon="view_sidebar"
      [message]="'LAYOUT.CHANNELS_LIST_HIDDEN' | translate"
      [hint]="'LAYOUT.CHANNELS_LIST_HIDDEN_HINT' | translate"
      [actionLabel]="'LAYOUT.SHOW_CHANNELS_LIST' | translate"
      actionIcon="chevron_right"
      (action)="restore.emit()"
    />
  `,
  imports: [PortalEmptyStateComponent, TranslatePipe],
})
export class ChannelListHiddenStateComponent {
  /**
   * Carries no value, and nothing changes here when it fires.
   */
  readonly restore = output();
}
