import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';

/** Stands in a list without channels. */
@Component({
  selector: 'app-no-channels-found',
  template: `
    <app-illustrated-message
      icon="search_off"
      [title]="(isSearched() ? 'CHANNELS.NO_SEARCH_RESULTS' : 'CHANNELS.NO_CHANNELS_FOUND') | translate"
      [description]="isSearched() ? ('CHANNELS.TRY_DIFFERENT_SEARCH' | translate) : ''"
    />
  `,
  imports: [IllustratedMessageComponent, TranslatePipe],
})
export class NoChannelsFoundComponent {
  /** Whether another search text may find some. */
  readonly isSearched = input(true);
}
