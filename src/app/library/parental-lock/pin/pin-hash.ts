import { pbkdf2Sha256 } from '~/core/digests';

/** All that is kept of a PIN. The bytes are written in base64. */
export interface PinRecord {
  version: 1;
  salt: string;
  iterations: number;
  hash: string;
}

/** Makes each try slow, for the owner too: about a tenth of a second. */
const ITERATIONS = 200_000;
const SALT_BYTES = 16;
const HASH_BYTES = 32;

export async function hashPin(pin: string): Promise<PinRecord> {
  const salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES));
  const hash = await pbkdf2Sha256(pin, salt, ITERATIONS);
  return { version: 1, salt: toBase64(salt), iterations: ITERATIONS, hash: toBase64(hash) };
}

export async function verifyPin(pin: string, record: PinRecord): Promise<boolean> {
  const expected = fromBase64(record.hash);
  const hash = await pbkdf2Sha256(pin, fromBase64(record.salt), record.iterations);
  // Over all bytes, so that the time tells nothing of where they differ.
  const difference = expected.reduce((bits, byte, index) => bits | (byte ^ hash[index]), 0);
  return expected.length === hash.length && difference === 0;
}

/** Null for anything that no PIN could be checked against. */
export function readPinRecord(value: unknown): PinRecord | null {
  const { version, salt, iterations, hash } = (value ?? {}) as Partial<Record<keyof PinRecord, unknown>>;
  const isReadable =
    version === 1 &&
    Number.isSafeInteger(iterations) &&
    Number(iterations) > 0 &&
    byteCount(salt) === SALT_BYTES &&
    byteCount(hash) === HASH_BYTES;
  return isReadable ? (value as PinRecord) : null;
}

export function isNewerPinRecord(value: unknown): boolean {
  return Number((value as Partial<PinRecord> | null | undefined)?.version) > 1;
}

function toBase64(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes));
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}

function byteCount(text: unknown): number {
  if (typeof text !== 'string') return 0;
  try {
    return fromBase64(text).length;
  } catch {
    return 0;
  }
}
