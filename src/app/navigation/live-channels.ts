import type { ChannelChange, RemoteControlStatus } from '~common/bridge/bridge-records';

/** What a remote control hears while no live page plays. */
export const IDLE_REMOTE_CONTROL_STATUS: Readonly<RemoteControlStatus> = Object.freeze({
  portal: 'unknown',
  isLiveView: false,
  supportsVolume: false,
});

/** The channel before (`up`) or after the given one; the ends of the list meet. */
export function findAdjacentChannel<T>(
  channels: readonly T[],
  id: string | number | null | undefined,
  direction: ChannelChange['direction'],
  getId: (channel: T) => unknown,
): T | null {
  const at = id == null ? -1 : channels.findIndex((channel) => String(getId(channel)) === String(id));
  if (at < 0) return null;
  const step = direction === 'up' ? -1 : 1;
  return channels[(at + step + channels.length) % channels.length];
}

/** Numbers count from 1. */
export function findChannelByNumber<T>(channels: readonly T[], number: number): T | null {
  return channels[Math.floor(number) - 1] ?? null;
}
