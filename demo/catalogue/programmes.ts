import type { Channel } from './channels.ts';

export interface Programme {
  /** Counts on over all time, so it also serves as the programme's id within its channel. */
  readonly number: number;
  /** Epoch seconds. */
  readonly start: number;
  readonly stop: number;
  readonly title: string;
  readonly description: string;
  readonly season: number;
  readonly episode: number;
}

const MINUTES = [30, 60, 15, 45, 90, 30, 120, 60];
const STARTS = MINUTES.map((_, index) => MINUTES.slice(0, index).reduce((sum, minutes) => sum + minutes, 0));
const ROUND = MINUTES.reduce((sum, minutes) => sum + minutes, 0);

/** The programmes of a channel that overlap the time between two epoch seconds; there is no gap, now or ever. */
export function* programmesOf({ station, country }: Channel, from: number, to: number): Iterable<Programme> {
  const shift = (station * 35) % ROUND;
  for (let round = Math.floor((from / 60 - shift) / ROUND); ; round++) {
    for (const [index, minutes] of MINUTES.entries()) {
      const start = (round * ROUND + shift + STARTS[index]) * 60;
      const stop = start + minutes * 60;
      if (start >= to) return;
      if (stop <= from) continue;
      const number = round * MINUTES.length + index;
      const title = country.programmes[(number + station) % country.programmes.length];
      yield {
        number,
        start,
        stop,
        title,
        description: country.about,
        season: 1 + (station % 4),
        episode: 1 + (round % 40),
      };
    }
  }
}
