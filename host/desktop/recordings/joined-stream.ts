const PACKET = 188;
/** Of the clock in which time stamps count. */
const TICKS_PER_SECOND = 90_000;
const LENGTH_OF_A_PICTURE = TICKS_PER_SECOND / 25;
/** Sound and picture that belong together lie nearer to each other. */
const LONGEST_STEP = 10 * TICKS_PER_SECOND;

/**
 * Makes one MPEG transport stream of several, and of those whose clock jumps: time and numbers of packets go on, so
 * players know how long it is and find every place in it.
 */
export class JoinedStream {
  /** The number of the last packet of each elementary stream. */
  readonly #numbers = new Map<number, number>();
  /** What has come of the next packet. */
  #rest: Buffer = Buffer.alloc(0);
  #end = 0;
  /** What time stamps are moved by; the second one is for what still comes from before a jump. */
  #shifts: number[] = [];

  /** What is added from now on is another stream. */
  beginNext(): void {
    this.#rest = Buffer.alloc(0);
    this.#shifts = [];
  }

  /** Answers the packets that are whole now. */
  add(data: Buffer): Buffer {
    const all = Buffer.concat([this.#rest, data]);
    const whole = all.subarray(0, all.length - (all.length % PACKET));
    this.#rest = all.subarray(whole.length);
    for (let at = 0; at < whole.length; at += PACKET) this.#join(whole.subarray(at, at + PACKET));
    return whole;
  }

  #join(packet: Buffer): void {
    const control = packet[3];
    const hasPayload = (control & 0x10) !== 0;
    const fieldLength = control & 0x20 ? packet[4] : -1;
    const id = packet.readUInt16BE(1) & 0x1fff;
    // A packet without payload repeats the number of the one before it.
    const number = ((this.#numbers.get(id) ?? 15) + (hasPayload ? 1 : 0)) % 16;
    packet[3] = (control & 0xf0) | number;
    this.#numbers.set(id, number);

    if (fieldLength >= 7 && packet[5] & 0x10) this.#shiftClock(packet, 6);
    const payload = 5 + fieldLength;
    const beginsUnit = hasPayload && (packet[1] & 0x40) !== 0;
    if (!beginsUnit || payload + 19 > PACKET || packet.readUIntBE(payload, 3) !== 1) return;
    const stamps = packet[payload + 7] >> 6;
    if (stamps & 2) this.#shiftStamp(packet, payload + 9);
    if (stamps === 3) this.#shiftStamp(packet, payload + 14);
  }

  /** 33 bits, and 15 others. */
  #shiftClock(packet: Buffer, at: number): void {
    const time = this.#place(packet.readUInt32BE(at) * 2 + (packet[at + 4] >> 7));
    packet.writeUInt32BE(Math.floor(time / 2) % 2 ** 32, at);
    packet[at + 4] = (packet[at + 4] & 0x7f) | ((time % 2) << 7);
  }

  /** 3, 15 and 15 bits, with a marker bit behind each of them. */
  #shiftStamp(packet: Buffer, at: number): void {
    const high = (packet[at] >> 1) & 7;
    const middle = packet.readUInt16BE(at + 1) >> 1;
    const low = packet.readUInt16BE(at + 3) >> 1;
    const time = this.#place(high * 2 ** 30 + middle * 2 ** 15 + low);
    packet[at] = (packet[at] & 0xf1) | ((Math.floor(time / 2 ** 30) & 7) << 1);
    packet.writeUInt16BE(((Math.floor(time / 2 ** 15) & 0x7fff) << 1) | 1, at + 1);
    packet.writeUInt16BE(((time & 0x7fff) << 1) | 1, at + 3);
  }

  /** When this is in the joined stream. */
  #place(stamp: number): number {
    let shift = this.#shifts.find((one) => Math.abs(stamp + one - this.#end) < LONGEST_STEP);
    if (shift === undefined) {
      shift = this.#end - stamp;
      this.#shifts = [shift, ...this.#shifts.slice(0, 1)];
    }
    const time = Math.max(0, stamp + shift);
    this.#end = Math.max(this.#end, time + LENGTH_OF_A_PICTURE);
    return time;
  }
}
