import { toTrimmedString } from '~common/text/loose-values';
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

/** What the portal tells the user in place of letting the box in, as plain text. */
export function profileMessage(profile: { msg?: unknown; block_msg?: unknown }): string | undefined {
  const texts = [profile.msg, profile.block_msg]
    .map((text) =>
      toTrimmedString(text)
        .replace(/<[^>]*>/g, ' ')
        .replace(/\s+/g, ' ')
        .trim(),
    )
    .filter((text) => text !== '');
  return [...new Set(texts)].join(' — ') || undefined;
}

/** Whether the portal knows another box under this MAC address. */
export function isDeviceConflict(message: string): boolean {
  return /device\s*conflict|device[ _-]?id[^.!?]{0,40}(?:mismatch|conflict|(?:does\s*)?not\s*match)/i.test(
    message,
  );
}
