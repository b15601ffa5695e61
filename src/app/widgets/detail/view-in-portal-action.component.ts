import { Component, computed, inject, InjectionToken } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';

/** Leaves a collection for the same title in its own source. */
export interface ViewInPortalHandoff {
  /** Whether a link to the title in its source can be built. */
  viewInPortalAvailable(): boolean;
  viewInPortalPlaylistName(): string | null;
  openInPortal(): void;
}

/** Provided by collections around the detail pages that they open. */
export const VIEW_IN_PORTAL_HANDOFF = new InjectionToken<ViewInPortalHandoff>('VIEW_IN_PORTAL_HANDOFF');

/** The last button of a detail page, there only when the page was opened from a collection. */
@Component({
  selector: 'app-view-in-portal-action',
  template: `
    @if (visible()) {
      <button
        matButton="outlined"
        type="button"
        [matTooltip]="
          playlistName() ? ('PORTALS.VIEW_IN_PORTAL_TOOLTIP' | translate: { name: playlistName() }) : ''
        "
        (click)="handoff?.openInPortal()"
      >
        <mat-icon>open_in_new</mat-icon>{{ 'PORTALS.VIEW_IN_PORTAL' | translate }}
      </button>
    }
  `,
  styleUrl: './view-in-portal-action.component.scss',
  host: { '[class.view-in-portal-action--hidden]': '!visible()' },
  imports: [MatButton, MatIcon, MatTooltip, TranslatePipe],
})
export class ViewInPortalActionComponent {
  protected readonly handoff = inject(VIEW_IN_PORTAL_HANDOFF, { optional: true });
  protected readonly visible = computed(() => this.handoff?.viewInPortalAvailable() ?? false);
  protected readonly playlistName = computed(() => this.handoff?.viewInPortalPlaylistName() ?? null);
}
