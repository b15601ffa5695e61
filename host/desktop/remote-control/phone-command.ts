/*
 * Turns the text that a phone sends into one of the known commands, or into undefined when
 * anything about it is wrong, so callers need no error handling.
 */
import type { RemoteControlCommand } from '../../../common/bridge/bridge-records.ts';

/** A key of the phone's page. */
export type PhoneCommand = RemoteControlCommand | { type: 'channel-up' } | { type: 'channel-down' };

const HIGHEST_NUMBER = 99_999;

/** Nothing for what the page doesn't send. */
export function readPhoneCommand(json: string): PhoneCommand | undefined {
  let sent: { type?: unknown; number?: unknown } | null;
  try {
    sent = JSON.parse(json);
  } catch {
    return undefined;
  }
  // JSON may also be `null`, which can't be destructured; a bare string or number just has no
  // `type`.
  const { type, number } = sent ?? {};
  switch (type) {
    case 'channel-up':
    case 'channel-down':
    case 'volume-up':
    case 'volume-down':
    case 'volume-toggle-mute':
      // Built anew, so other fields that were sent don't get through.
      return { type };
    case 'channel-select-number':
      // The string "14" fails as well as 0 and 1.5, since `Number.isInteger` doesn't convert.
      if (!Number.isInteger(number) || Number(number) < 1 || Number(number) > HIGHEST_NUMBER)
        return undefined;
      return { type, number: Number(number) };
    default:
      return undefined;
  }
}
