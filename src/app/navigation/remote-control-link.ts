import { DestroyRef, effect, inject, type Signal } from '@angular/core';
import type { ChannelChange, RemoteControlCommand, RemoteControlStatus } from '~common/bridge/bridge-records';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';
import { IDLE_REMOTE_CONTROL_STATUS } from './live-channels';

interface RemoteControlled {
  status: Signal<RemoteControlStatus>;
  step(direction: ChannelChange['direction']): void;
  run(command: RemoteControlCommand): void;
}

/**
 * Connects a live page with the remote control that the desktop host serves to other devices, as long as the page lives.
 * To be called where the page may inject.
 */
export function connectRemoteControl({ status, step, run }: RemoteControlled): void {
  if (!inject(RuntimeService).supportsRemoteControl) return;
  const logger = createLogger('RemoteControl');
  const report = (current: RemoteControlStatus): void => {
    askDesktopHost('updateRemoteControlStatus', current).catch((error: unknown) =>
      logger.warn('Failed to tell the remote control what plays:', error),
    );
  };
  const bridge = desktopBridge();
  const unsubscribe = [
    bridge?.onChannelChange?.(({ direction }) => step(direction)),
    bridge?.onRemoteControlCommand?.(run),
  ];
  effect(() => report(status()));
  inject(DestroyRef).onDestroy(() => {
    for (const end of unsubscribe) end?.();
    report(IDLE_REMOTE_CONTROL_STATUS);
  });
}
