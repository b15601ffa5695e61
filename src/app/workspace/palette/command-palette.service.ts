import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialog, type MatDialogRef } from '@angular/material/dialog';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { ViewCommandsService } from '~/navigation/view-commands.service';
import { SettingsSearchService } from '~/settings/search/settings-search.service';
import type { CommandBuilderContext, PaletteCommand } from './palette-command';
import { PlayerSwitchCommandsService } from './player-switch-commands.service';
import { RecentCommandsService } from './recent-commands.service';
import { buildSettingsEntryCommands } from './settings-commands';
import {
  type PaletteDialogData,
  type PaletteDialogResult,
  WorkspaceCommandPaletteComponent,
} from './workspace-command-palette.component';
import { assemblePaletteCommands } from './workspace-commands';

type PaletteDialog = MatDialogRef<WorkspaceCommandPaletteComponent, PaletteDialogResult>;

/** Opens the command palette and runs what was chosen there, for as long as the frame exists. */
@Injectable()
export class CommandPaletteService {
  private readonly dialogs = inject(MatDialog);
  private readonly destroyRef = inject(DestroyRef);
  private readonly viewCommands = inject(ViewCommandsService);
  private readonly embeddedMpv = inject(EmbeddedMpvSupportService);
  private readonly settingsSearch = inject(SettingsSearchService);
  private readonly recentCommands = inject(RecentCommandsService);
  private dialog?: PaletteDialog;
  private isOpening = false;

  constructor() {
    inject(PlayerSwitchCommandsService);
  }

  /** Opens the palette with a text to search for, or closes the open one. */
  async openCommandPalette(builder: CommandBuilderContext, query: string): Promise<void> {
    if (this.dialog) return this.dialog.close();
    if (this.isOpening) return;
    this.isOpening = true;
    await Promise.allSettled([this.embeddedMpv.ensureLoaded(), this.recentCommands.loaded]);
    this.isOpening = false;
    if (!this.destroyRef.destroyed) this.open(builder, query);
  }

  buildPaletteCommands(builder: CommandBuilderContext): PaletteCommand[] {
    return assemblePaletteCommands(builder, this.viewCommands.commands());
  }

  private open(builder: CommandBuilderContext, query: string): void {
    const settings = buildSettingsEntryCommands(this.settingsSearch, builder.translate);
    const commands = [...this.buildPaletteCommands(builder), ...settings.commands];
    this.dialog = this.dialogs.open<WorkspaceCommandPaletteComponent, PaletteDialogData, PaletteDialogResult>(
      WorkspaceCommandPaletteComponent,
      {
        data: {
          commands,
          query,
          recentIds: this.recentCommands.entries().map(({ id }) => id),
          searchSettings: settings.search,
        },
        width: 'min(760px, 92vw)',
        maxWidth: '92vw',
        // So that it doesn't jump while the list below the search text grows and shrinks.
        position: { top: '10vh' },
        panelClass: 'workspace-command-palette-overlay',
        ariaLabel: builder.translate('WORKSPACE.COMMAND_PALETTE.SEARCH_LABEL'),
        autoFocus: false,
      },
    );
    this.dialog
      .afterClosed()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((result) => {
        this.dialog = undefined;
        if (result) this.run(commands, result);
      });
  }

  private run(commands: readonly PaletteCommand[], { commandId, query }: PaletteDialogResult): void {
    const command = commands.find(({ id, visible, enabled }) => id === commandId && visible && enabled);
    if (!command) return;
    command.run({ query });
    void this.recentCommands.record(command.id);
  }
}
