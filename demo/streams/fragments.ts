/** The bytes of an MP4 box, its eight bytes of size and type included; nothing when there is none by that path. */
export function findBox(data: Buffer, ...path: string[]): Buffer | undefined {
  const [name, ...inner] = path;
  for (let at = 0; at + 8 <= data.length;) {
    const size = data.readUInt32BE(at);
    if (size < 8) return undefined;
    if (data.toString('latin1', at + 4, at + 8) === name) {
      const box = data.subarray(at, at + size);
      return inner.length > 0 ? findBox(box.subarray(8), ...inner) : box;
    }
    at += size;
  }
  return undefined;
}

/** Ticks per second of the one track that an initialisation segment describes. */
export function timescaleOf(initialisation: Buffer): number {
  const header = findBox(initialisation, 'moov', 'trak', 'mdia', 'mdhd');
  if (!header) throw new Error('The initialisation segment describes no track');
  return header.readUInt32BE(header[8] === 1 ? 28 : 20);
}

/** A copy of a media segment that plays `ticks` later, under another sequence number. */
export function shiftFragment(segment: Buffer, ticks: number, sequence: number): Buffer {
  const data = Buffer.from(segment);
  const time = findBox(data, 'moof', 'traf', 'tfdt');
  if (!time || time[8] !== 1) throw new Error('The segment has no 64-bit start time');
  time.writeBigUInt64BE(time.readBigUInt64BE(12) + BigInt(ticks), 12);
  findBox(data, 'moof', 'mfhd')?.writeUInt32BE(sequence, 12);
  return data;
}
