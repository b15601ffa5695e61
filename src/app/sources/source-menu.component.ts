/*
 * Puts what can be done with one source behind a menu button and works out which actions apply to
 * it. The computed flags join the given source with the import state, the busy state, the platform
 * and the permission to manage. The handlers only pass the source that is current at the time of
 * the click to the service for refreshing, dialogs, export or deletion. Account information is the
 * exception: that wish goes out to the parent as an event.
 */
import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatDivider } from '@angular/material/divider';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule, MatMenuTrigger } from '@angular/material/menu';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { SOURCE_IMPORTS, WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import { PlaylistBusyService } from '~/playlists/refresh/playlist-busy.service';
import { PlaylistRefreshActionService } from '~/playlists/refresh/playlist-refresh-action.service';
import { PlaylistDeleteActionService } from '~/playlists/removal/playlist-delete-action.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { PlaylistExportService } from './playlist-export.service';
import { SourceDialogsService } from './source-dialogs.service';

/** What can be done with a source, and whether something is being done. */
@Component({
  selector: 'app-source-menu',
  templateUrl: './source-menu.component.html',
  styleUrl: './source-menu.component.scss',
  imports: [MatDivider, MatIcon, MatIconButton, MatMenuModule, MatProgressSpinner, TranslatePipe],
})
export class SourceMenuComponent {
  readonly playlist = input.required<PlaylistMeta>();
  /** Names the button. */
  readonly sourceName = input.required<string>();
  /** Whether the source can also be exported and removed here. */
  readonly canManage = input(false);
  /**
   * Carries no value: the parent has bound the source itself and so knows which one is meant.
   */
  readonly accountInfoRequested = output();

  protected readonly shellActions = inject(WORKSPACE_SHELL_ACTIONS);
  private readonly busy = inject(PlaylistBusyService);
  /**
   * Null where nothing provides the token; isImporting is then false, so a source counts as not
   * being imported.
   */
  private readonly imports = inject(SOURCE_IMPORTS, { optional: true });
  private readonly refreshAction = inject(PlaylistRefreshActionService);
  private readonly deleteAction = inject(PlaylistDeleteActionService);
  private readonly exports = inject(PlaylistExportService);
  private readonly dialogs = inject(SourceDialogsService);
  private readonly isTv = inject(TvRuntimeService).isTvPlatform;
  private readonly trigger = viewChild.required(MatMenuTrigger);

  protected readonly isImporting = computed(() => this.imports?.isSourceBusy(this.playlist()._id) ?? false);
  /**
   * Wider than isImporting: it also covers what the busy service reports. Refreshing below is
   * ruled out here by an import alone; for other work, the refresh service's own canRefresh
   * decides.
   */
  protected readonly isBusy = computed(() => this.isImporting() || this.busy.isBusy(this.playlist()._id));
  protected readonly canRefresh = computed(
    () => !this.isImporting() && this.refreshAction.canRefresh(this.playlist()),
  );
  protected readonly isXtream = computed(() => sourceTypeOf(this.playlist()) === 'xtream');
  /**
   * Needs both conditions: an m3u source with canManage gives true, an xtream source gives false
   * even with canManage.
   */
  protected readonly canExport = computed(() => this.canManage() && sourceTypeOf(this.playlist()) === 'm3u');
  /**
   * A TV offers no removal, whatever canManage says.
   */
  protected readonly canRemove = computed(() => this.canManage() && !this.isTv());

  /**
   * Lets a parent open the menu from outside. The trigger is a required view query, so this throws
   * when called before the view exists.
   */
  open(): void {
    this.trigger().openMenu();
  }

  protected refresh(): void {
    void this.refreshAction.refresh(this.playlist());
  }

  protected showDetails(): void {
    void this.dialogs.openInfo(this.playlist());
  }

  protected export(): void {
    void this.exports.exportPlaylist(this.playlist());
  }

  protected remove(): void {
    this.deleteAction.confirmAndDelete(this.playlist());
  }
}
