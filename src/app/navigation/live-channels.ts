import type { ChannelChange } from '~common/bridge/bridge-records';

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
