export type Bytes = Uint8Array<ArrayBuffer>;

export const PACKET = 188;
const TICKS_A_SECOND = 90_000;

/** Whole packets of an MPEG transport stream. */
export interface Slice {
  data: Bytes;
  /** When its first picture is shown, where that is a key frame; in seconds. */
  keyTime?: number;
  /** Of its last picture. */
  lastTime?: number;
}

/** Begins a new slice at each key frame; only there can a player begin. */
export function sliceAtKeyFrames(packets: Bytes): Slice[] {
  const slices: Slice[] = [];
  let slice: Omit<Slice, 'data'> = {};
  let begin = 0;
  const close = (end: number): void => {
    if (end > begin) slices.push({ ...slice, data: packets.subarray(begin, end) });
    begin = end;
  };
  let at = 0;
  for (; at + PACKET <= packets.length; at += PACKET) {
    const time = pictureTime(packets, at);
    if (time === undefined) continue;
    if (isRandomAccess(packets, at)) {
      close(at);
      slice = { keyTime: time };
    }
    slice.lastTime = time;
  }
  close(at);
  return slices;
}

/** Of a packet with which a picture begins. */
function pictureTime(data: Bytes, packet: number): number | undefined {
  const beginsUnit = (data[packet + 1] & 0x40) !== 0;
  const at = packet + 4 + (data[packet + 3] & 0x20 ? 1 + data[packet + 4] : 0);
  if (!beginsUnit || at + 14 > packet + PACKET) return undefined;
  const isVideo = data[at] === 0 && data[at + 1] === 0 && data[at + 2] === 1 && data[at + 3] >> 4 === 0xe;
  if (!isVideo || (data[at + 7] & 0x80) === 0) return undefined;
  // 33 bits with marks between them.
  const high = ((data[at + 9] >> 1) & 7) * 2 ** 30;
  const middle = (data[at + 10] << 22) | ((data[at + 11] >> 1) << 15);
  return (high + (middle | (data[at + 12] << 7) | (data[at + 13] >> 1))) / TICKS_A_SECOND;
}

const isRandomAccess = (data: Bytes, packet: number): boolean =>
  (data[packet + 3] & 0x20) !== 0 && data[packet + 4] > 0 && (data[packet + 5] & 0x40) !== 0;
