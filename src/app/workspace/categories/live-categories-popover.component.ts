/*
 * Wraps the context panel in a modal dialog for a live page. It does not remove itself: it reports
 * through closed that it wants to go, and whoever attached it has to take it away.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { afterNextRender, Component, ElementRef, inject, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { LIVE_CATEGORIES_POPOVER } from '~/navigation/live-panels/live-panels-controller';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';
import { WorkspaceContextPanelComponent } from './workspace-context-panel.component';

/** The categories over a live page whose column of categories is hidden. */
@Component({
  selector: 'app-workspace-live-categories-popover',
  templateUrl: './live-categories-popover.component.html',
  styleUrl: './live-categories-popover.component.scss',
  host: { role: 'dialog', 'aria-modal': 'true', '[attr.aria-label]': 'label' },
  imports: [CdkTrapFocus, MatIcon, TranslatePipe, WorkspaceContextPanelComponent],
})
export class LiveCategoriesPopoverComponent {
  protected readonly popover = inject(LIVE_CATEGORIES_POPOVER);
  protected readonly routeState = inject(WorkspaceRouteStateService);
  /**
   * Worked out once, when the dialog is created.
   */
  protected readonly label = this.routeState.translateText('LAYOUT.CHOOSE_CATEGORY');

  readonly closed = output();

  constructor() {
    // inject works during construction but not in the callback below, which runs after the first
    // render, so the element is fetched here.
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Until there are categories, which take it.
    afterNextRender(() => host.querySelector('button')?.focus());
  }
}
