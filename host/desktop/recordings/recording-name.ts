import { safeFileStem } from '../downloads/file-name.ts';

const pad = (number: number): string => String(number).padStart(2, '0');

/** Channel, programme and the local time of its start, valid on every system. */
export function recordingFileName(channel: string, programme: string | undefined, start: Date): string {
  const day = [start.getFullYear(), start.getMonth() + 1, start.getDate()].map(pad).join('-');
  const time = `${pad(start.getHours())}.${pad(start.getMinutes())}`;
  const title = [channel, programme].filter((text) => text?.trim()).join(' - ');
  return `${safeFileStem(title, 'Recording')} ${day} ${time}`;
}
