/*
 * Checks dominantColor on small hand-made pixel lists. A part is four times as long as its count,
 * because dominantColor reads one pixel in four: the counts are the pixels it really sees.
 */
import { expect, it } from 'vitest';
import { dominantColor } from './dominant-image-color';

type Pixel = [red: number, green: number, blue: number, alpha?: number];

/** A picture of so many seen pixels of each colour. */
const picture = (...parts: [count: number, pixel: Pixel][]): number[] =>
  parts.flatMap(([count, [red, green, blue, alpha = 255]]) =>
    Array.from({ length: count * 4 }, () => [red, green, blue, alpha]).flat(),
  );

// Grey weighs 0.3 a pixel and this blue about 0.94, so 30 greys (9) lose to 20 blues (18.7), while
// 90 greys (27) win.
it.each<[string, number[], string | null]>([
  ['a red logo on white', picture([90, [255, 255, 255]], [10, [200, 40, 36]]), 'rgb(200, 40, 36)'],
  ['much grey around some blue', picture([30, [128, 128, 128]], [20, [20, 60, 220]]), 'rgb(20, 60, 220)'],
  ['very much grey', picture([90, [128, 128, 128]], [20, [20, 60, 220]]), 'rgb(128, 128, 128)'],
  ['two shades of one colour', picture([1, [200, 40, 36]], [1, [210, 45, 41]]), 'rgb(205, 43, 39)'],
  ['black on transparent ground', picture([9, [0, 0, 0]], [9, [200, 40, 36, 0]]), null],
])('%s', (_name, pixels, color) => expect(dominantColor(pixels)).toBe(color));
