// A page served over plain http has no `crypto.subtle`; there a library does the same, only slower.

const utf8 = new TextEncoder();

export async function sha1Digest(text: string): Promise<Uint8Array> {
  const bytes = utf8.encode(text);
  if (globalThis.crypto?.subtle) return new Uint8Array(await crypto.subtle.digest('SHA-1', bytes));
  const { sha1 } = await import('@noble/hashes/legacy.js');
  return sha1(bytes);
}

/** 32 bytes derived from the text by PBKDF2 with SHA-256. */
export async function pbkdf2Sha256(
  text: string,
  salt: Uint8Array<ArrayBuffer>,
  iterations: number,
): Promise<Uint8Array> {
  const bytes = utf8.encode(text);
  if (globalThis.crypto?.subtle) {
    const key = await crypto.subtle.importKey('raw', bytes, 'PBKDF2', false, ['deriveBits']);
    const parameters = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations };
    return new Uint8Array(await crypto.subtle.deriveBits(parameters, key, 256));
  }
  const [{ pbkdf2Async }, { sha256 }] = await Promise.all([
    import('@noble/hashes/pbkdf2.js'),
    import('@noble/hashes/sha2.js'),
  ]);
  return pbkdf2Async(sha256, bytes, salt, { c: iterations, dkLen: 32 });
}
