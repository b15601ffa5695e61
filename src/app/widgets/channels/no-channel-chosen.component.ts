import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PortalEmptyStateComponent } from '../states/portal-empty-state.component';

/** Stands in the place of the player until a channel is chosen, and brings back a hidden list of them. */
@Component({
  selector: 'app-no-channel-chosen',
  template: `
    @if (isListHidden()) {
      <app-portal-empty-state
        icon="view_sidebar"
        [message]="'LAYOUT.CHANNELS_LIST_HIDDEN' | translate"
        [hint]="'LAYOUT.CHANNELS_LIST_HIDDEN_HINT' | translate"
        [actionLabel]="'LAYOUT.SHOW_CHANNELS_LIST' | translate"
        actionIcon="chevron_right"
        (action)="restore.emit()"
      />
    } @else {
      <app-portal-empty-state [message]="'CHANNELS.SELECT_CHANNEL_PLAYBACK' | translate" />
    }
  `,
  styles: ':host { display: grid; flex: 1; }',
  imports: [PortalEmptyStateComponent, TranslatePipe],
})
export class NoChannelChosenComponent {
  readonly isListHidden = input.required<boolean>();
  readonly restore = output();
}
