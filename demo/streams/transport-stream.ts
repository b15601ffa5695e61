const PACKET = 188;
const CLOCK = 90_000;
const TIMESTAMPS = 2n ** 33n;

/** The 33 bits of a time stamp, laid over five bytes with marker bits between them. */
function shiftTimestamp(data: Buffer, at: number, ticks: bigint): void {
  const bytes = [0, 1, 2, 3, 4].map((n) => BigInt(data[at + n]));
  const old =
    (((bytes[0] >> 1n) & 7n) << 30n) |
    (bytes[1] << 22n) |
    ((bytes[2] >> 1n) << 15n) |
    (bytes[3] << 7n) |
    (bytes[4] >> 1n);
  const time = (((old + ticks) % TIMESTAMPS) + TIMESTAMPS) % TIMESTAMPS;
  data[at] = Number((bytes[0] & 0xf1n) | ((time >> 29n) & 0x0en));
  data[at + 1] = Number((time >> 22n) & 0xffn);
  data[at + 2] = Number(((time >> 14n) & 0xfen) | 1n);
  data[at + 3] = Number((time >> 7n) & 0xffn);
  data[at + 4] = Number(((time << 1n) & 0xfen) | 1n);
}

/** The clock reference of an adaptation field: 33 bits of 90 kHz, then 6 unused bits and a 9-bit remainder. */
function shiftClock(data: Buffer, at: number, ticks: bigint): void {
  const old = (BigInt(data.readUInt32BE(at)) << 1n) | BigInt(data[at + 4] >> 7);
  const time = (((old + ticks) % TIMESTAMPS) + TIMESTAMPS) % TIMESTAMPS;
  data.writeUInt32BE(Number(time >> 1n), at);
  data[at + 4] = (data[at + 4] & 0x7f) | (Number(time & 1n) << 7);
}

const streamId = (data: Buffer, packet: number) => data.readUInt16BE(packet + 1) & 0x1fff;

/** Calls `visit` with the start of each packet, and the start of its payload (the packet's end when it has none). */
function eachPacket(data: Buffer, visit: (packet: number, payload: number) => void): void {
  for (let packet = 0; packet + PACKET <= data.length; packet += PACKET) {
    const control = data[packet + 3];
    const field = control & 0x20 ? 1 + data[packet + 4] : 0;
    visit(packet, control & 0x10 ? packet + 4 + field : packet + PACKET);
  }
}

/** A copy of an MPEG transport stream whose clock and time stamps all lie `seconds` later. */
export function shiftTransportStream(stream: Buffer, seconds: number): Buffer {
  const data = Buffer.from(stream);
  const ticks = BigInt(Math.round(seconds * CLOCK));
  eachPacket(data, (packet, payload) => {
    const hasField = (data[packet + 3] & 0x20) !== 0 && data[packet + 4] > 0;
    if (hasField && data[packet + 5] & 0x10) shiftClock(data, packet + 6, ticks);
    const startsUnit = (data[packet + 1] & 0x40) !== 0;
    const isMedia = payload + 14 <= packet + PACKET && data.readUIntBE(payload, 3) === 1;
    if (!startsUnit || !isMedia) return;
    const stamps = data[payload + 7] >> 6;
    if (stamps & 2) shiftTimestamp(data, payload + 9, ticks);
    if (stamps === 3) shiftTimestamp(data, payload + 14, ticks);
  });
  return data;
}

/** How many packets with payload each elementary stream has. */
export function countPackets(stream: Buffer): Map<number, number> {
  const counts = new Map<number, number>();
  eachPacket(stream, (packet, payload) => {
    const id = streamId(stream, packet);
    if (payload < packet + PACKET) counts.set(id, (counts.get(id) ?? 0) + 1);
  });
  return counts;
}

/** Numbers the packets as the continuation of a stream with `before` packets, so that no receiver misses any. */
export function renumberPackets(data: Buffer, before: ReadonlyMap<number, number>): void {
  const counts = new Map(before);
  eachPacket(data, (packet, payload) => {
    const id = streamId(data, packet);
    const count = counts.get(id) ?? 0;
    const hasPayload = payload < packet + PACKET;
    // A packet without payload repeats the number of the one before it.
    data[packet + 3] = (data[packet + 3] & 0xf0) | ((hasPayload ? count : count + 15) % 16);
    if (hasPayload) counts.set(id, count + 1);
  });
}

const VIDEO = 0x1e0;

/** A copy whose pictures are `bytes` larger each, by data that decoders skip. Its packets must be numbered anew. */
export function addFiller(stream: Buffer, bytes: number): Buffer {
  const count = Math.ceil(bytes / (PACKET - 4));
  const pieces: Buffer[] = [];
  let filler: Buffer | undefined;
  eachPacket(stream, (packet, payload) => {
    const startsUnit = (stream[packet + 1] & 0x40) !== 0;
    if (startsUnit && payload + 4 <= packet + PACKET && stream.readUInt32BE(payload) === VIDEO) {
      if (filler) pieces.push(filler);
      filler ??= fillerPackets(streamId(stream, packet), count);
    }
    pieces.push(stream.subarray(packet, packet + PACKET));
  });
  return Buffer.concat(filler ? [...pieces, filler] : pieces);
}

/** The unit of H.264 that means nothing, spread over packets. */
function fillerPackets(id: number, count: number): Buffer {
  const packets = Buffer.alloc(count * PACKET, 0xff);
  for (let packet = 0; packet < packets.length; packet += PACKET)
    packets.writeUInt32BE(0x47000010 | (id << 8), packet);
  packets.writeUInt32BE(0x0000010c, 4);
  packets[packets.length - 1] = 0x80;
  return packets;
}
