import { Component, computed, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { isActive, Router, RouterLink } from '@angular/router';
import type { WorkspaceSection } from '~/navigation/workspace-route';

export interface RailLink {
  icon: string;
  /** Already translated, like `label`. */
  tooltip: string;
  /** The name of the link, where it is not the tooltip. */
  label?: string;
  path: string[];
  section?: WorkspaceSection;
  /** Whether the link is the current one only on exactly its own address. */
  exact?: boolean;
}

/** Icon links below each other, with the current one marked. */
@Component({
  selector: 'app-portal-rail-links',
  template: `
    @for (link of entries(); track link.address) {
      <a
        [routerLink]="link.path"
        [matTooltip]="link.tooltip"
        matTooltipPosition="after"
        [attr.aria-label]="link.label ?? link.tooltip"
        [attr.aria-current]="link.isCurrent ? 'page' : null"
        [style.--entry]="$index"
      >
        <mat-icon>{{ link.icon }}</mat-icon>
      </a>
    }
  `,
  styleUrl: './portal-rail-links.component.scss',
  host: { '[style.--links]': 'entries().length' },
  imports: [MatIcon, MatTooltip, RouterLink],
})
export class PortalRailLinksComponent {
  readonly links = input<readonly RailLink[]>([]);
  readonly selectedSection = input<WorkspaceSection | null>(null);

  private readonly router = inject(Router);
  protected readonly entries = computed(() =>
    this.links().map((link) => {
      const address = link.path.join('/');
      const icon = address.includes('/workspace/sources') ? 'playlist_play' : link.icon;
      return { ...link, address, icon, isCurrent: this.isCurrent(link) };
    }),
  );

  /** The section of the page decides where there is one: pages below a section belong to it. */
  private isCurrent({ path, section, exact }: RailLink): boolean {
    const selected = this.selectedSection();
    if (selected && section) return selected === section;
    return isActive(this.router.createUrlTree(path), this.router, {
      paths: exact ? 'exact' : 'subset',
      queryParams: 'ignored',
    })();
  }
}
