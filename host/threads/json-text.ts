import { constants, gunzipSync } from 'node:zlib';

const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

export function isJson(bytes: Uint8Array): boolean {
  return isJsonText(decode(bytes));
}

/**
 * The JSON in an answer that is more than that: packed, with notices around it, or with raw tabs in its texts. One that
 * is longer than `mostBytes` when it is unpacked has none.
 */
export function findJson(bytes: Uint8Array, mostBytes: number): Uint8Array | null {
  const text = decode(unpack(bytes, mostBytes)).replace(/[\0-\x1f]+/g, ' ');
  const end = Math.max(text.lastIndexOf('}'), text.lastIndexOf(']')) + 1;
  // What follows a comma or another bracket is a part of something that was cut.
  for (const { index } of text.slice(0, LONGEST_NOTICE).matchAll(/(?<![[{,:] *)[[{]/g)) {
    const json = text.slice(index, end);
    if (isJsonText(json)) return new TextEncoder().encode(json);
  }
  return null;
}

const LONGEST_NOTICE = 10_000;

function isJsonText(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/** Some servers pack their answers without saying so, or twice. */
function unpack(bytes: Uint8Array, mostBytes: number): Uint8Array {
  try {
    let unpacked = bytes;
    while (isPacked(unpacked)) {
      unpacked = gunzipSync(unpacked, { finishFlush: constants.Z_SYNC_FLUSH, maxOutputLength: mostBytes });
    }
    return unpacked;
  } catch {
    return bytes;
  }
}

export function isPacked(beginning: Uint8Array): boolean {
  return beginning[0] === 0x1f && beginning[1] === 0x8b;
}
