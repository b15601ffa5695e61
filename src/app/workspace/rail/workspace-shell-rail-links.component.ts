/*
 * Hands its inputs on to the general rail links and fixes their variant to tiles, so that users of
 * this component can't choose another look.
 */
import { Component, input } from '@angular/core';
import type { WorkspaceSection } from '~/navigation/workspace-route';
import { PortalRailLinksComponent, type RailLink } from '~/widgets/rails/portal-rail-links.component';

/** A group of links as the rail shows them. */
@Component({
  selector: 'app-workspace-shell-rail-links',
  template: `<app-portal-rail-links
    variant="tiles"
    [links]="links()"
    [selectedSection]="selectedSection()"
    [activeClass]="activeClass()"
  />`,
  imports: [PortalRailLinksComponent],
})
export class WorkspaceShellRailLinksComponent {
  readonly links = input<readonly RailLink[]>([]);
  /**
   * Stays null as long as no section is given.
   */
  readonly selectedSection = input<WorkspaceSection | null>(null);
  /**
   * The type admits just these two class names.
   */
  readonly activeClass = input<'active' | 'is-active'>('is-active');
}
