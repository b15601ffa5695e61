import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';

/** Stands in a list where no channel matches the search. */
@Component({
  selector: 'app-no-channels-found',
  template: `
    <app-illustrated-message
      icon="search_off"
      [title]="'CHANNELS.NO_SEARCH_RESULTS' | translate"
      [description]="'CHANNELS.TRY_DIFFERENT_SEARCH' | translate"
    />
  `,
  imports: [IllustratedMessageComponent, TranslatePipe],
})
export class NoChannelsFoundComponent {}
