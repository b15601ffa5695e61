import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Router, RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { observeElementSize } from '~/core/dom/element-size';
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
  imports: [MatTooltip, PortalRailLinksComponent, RouterLink, TranslatePipe],
})
export class WorkspaceShellRailComponent {
  protected readonly isMacOS = inject(RuntimeService).isMacOS;
  protected readonly routeState = inject(WorkspaceRouteStateService);
  private readonly router = inject(Router);
  private readonly links = viewChild.required<ElementRef<HTMLElement>>('links');
  private readonly translate = injectTranslator();
  protected readonly settingsLinks = computed(() => buildSettingsLinks(this.translate));

  constructor() {
    afterRenderEffect({ read: () => this.router.lastSuccessfulNavigation() && this.showCurrentLink() });
    const destroyRef = inject(DestroyRef);
    // A telephone that is turned has other room for them.
    afterNextRender(() =>
      destroyRef.onDestroy(observeElementSize(this.links().nativeElement, () => this.showCurrentLink())),
    );
  }

  /** Where the links don't fit, they scroll. */
  private showCurrentLink(): void {
    const current = this.links().nativeElement.querySelector('[aria-current]');
    current?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' });
  }
}
