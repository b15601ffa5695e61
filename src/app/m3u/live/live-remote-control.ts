/*
 * Links the live page with the remote control of the desktop host, in both directions. Outwards
 * goes a computed status, which follows the watched channel, the programme on air and the volume.
 * Inwards come channel steps and commands: `run` hands channel numbers to the channel switch and
 * turns volume commands into `setVolume`. The volume itself is shared with the players through
 * `heardVolume` and `storeVolume`, so this class keeps no copy of it, just the last audible value
 * for unmuting.
 */
import { computed, inject, Injectable } from '@angular/core';
import type { RemoteControlCommand, RemoteControlStatus } from '~common/bridge/bridge-records';
import { SettingsStore } from '~/core/settings/settings.store';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import { IDLE_REMOTE_CONTROL_STATUS } from '~/navigation/live-channels';
import { connectRemoteControl } from '~/navigation/remote-control-link';
import { heardVolume, storeVolume } from '~/player/controller/player-preferences';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { M3uChannelSwitch } from './channel-switch';
import { M3uWatchedChannel } from './watched-channel';
import { M3uLiveProgrammes } from './live-programmes';

const VOLUME_STEP = 0.1;

/** The volume of the live page, and the remote control that the desktop host serves to other devices. */
@Injectable()
export class M3uLiveRemoteControl {
  private readonly live = inject(M3uWatchedChannel);
  private readonly programmes = inject(M3uLiveProgrammes);
  private readonly channels = inject(M3uChannelSwitch);
  private readonly settings = inject(SettingsStore);
  private readonly external = inject(ExternalPlaybackService);

  /** From 0 to 1. */
  readonly volume = heardVolume;
  /**
   * Starts at full volume, for an unmute when the stored volume was 0 from the beginning.
   */
  private lastAudibleVolume = 1;

  /**
   * Computed lazily, which is why it may use `supportsVolume`, a field that is set up after it.
   */
  private readonly status = computed<RemoteControlStatus>(() => {
    const channel = this.live.channel();
    if (!channel) return IDLE_REMOTE_CONTROL_STATUS;
    const program = this.programmes.onAir();
    // Looked up by address, so of several entries with the same one the first gives the number.
    // Not found is -1, plus 1 makes 0, and then the number is left out of the status.
    const number = this.live.allChannels().findIndex(({ url }) => url === channel.url) + 1;
    return {
      portal: 'm3u',
      isLiveView: true,
      channelName: channel.name || channel.tvg.name,
      ...(number > 0 && { channelNumber: number }),
      ...(program && { epgTitle: program.title, epgStart: program.start, epgEnd: program.stop }),
      supportsVolume: this.supportsVolume(),
      volume: this.volume(),
      muted: this.volume() === 0,
    };
  });
  /** The page sets the volume of its own players only. */
  private readonly supportsVolume = computed(() => {
    // Nothing playing means no volume, and radio has one whatever player is set. For the rest, a
    // running external session rules it out first; then the player chosen for this channel counts
    // before the one in the settings.
    const place = this.live.place();
    if (place === null || place === 'radio') return place !== null;
    if (isExternalSessionActive(this.external.activeSession())) return false;
    const player = this.live.playerOverride() ?? this.settings.player();
    return player !== 'mpv' && player !== 'vlc';
  });

  constructor() {
    connectRemoteControl({
      status: this.status,
      step: (direction) => this.channels.step(direction),
      run: (command) => this.run(command),
    });
  }

  setVolume(value: number): void {
    // Rounding to hundredths keeps steps exact: 0.7 + 0.1 is 0.7999999999999999 in floating point
    // and becomes 0.8. Then the value is held between 0 and 1.
    const volume = Math.min(1, Math.max(0, Math.round(value * 100) / 100));
    // Zero isn't remembered, or unmuting would restore silence.
    if (volume > 0) this.lastAudibleVolume = volume;
    storeVolume(volume);
  }

  private run(command: RemoteControlCommand): void {
    // Handled before the volume check, so channels can be chosen while an external player runs.
    if (command.type === 'channel-select-number') {
      this.channels.select(command.number);
      return;
    }
    if (!this.supportsVolume()) return;
    const volume = this.volume();
    switch (command.type) {
      case 'volume-up':
        return this.setVolume(volume + VOLUME_STEP);
      case 'volume-down':
        return this.setVolume(volume - VOLUME_STEP);
      case 'volume-toggle-mute':
        // A player may have changed the volume without `setVolume`, so the value is noted again
        // right before muting. From 0.9 the first toggle gives 0, the second 0.9.
        if (volume > 0) this.lastAudibleVolume = volume;
        return this.setVolume(volume > 0 ? 0 : this.lastAudibleVolume);
    }
  }
}
