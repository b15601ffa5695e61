import { Component, computed, inject } from '@angular/core';
import { MAT_TOOLTIP_DEFAULT_OPTIONS, MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { injectTranslator } from '~/core/locale/translator';
import { PortalRailLinksComponent } from '~/widgets/rails/portal-rail-links.component';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';
import { buildSettingsLinks } from './rail-links';

/** The navigation at the edge of the window; in a narrow one a bar at the top. */
@Component({
  selector: 'app-workspace-shell-rail',
  templateUrl: './workspace-shell-rail.component.html',
  styleUrl: './workspace-shell-rail.component.scss',
  host: { role: 'navigation', '[class.macos]': 'isMacOS' },
  providers: [
    // The name of a link may lie over the next one, which can be clicked all the same.
    {
      provide: MAT_TOOLTIP_DEFAULT_OPTIONS,
      useFactory: () => ({
        ...inject(MAT_TOOLTIP_DEFAULT_OPTIONS, { skipSelf: true }),
        disableTooltipInteractivity: true,
      }),
    },
  ],
  imports: [MatTooltip, PortalRailLinksComponent, RouterLink, TranslatePipe],
})
export class WorkspaceShellRailComponent {
  protected readonly isMacOS = inject(RuntimeService).isMacOS;
  protected readonly routeState = inject(WorkspaceRouteStateService);
  private readonly translate = injectTranslator();
  protected readonly settingsLinks = computed(() => buildSettingsLinks(this.translate));
}
