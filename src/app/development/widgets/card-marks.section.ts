/*
 * Lays out covers at four stages of progress and, after them, the action for viewing a title in
 * its portal. That action gets its data from a fixed handoff object provided here.
 */
import { Component, signal } from '@angular/core';
import { CoverComponent } from '~/widgets/cards/cover.component';
import { ProgressCapsuleComponent } from '~/widgets/cards/progress-capsule.component';
import { WatchedBadgeComponent } from '~/widgets/cards/watched-badge.component';
import {
  VIEW_IN_PORTAL_HANDOFF,
  ViewInPortalActionComponent,
} from '~/widgets/detail/view-in-portal-action.component';
import { samplePicture } from './samples';
import { WidgetStateComponent } from './widget-state.component';

/**
 * The steps 89 and 90 lie on either side of the limit for the watched badge, which this template
 * sets itself with progress >= 90.
 */
@Component({
  selector: 'app-card-marks-section',
  template: `
    @for (progress of [0, 40, 89, 90]; track progress) {
      <app-widget-state [label]="progress + ' % watched'">
        <app-cover title="" [url]="picture">
          <app-progress-capsule [progress]="progress" />
          <app-watched-badge [isWatched]="progress >= 90" />
        </app-cover>
      </app-widget-state>
    }
    <app-widget-state label="In a title opened from the favourites"
      ><app-view-in-portal-action
    /></app-widget-state>
  `,
  styleUrl: './section.scss',
  host: { style: '--state-width: 172px' },
  providers: [
    {
      provide: VIEW_IN_PORTAL_HANDOFF,
      useValue: {
        viewInPortalAvailable: signal(true),
        viewInPortalPlaylistName: signal('Home TV'),
        // Does nothing, so pressing the action does not leave the page.
        openInPortal: () => undefined,
      },
    },
  ],
  imports: [
    CoverComponent,
    ProgressCapsuleComponent,
    ViewInPortalActionComponent,
    WatchedBadgeComponent,
    WidgetStateComponent,
  ],
})
export class CardMarksSection {
  protected readonly picture = samplePicture(7);
}
