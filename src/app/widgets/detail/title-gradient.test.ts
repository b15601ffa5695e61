import { expect, it } from 'vitest';
import { backdropGradient, titleHue } from './title-gradient';

it.each([
  ['abc', 234],
  ['', 211],
  [undefined, 211],
  // Its hash is the smallest 32-bit number, which has no positive counterpart.
  ['polygenelubricants', 128],
])('gives %j the hue %i', (title, hue) => {
  expect(titleHue(title)).toBe(hue);
});

it('makes a background from the title', () => {
  expect(backdropGradient('')).toBe('linear-gradient(135deg, hsl(211, 50%, 15%) 0%, hsl(271, 80%, 5%) 100%)');
});
