import type { StreamCodecs } from './stream-facts';

const PACKET = 188;
const SYNC = 0x47;
/** Both tables come again several times a second. */
const MOST_PACKETS = 4000;

type Codec = { videoCodec: string } | { audioCodec: string };

const BY_TYPE: ReadonlyMap<number, Codec> = new Map<number, Codec>([
  [0x01, { videoCodec: 'mpeg2video' }],
  [0x02, { videoCodec: 'mpeg2video' }],
  [0x1b, { videoCodec: 'h264' }],
  [0x24, { videoCodec: 'hevc' }],
  [0x03, { audioCodec: 'mp2' }],
  [0x04, { audioCodec: 'mp2' }],
  [0x0f, { audioCodec: 'aac' }],
  [0x11, { audioCodec: 'aac' }],
  [0x81, { audioCodec: 'ac-3' }],
  [0x82, { audioCodec: 'dts' }],
  [0x87, { audioCodec: 'ec-3' }],
]);
/** European channels send these as private data, with a descriptor that tells what it is. */
const PRIVATE_DATA = 0x06;
const BY_DESCRIPTOR: ReadonlyMap<number, Codec> = new Map<number, Codec>([
  [0x6a, { audioCodec: 'ac-3' }],
  [0x7a, { audioCodec: 'ec-3' }],
  [0x7b, { audioCodec: 'dts' }],
  [0x7c, { audioCodec: 'aac' }],
]);

/**
 * What an MPEG transport stream says that it carries, also what no browser plays and player libraries pass over. Null
 * when it is no such stream, or does not say.
 */
export function readTransportStreamCodecs(data: Uint8Array): StreamCodecs | null {
  const start = data.subarray(0, PACKET).findIndex((byte, at) => byte === SYNC && data[at + PACKET] === SYNC);
  if (start < 0) return null;
  const end = Math.min(data.length, start + MOST_PACKETS * PACKET);
  let mapId: number | undefined;
  for (let at = start; at + PACKET <= end; at += PACKET) {
    const packet = data.subarray(at, at + PACKET);
    const id = numberAt(packet, 1, 0x1fff);
    const beginsSection = (packet[1] & 0x40) !== 0;
    if (!beginsSection || (id !== 0 && id !== mapId)) continue;
    const section = sectionIn(packet);
    if (id === 0) mapId = programMapId(section);
    else return codecsIn(section);
  }
  return null;
}

/** Two bytes, of which the mask tells the bits that count. */
const numberAt = (data: Uint8Array, at: number, mask: number): number =>
  ((data[at] << 8) | data[at + 1]) & mask;

/** Without its checksum. Tables of one programme fit into one packet. */
function sectionIn(packet: Uint8Array): Uint8Array {
  const payload = 4 + (packet[3] & 0x20 ? 1 + packet[4] : 0);
  const section = packet.subarray(payload + 1 + packet[payload]);
  return section.subarray(0, Math.max(0, numberAt(section, 1, 0xfff) - 1));
}

/** Of the first programme. */
function programMapId(section: Uint8Array): number | undefined {
  for (let at = 8; at + 4 <= section.length; at += 4) {
    if (numberAt(section, at, 0xffff) !== 0) return numberAt(section, at + 2, 0x1fff);
  }
  return undefined;
}

function codecsIn(section: Uint8Array): StreamCodecs {
  const codecs: Codec[] = [];
  for (let at = 12 + numberAt(section, 10, 0xfff); at + 5 <= section.length;) {
    const end = at + 5 + numberAt(section, at + 3, 0xfff);
    const codec =
      section[at] === PRIVATE_DATA ? describedCodec(section.subarray(at + 5, end)) : BY_TYPE.get(section[at]);
    if (codec) codecs.push(codec);
    at = end;
  }
  return {
    videoCodecs: codecs.flatMap((codec) => ('videoCodec' in codec ? codec.videoCodec : [])),
    audioCodecs: codecs.flatMap((codec) => ('audioCodec' in codec ? codec.audioCodec : [])),
  };
}

function describedCodec(descriptors: Uint8Array): Codec | undefined {
  for (let at = 0; at + 2 <= descriptors.length; at += 2 + descriptors[at + 1]) {
    const codec = BY_DESCRIPTOR.get(descriptors[at]);
    if (codec) return codec;
  }
  return undefined;
}
