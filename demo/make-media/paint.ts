// The test pictures and tunes: raw frames and samples, for ffmpeg to encode.
// Everything repeats after LOOP_SECONDS, so that a stream can go round without a seam to see or hear.

export const WIDTH = 640;
export const HEIGHT = 360;
export const LOOP_SECONDS = 16;
export const SAMPLE_RATE = 48_000;

type Colour = readonly [number, number, number];

/** The colours of the two lights that wander behind the dial. */
export interface Scene {
  readonly main: Colour;
  readonly second: Colour;
}

/** One note every half second, in half steps above `base` hertz; null is a rest. */
export interface Tune {
  readonly base: number;
  readonly notes: readonly (number | null)[];
}

const TURN = Math.PI * 2;
const GROUND: Colour = [20, 21, 28];
const WHITE: Colour = [255, 255, 255];
const RADIUS = 104;
const CENTRE = { x: WIDTH / 2, y: HEIGHT / 2 - 8 };

/** How much of a pixel a shape covers, from its distance to the shape's edge (negative inside). */
const coverage = (distance: number) => Math.min(1, Math.max(0, 0.5 - distance));

function blend(pixel: number[], colour: Colour, share: number): void {
  for (let c = 0; c < 3; c++) pixel[c] += (colour[c] - pixel[c]) * share;
}

/** Fills `frame` (RGB) with the picture at `share` of a round: two slow lights, and a dial whose hand goes round once. */
export function paintFrame(scene: Scene, share: number, frame: Buffer): Buffer {
  const turn = share * TURN;
  const lights = [
    { colour: scene.main, x: 0.3 + 0.16 * Math.cos(turn), y: 0.35 + 0.25 * Math.sin(turn), size: 0.38 },
    { colour: scene.second, x: 0.74 + 0.14 * Math.sin(turn), y: 0.72 + 0.2 * Math.cos(turn), size: 0.3 },
  ];
  const hand = { x: CENTRE.x + RADIUS * Math.sin(turn), y: CENTRE.y - RADIUS * Math.cos(turn) };
  const pixel = [0, 0, 0];
  let at = 0;
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) {
      [pixel[0], pixel[1], pixel[2]] = GROUND;
      for (const light of lights) {
        const right = x / WIDTH - light.x;
        const down = ((y / HEIGHT - light.y) * HEIGHT) / WIDTH;
        const fall = 1 + (right * right + down * down) / (light.size * light.size * 0.35);
        blend(pixel, light.colour, 0.6 / (fall * fall));
      }
      const [right, down] = [x - CENTRE.x, y - CENTRE.y];
      const distance = Math.hypot(right, down);
      if (distance < RADIUS + 12) {
        blend(pixel, GROUND, 0.45 * coverage(distance - RADIUS + 14));
        const angle = (Math.atan2(right, -down) + TURN) % TURN;
        blend(pixel, WHITE, coverage(Math.abs(distance - RADIUS) - 2) * (angle <= turn ? 0.9 : 0.22));
        blend(pixel, WHITE, coverage(Math.hypot(x - hand.x, y - hand.y) - 7));
      }
      for (const value of pixel) frame[at++] = value;
    }
  }
  return frame;
}

/** A plucked string: a tone with one overtone that dies away. */
const pluck = (hertz: number, age: number) =>
  (Math.sin(TURN * hertz * age) + 0.3 * Math.sin(TURN * hertz * 2 * age)) *
  Math.exp(-3.2 * age) *
  Math.min(1, age * 200);

/** One loop of a tune as 16-bit mono samples; the last notes ring on into the beginning. */
export function playTune({ base, notes }: Tune): Int16Array {
  const total = LOOP_SECONDS * SAMPLE_RATE;
  const samples = new Float64Array(total);
  for (let beat = 0; beat < LOOP_SECONDS * 2; beat++) {
    const step = notes[beat % notes.length];
    if (step === null) continue;
    const hertz = base * 2 ** (step / 12);
    const start = (beat * SAMPLE_RATE) / 2;
    for (let n = 0; n < 2 * SAMPLE_RATE; n++)
      samples[(start + n) % total] += 0.22 * pluck(hertz, n / SAMPLE_RATE);
  }
  return Int16Array.from(samples, (value) => Math.max(-1, Math.min(1, value)) * 32_000);
}
