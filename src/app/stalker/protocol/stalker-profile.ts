import { readFlag, readNumber, readText } from '~common/portals/fields';
import { sha1Digest } from '~/core/digests';

/** The digest of its address that a box sends at login. */
export async function computeStalkerPrehash(macAddress: string): Promise<string> {
  const digest = await sha1Digest(macAddress.toUpperCase());
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase();
}

/** What a box answers a portal that gives it no `random`. */
export function randomBoxText(): string {
  const digits = 'abcdef0123456789';
  return Array.from(crypto.getRandomValues(new Uint8Array(40)), (byte) => digits[byte % 16]).join('');
}

/** What the portal tells the user with the profile, mostly in place of letting the box in. */
export function profileMessage(profile: { msg?: unknown; block_msg?: unknown }): string | undefined {
  const texts = [profile.msg, profile.block_msg].map(readText).filter((text) => text !== '');
  return [...new Set(texts)].join(' — ') || undefined;
}

/** Some portals have a message also for boxes that are welcome. */
export function isGreeting(profile: { status?: unknown; blocked?: unknown }, message: string): boolean {
  const isWelcome = readNumber(profile.status) === 0 && !readFlag(profile.blocked);
  return isWelcome && !isDeviceConflict(message);
}

/** Whether the portal knows another box under this MAC address. */
export function isDeviceConflict(message: string): boolean {
  return /device\s*conflict|device[ _-]?id[^.!?]{0,40}(?:mismatch|conflict|(?:does\s*)?not\s*match)/i.test(
    message,
  );
}
