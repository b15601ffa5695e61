import { computed, DestroyRef, effect, inject } from '@angular/core';
import type { ChannelChange, RemoteControlCommand, RemoteControlStatus } from '~common/bridge/bridge-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { programStartMs, programStopMs } from '~/core/epg/program-times';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import type { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import { heardVolume, storeVolume } from '../controller/player-preferences';
import { ExternalPlaybackService } from '../external/external-playback.service';
import { followChannelKeys } from './channel-keys';

const VOLUME_STEP = 0.1;
const IDLE: RemoteControlStatus = { portal: 'unknown', isLiveView: false, supportsVolume: false };

interface RemoteControlled {
  /** Where the channel is from that the page watches; undefined without one. */
  portal: () => RemoteControlStatus['portal'] | undefined;
  /** Its place in the list, from 1; 0 where the list doesn't have it. */
  number: () => number;
  programmes: Pick<ChannelProgrammes, 'channelName' | 'playing'>;
  /** The volume of mpv and VLC can't be set. */
  playsInPage: () => boolean;
  step(direction: ChannelChange['direction']): void;
  select(number: number): void;
}

/**
 * Connects a live page with the remote control that the desktop host serves to other devices, and with that of a TV, as
 * long as the page lives. To be called where the page may inject.
 */
export function connectRemoteControl(page: RemoteControlled): void {
  followChannelKeys((direction) => page.step(direction));
  const bridge = desktopBridge();
  if (!bridge) return;
  const logger = createLogger('RemoteControl');
  const offset = inject(SettingsStore).resolvedEpgOffsetMinutes;
  const { activeSession } = inject(ExternalPlaybackService);
  const status = computed((): RemoteControlStatus => {
    const portal = page.portal();
    if (!portal) return IDLE;
    const [number, program] = [page.number(), page.programmes.playing()];
    return {
      portal,
      isLiveView: true,
      channelName: page.programmes.channelName(),
      ...(number > 0 && { channelNumber: number }),
      ...(program && {
        epgTitle: program.title,
        epgStart: new Date(programStartMs(program, offset())).toJSON(),
        epgEnd: new Date(programStopMs(program, offset())).toJSON(),
      }),
      supportsVolume: page.playsInPage() && !isExternalSessionActive(activeSession()),
      volume: heardVolume(),
      muted: heardVolume() === 0,
    };
  });
  const report = (current: RemoteControlStatus): void => {
    bridge
      .updateRemoteControlStatus(current)
      .catch((error: unknown) => logger.warn('Failed to tell the remote control what plays:', error));
  };
  let volumeBeforeMute = 1;
  const run = (command: RemoteControlCommand): void => {
    if (command.type === 'channel-select-number') page.select(command.number);
    if (command.type === 'channel-select-number' || !status().supportsVolume) return;
    const volume = heardVolume();
    if (volume > 0) volumeBeforeMute = volume;
    const wanted = {
      'volume-up': volume + VOLUME_STEP,
      'volume-down': volume - VOLUME_STEP,
      'volume-toggle-mute': volume > 0 ? 0 : volumeBeforeMute,
    }[command.type];
    storeVolume(Math.min(1, Math.max(0, Math.round(wanted * 100) / 100)));
  };

  followHost('onChannelChange', ({ direction }) => page.step(direction));
  followHost('onRemoteControlCommand', run);
  effect(() => report(status()));
  inject(DestroyRef).onDestroy(() => report(IDLE));
}
