import {
  afterRenderEffect,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Router, RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { injectTranslator } from '~/core/locale/translator';
import type { WorkspaceSection } from '~/navigation/workspace-route';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import type { RailLink } from '~/widgets/rails/portal-rail-links.component';
import { buildSettingsLinks } from './rail-links';
import { WorkspaceShellRailLinksComponent } from './workspace-shell-rail-links.component';

/** The navigation at the edge of the window; in a narrow one a bar at the top. */
@Component({
  selector: 'app-workspace-shell-rail',
  templateUrl: './workspace-shell-rail.component.html',
  styleUrl: './workspace-shell-rail.component.scss',
  host: { role: 'navigation', '[class.macos]': 'isMacOS()' },
  hostDirectives: [FocusableGroupDirective],
  imports: [MatTooltip, RouterLink, TranslatePipe, WorkspaceShellRailLinksComponent],
})
export class WorkspaceShellRailComponent {
  readonly isMacOS = input(false);
  readonly brandLink = input('/workspace/dashboard');
  readonly brandTooltipKey = input('WORKSPACE.SHELL.RAIL_DASHBOARD');
  readonly brandAriaLabelKey = input('WORKSPACE.SHELL.OPEN_DASHBOARD');
  readonly workspaceLinks = input<readonly RailLink[]>([]);
  readonly primaryContextLinks = input<readonly RailLink[]>([]);
  readonly secondaryContextLinks = input<readonly RailLink[]>([]);
  readonly selectedSection = input<WorkspaceSection | null>(null);
  /** Colours the sections of the source by its kind. */
  readonly railProviderClass = input('rail-context-region');

  private readonly router = inject(Router);
  private readonly links = viewChild.required<ElementRef<HTMLElement>>('links');
  private readonly translate = injectTranslator();
  protected readonly settingsLinks = computed(() => buildSettingsLinks(this.translate));

  constructor() {
    afterRenderEffect({ read: () => this.router.lastSuccessfulNavigation() && this.showCurrentLink() });
  }

  /** Where the links don't fit, they scroll. */
  private showCurrentLink(): void {
    const current = this.links().nativeElement.querySelector('[aria-current]');
    current?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' });
  }
}
