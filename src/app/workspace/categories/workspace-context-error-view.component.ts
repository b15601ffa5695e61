import { Component, input } from '@angular/core';
import { PlaylistErrorViewComponent } from '~/widgets/states/playlist-error-view.component';

/** Says in the side panel why there is nothing to choose from. */
@Component({
  selector: 'app-workspace-context-error-view',
  template: `<app-playlist-error-view
    [viewType]="viewType()"
    [title]="title()"
    [description]="description()"
    [showIllustration]="showIllustration()"
    [showActionButtons]="false"
  />`,
  imports: [PlaylistErrorViewComponent],
})
export class WorkspaceContextErrorViewComponent {
  /** Already translated, like `description`. */
  readonly title = input<string>();
  readonly description = input<string>();
  readonly showIllustration = input(true);
  readonly viewType = input<'ERROR' | 'EMPTY_CATEGORY'>('ERROR');
}
