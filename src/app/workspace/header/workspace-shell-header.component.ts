import { Component, computed, ElementRef, input, output, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { HeaderAction } from '~/navigation/workspace-header-context.service';
import { PlaylistSwitcherComponent } from '~/sources/switcher/playlist-switcher.component';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { isApplePlatform } from '../shortcuts/shortcut-keys';

/** The bar above the page. It shows what it is given and reports what was pressed. */
@Component({
  selector: 'app-workspace-shell-header',
  templateUrl: './workspace-shell-header.component.html',
  styleUrl: './workspace-shell-header.component.scss',
  host: { role: 'banner' },
  hostDirectives: [FocusableGroupDirective],
  imports: [FocusableDirective, MatIcon, MatIconButton, MatTooltip, PlaylistSwitcherComponent, TranslatePipe],
})
export class WorkspaceShellHeaderComponent {
  readonly playlistTitle = input('');
  readonly playlistSubtitle = input('');
  /** Whether the page belongs to no source in particular. */
  readonly isOfAllSources = input(false);
  readonly searchQuery = input('');
  readonly canUseSearch = input(false);
  /** A translation key; the labels are translated already. */
  readonly searchPlaceholder = input('');
  readonly searchScopeLabel = input('');
  readonly searchStatusLabel = input('');
  readonly headerShortcut = input<HeaderAction | null>(null);
  readonly headerBulkAction = input<{
    icon: string;
    tooltip: string;
    ariaLabel: string;
    disabled: boolean;
  } | null>(null);
  readonly headerSidebarToggle = input<{ expanded: boolean; tooltip: string; ariaLabel: string } | null>(
    null,
  );
  readonly isDesktopShell = input(false);
  readonly hasNoPlaylists = input(false);
  readonly isDownloadsView = input(false);
  readonly activeDownloadsCount = input(0);
  readonly isSettingsRoute = input(false);
  readonly parentalLockState = input<'off' | 'locked' | 'unlocked'>('off');
  readonly showContextDrawerToggle = input(false);
  readonly isContextDrawerOpen = input(false);
  readonly contextDrawerToggleAriaKey = input('WORKSPACE.SHELL.CONTEXT_DRAWER_CATEGORIES_TOGGLE');
  readonly contextDrawerTooltipKey = input('WORKSPACE.SHELL.CONTEXT_DRAWER_CATEGORIES_TOOLTIP');

  readonly contextDrawerToggleRequested = output();
  readonly searchChanged = output<string>();
  readonly searchSubmitted = output<string>();
  readonly commandPaletteRequested = output();
  readonly shortcutsRequested = output();
  readonly headerShortcutRequested = output();
  readonly headerBulkActionRequested = output();
  readonly headerSidebarToggleRequested = output();
  readonly parentalLockToggleRequested = output();
  readonly downloadsRequested = output();
  readonly accountInfoForPlaylistRequested = output<PlaylistMeta>();

  private readonly searchInput = viewChild<ElementRef<HTMLInputElement>>('searchInput');
  private readonly drawerToggle = viewChild('drawerToggle', { read: ElementRef });

  protected readonly isApple = isApplePlatform();
  protected readonly downloadsSuffix = computed(() =>
    this.activeDownloadsCount() > 0 ? ` (${this.activeDownloadsCount()})` : '',
  );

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
