import { DestroyRef, inject, Injectable } from '@angular/core';
import type { VideoPlayer } from '~common/settings/app-settings';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsStore } from '~/core/settings/settings.store';
import { ViewCommandsService, type WorkspaceCommand } from '~/navigation/view-commands.service';

interface PlayerSwitchCommand {
  player: VideoPlayer;
  nameKey: string;
  keywords: string[];
}

/** In the order of the palette. */
const PLAYER_SWITCH_COMMANDS: PlayerSwitchCommand[] = [
  { player: 'videojs', nameKey: 'SETTINGS.PLAYER_VIDEOJS', keywords: ['player', 'videojs'] },
  { player: 'html5', nameKey: 'SETTINGS.PLAYER_HTML5', keywords: ['player', 'html5'] },
  { player: 'artplayer', nameKey: 'SETTINGS.PLAYER_ARTPLAYER', keywords: ['player', 'artplayer', 'art'] },
  {
    player: 'embedded-mpv',
    nameKey: 'SETTINGS.PLAYER_EMBEDDED_MPV',
    keywords: ['player', 'embedded', 'mpv', 'native'],
  },
  { player: 'mpv', nameKey: 'SETTINGS.PLAYER_MPV', keywords: ['player', 'mpv', 'external'] },
  { player: 'vlc', nameKey: 'SETTINGS.PLAYER_VLC', keywords: ['player', 'vlc', 'external'] },
];
const FIRST_PRIORITY = 90;

/** Adds a command for each video player to the palette, so that the choice needs no visit to the settings. */
@Injectable({ providedIn: 'root' })
export class PlayerSwitchCommandsService {
  private readonly runtime = inject(RuntimeService);
  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();
  private readonly embeddedMpv = inject(EmbeddedMpvSupportService);

  constructor() {
    const viewCommands = inject(ViewCommandsService);
    const removals = PLAYER_SWITCH_COMMANDS.map((command, index) =>
      viewCommands.registerCommand(this.toCommand(command, FIRST_PRIORITY + index)),
    );
    inject(DestroyRef).onDestroy(() => removals.forEach((remove) => remove()));
  }

  private toCommand({ player, nameKey, keywords }: PlayerSwitchCommand, priority: number): WorkspaceCommand {
    const nameParams = () => ({ name: this.translate(nameKey) });
    const isExternal = player === 'mpv' || player === 'vlc';
    return {
      id: `switch-player-${player}`,
      group: 'global',
      icon: isExternal ? 'play_circle_outline' : 'play_circle',
      labelKey: 'WORKSPACE.SHELL.COMMANDS.SWITCH_PLAYER_LABEL',
      labelParams: nameParams,
      descriptionKey: 'WORKSPACE.SHELL.COMMANDS.SWITCH_PLAYER_DESCRIPTION',
      descriptionParams: nameParams,
      priority,
      keywords: () => [...keywords, this.translate(nameKey).toLowerCase()],
      visible: () => {
        if (isExternal) return this.runtime.supportsManagedExternalPlayers;
        return player !== 'embedded-mpv' || this.embeddedMpv.isSupported() === true;
      },
      enabled: () => this.settings.player() !== player,
      run: () => void this.switchTo(player, nameParams()),
    };
  }

  private async switchTo(player: VideoPlayer, params: { name: string }): Promise<void> {
    try {
      await this.settings.updateSettings({ player });
      this.notices.show('WORKSPACE.SHELL.COMMANDS.SWITCH_PLAYER_FEEDBACK', { params, duration: 2500 });
    } catch {
      this.notices.show('SETTINGS.SETTINGS_SAVE_FAILED', { action: 'CLOSE', error: true });
    }
  }
}
