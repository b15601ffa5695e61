import { BreakpointObserver } from '@angular/cdk/layout';
import { Component, computed, ElementRef, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { PlaylistSwitcherComponent } from '~/sources/switcher/playlist-switcher.component';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { LabelDirective } from '~/widgets/label.directive';
import { WorkspaceSearchService } from '../search/workspace-search.service';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';
import { WorkspaceShellFacade } from '../shell/workspace-shell.facade';
import { KeyboardShortcutsService } from '../shortcuts/keyboard-shortcuts.service';
import { isApplePlatform } from '../shortcuts/shortcut-keys';
import { WorkspaceHeaderService } from './workspace-header.service';

/** The bar above the page. */
@Component({
  selector: 'app-workspace-shell-header',
  templateUrl: './workspace-shell-header.component.html',
  styleUrl: './workspace-shell-header.component.scss',
  host: { role: 'banner' },
  imports: [
    LabelDirective,
    MatIcon,
    MatIconButton,
    MatTooltip,
    PlaylistSwitcherComponent,
    RouterLink,
    TranslatePipe,
  ],
})
export class WorkspaceShellHeaderComponent {
  protected readonly header = inject(WorkspaceHeaderService);
  protected readonly search = inject(WorkspaceSearchService);
  protected readonly routeState = inject(WorkspaceRouteStateService);
  protected readonly facade = inject(WorkspaceShellFacade);
  protected readonly shortcuts = inject(KeyboardShortcutsService);
  protected readonly drawer = inject(ContextDrawerService);
  private readonly isOnTv = inject(TvRuntimeService).tvFocusEnabled();

  private readonly searchInput = viewChild<ElementRef<HTMLInputElement>>('searchInput');
  private readonly drawerToggle = viewChild('drawerToggle', { read: ElementRef });

  private readonly phone = toSignal(inject(BreakpointObserver).observe('(max-width: 480px)'));
  /** Beside the name of the source, telephones have room for one word. */
  protected readonly hasRoomForHint = computed(
    () => !this.phone()?.matches || this.routeState.isSettingsRoute(),
  );

  protected readonly isApple = isApplePlatform();
  protected readonly downloadsSuffix = computed(() => {
    const count = this.facade.activeDownloadsCount();
    return count > 0 ? ` (${count})` : '';
  });

  protected onSearchEnter(field: HTMLInputElement): void {
    this.search.onSearchEnter(field.value);
    // The keyboard of a telephone covers what was found. A remote control goes on from the field.
    if (!this.isOnTv && matchMedia('(pointer: coarse)').matches) field.blur();
  }

  focusSearchInput({ select = false } = {}): void {
    const field = this.searchInput()?.nativeElement;
    if (!field) return;
    field.focus();
    if (select) field.select();
  }

  containsSearchInput(element: EventTarget | null): boolean {
    return element !== null && element === this.searchInput()?.nativeElement;
  }

  /** Tells whether the button took the focus; wide windows don't show it. */
  focusContextDrawerToggle(): boolean {
    const button = this.drawerToggle()?.nativeElement as HTMLElement | undefined;
    button?.focus();
    return button !== undefined && document.activeElement === button;
  }
}
