import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ChannelListSkeletonComponent } from '~/widgets/channels/channel-list-skeleton.component';
import type { ChannelListView } from './channel-list-view';

/** Stands in for the lists while the channels are read, in the shape of the one that is to come. */
@Component({
  selector: 'app-channel-list-loading-state',
  template: `
    <p class="title" [class.visually-hidden]="view() === 'groups'" role="status">
      {{ 'CHANNELS.LOADING' | translate }}
    </p>
    <div class="lists" aria-hidden="true">
      @if (view() === 'groups') {
        <div class="groups">
          <p class="title">{{ 'CHANNELS.GROUPS' | translate }}</p>
          @for (width of groupLabelWidths; track $index) {
            <div class="group">
              <span class="label"><span class="skeleton" [style.width.%]="width"></span></span>
              <span class="count skeleton"></span>
            </div>
          }
        </div>
      }
      <div class="channels">
        @if (view() === 'groups') {
          <span class="heading skeleton"></span>
        }
        <app-channel-list-skeleton [count]="9" [showEpg]="showEpg()" [actionCount]="2" />
      </div>
    </div>
  `,
  styleUrl: './channel-list-loading-state.component.scss',
  imports: [ChannelListSkeletonComponent, TranslatePipe],
})
export class ChannelListLoadingStateComponent {
  readonly view = input<ChannelListView>('all');
  readonly showEpg = input(true);

  /** In percent; uneven on purpose, equal bars look like a table. */
  protected readonly groupLabelWidths = [78, 66, 84, 58, 73, 69, 81, 62, 76, 71];
}
