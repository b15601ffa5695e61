import { createCipheriv } from 'node:crypto';
import { readFileSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { clearKey } from '../streams/clear-key.ts';
import { findBox } from '../streams/fragments.ts';

const key = Buffer.from(clearKey.key, 'hex');
const keyId = Buffer.from(clearKey.id, 'hex');
/** The system id under which browsers look for plain lists of key ids. */
const COMMON_SYSTEM = Buffer.from('1077efecc0b24d02ace33c1e52e2fb4b', 'hex');

const number32 = (value: number) => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
};
const box = (name: string, ...content: Buffer[]) => {
  const body = Buffer.concat(content);
  return Buffer.concat([number32(body.length + 8), Buffer.from(name, 'latin1'), body]);
};
const fullBox = (name: string, version: number, flags: number, ...content: Buffer[]) =>
  box(name, number32(version * 2 ** 24 + flags), ...content);

function need(data: Buffer, ...path: string[]): Buffer {
  const found = findBox(data, ...path);
  if (!found) throw new Error(`No box ${path.join('/')}`);
  return found;
}

/** Puts `more` at the end of the innermost box of `path`, and counts it into the size of every box around it. */
function append(data: Buffer, path: string[], more: Buffer): Buffer {
  const boxes = path.map((_, depth) => need(data, ...path.slice(0, depth + 1)));
  const last = boxes[boxes.length - 1];
  const end = last.byteOffset - data.byteOffset + last.length;
  for (const outer of boxes) outer.writeUInt32BE(outer.length + more.length);
  return Buffer.concat([data.subarray(0, end), more, data.subarray(end)]);
}

/** Marks the track as encrypted: its kind becomes `encv` or `enca`, the true kind and the key id follow. */
function protectInitialisation(original: Buffer): Buffer {
  const data = Buffer.from(original);
  const descriptions = ['moov', 'trak', 'mdia', 'minf', 'stbl', 'stsd'];
  const entry = need(data, ...descriptions).subarray(16);
  const kind = entry.toString('latin1', 4, 8);
  entry.write(kind === 'mp4a' ? 'enca' : 'encv', 4, 'latin1');
  const information = box(
    'sinf',
    box('frma', Buffer.from(kind, 'latin1')),
    fullBox('schm', 0, 0, Buffer.from('cenc', 'latin1'), number32(0x10000)),
    box('schi', fullBox('tenc', 0, 0, Buffer.from([0, 0, 1, 8]), keyId)),
  );
  // The entry is the only one and ends where the list of entries ends.
  entry.writeUInt32BE(entry.readUInt32BE() + information.length);
  const keys = fullBox('pssh', 1, 0, COMMON_SYSTEM, number32(1), keyId, number32(0));
  return append(append(data, descriptions, information), ['moov'], keys);
}

interface Part {
  clear: number;
  encrypted: number;
}

/** Picture units stay readable at their beginning, as decoders want it; what is encrypted fills whole blocks. */
function partsOfPicture(sample: Buffer): Part[] {
  const parts: Part[] = [];
  for (let at = 0; at < sample.length;) {
    const size = 4 + sample.readUInt32BE(at);
    const isPicture = (sample[at + 4] & 0x1f) <= 5;
    const encrypted = isPicture ? Math.max(0, size - 32) & ~15 : 0;
    parts.push({ clear: size - encrypted, encrypted });
    at += size;
  }
  return parts;
}

/** Encrypts the samples of a media segment, and adds the boxes that tell a player how: senc, saiz and saio. */
function protectSegment(original: Buffer, segmentNumber: number, isVideo: boolean): Buffer {
  const data = Buffer.from(original);
  const run = need(data, 'moof', 'traf', 'trun');
  const flags = run.readUInt32BE(8) & 0xffffff;
  if ((flags & ~4) !== 0x201)
    throw new Error(`Samples are described in an unknown way: ${flags.toString(16)}`);
  const sizes = run.subarray(flags & 4 ? 24 : 20);
  const media = need(data, 'mdat').subarray(8);

  const notes: Buffer[] = [];
  let at = 0;
  for (let n = 0; n < run.readUInt32BE(12); n++) {
    const sample = media.subarray(at, (at += sizes.readUInt32BE(n * 4)));
    const start = Buffer.alloc(16);
    start.writeUInt32BE(segmentNumber + 1, 0);
    start.writeUInt32BE(n, 4);
    const cipher = createCipheriv('aes-128-ctr', key, start);
    const note = [start.subarray(0, 8)];
    if (isVideo) {
      const parts = partsOfPicture(sample);
      let from = 0;
      const list = Buffer.alloc(2 + 6 * parts.length);
      list.writeUInt16BE(parts.length);
      parts.forEach(({ clear, encrypted }, part) => {
        list.writeUInt16BE(clear, 2 + 6 * part);
        list.writeUInt32BE(encrypted, 4 + 6 * part);
        from += clear;
        cipher.update(sample.subarray(from, from + encrypted)).copy(sample, from);
        from += encrypted;
      });
      note.push(list);
    } else {
      cipher.update(sample).copy(sample);
    }
    notes.push(Buffer.concat(note));
  }

  const encryption = fullBox('senc', 0, isVideo ? 2 : 0, number32(notes.length), ...notes);
  const noteSizes = fullBox(
    'saiz',
    0,
    0,
    Buffer.from([0]),
    number32(notes.length),
    Buffer.from(notes.map((note) => note.length)),
  );
  const moof = need(data, 'moof');
  const fragment = need(data, 'moof', 'traf');
  // Both places count from the start of the moof box: the notes behind three box heads, the samples behind all of it.
  const firstNote = fragment.byteOffset - moof.byteOffset + fragment.length + noteSizes.length + 20 + 16;
  const more = Buffer.concat([
    noteSizes,
    fullBox('saio', 0, 0, number32(1), number32(firstNote)),
    encryption,
  ]);
  run.writeUInt32BE(run.readUInt32BE(16) + more.length, 16);
  return append(data, ['moof', 'traf'], more);
}

/** Writes an encrypted copy of a track, a folder of `init.mp4` and numbered fragments. */
export function protectTrack(from: string, to: string): void {
  const initialisation = readFileSync(join(from, 'init.mp4'));
  const isVideo = findBox(initialisation, 'moov', 'trak', 'mdia', 'minf', 'vmhd') !== undefined;
  for (const file of readdirSync(from)) {
    const data = readFileSync(join(from, file));
    const copy =
      file === 'init.mp4' ? protectInitialisation(data) : protectSegment(data, parseInt(file), isVideo);
    writeFileSync(join(to, file), copy);
  }
}
