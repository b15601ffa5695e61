/*
 * Gives a template the sample names and a text signal, for showing the widgets that stand where
 * there is nothing to list or a playlist has failed.
 */
import { Component, signal } from '@angular/core';
import { NoChannelChosenComponent } from '~/widgets/channels/no-channel-chosen.component';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { PlaylistErrorViewComponent } from '~/widgets/states/playlist-error-view.component';
import { PortalEmptyStateComponent } from '~/widgets/states/portal-empty-state.component';
import { SAMPLE_NAMES } from './samples';
import { WidgetStateComponent } from './widget-state.component';

@Component({
  selector: 'app-empty-states-section',
  templateUrl: './empty-states.section.html',
  styleUrl: './section.scss',
  imports: [
    EmptyStateComponent,
    NoChannelChosenComponent,
    PlaylistErrorViewComponent,
    PortalEmptyStateComponent,
    WidgetStateComponent,
  ],
})
export class EmptyStatesSection {
  /**
   * The record itself and not its entries: a name is reached by its key, such as names.long with
   * its 300 characters.
   */
  protected readonly names = SAMPLE_NAMES;
  protected readonly pressed = signal('');
}
