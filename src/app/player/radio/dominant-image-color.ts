/**
 * Finds one colour that stands for a picture. The picture is loaded, squeezed onto a 64 by 64
 * canvas whatever its proportions, and sampled into coarse shades; the shade with the greatest
 * weight gives its mean colour. A picture that can't be loaded or read gives null, not a rejected
 * promise.
 */
const SIZE = 64;
/** Every fourth pixel tells enough. */
const STEP = 4 * 4;

interface Shade {
  red: number;
  green: number;
  blue: number;
  count: number;
}

/** The colour that marks a logo, for styles. Null also when its server lets nobody read the picture. */
export function loadDominantImageColor(address: string): Promise<string | null> {
  return new Promise((resolve) => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = () => resolve(dominantImageColor(image));
    image.onerror = () => resolve(null);
    // Set last, so that the request goes out with crossOrigin and finds both handlers in place.
    image.src = address;
  });
}

function dominantImageColor(image: CanvasImageSource): string | null {
  // This runs inside onload, where an exception would leave the promise unsettled for good.
  try {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = SIZE;
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) return null;
    context.drawImage(image, 0, 0, SIZE, SIZE);
    return dominantColor(context.getImageData(0, 0, SIZE, SIZE).data);
  } catch {
    return null;
  }
}

/** Of pixels with four bytes each: the mean of the shades that are frequent and colourful, without black and white. */
export function dominantColor(pixels: ArrayLike<number>): string | null {
  const shades = new Map<number, Shade>();
  for (let at = 0; at < pixels.length; at += STEP) {
    const [red, green, blue, alpha] = [pixels[at], pixels[at + 1], pixels[at + 2], pixels[at + 3]];
    const brightness = 0.299 * red + 0.587 * green + 0.114 * blue;
    if (alpha < 128 || brightness < 30 || brightness > 230) continue;
    // The top two bits of each channel make 64 possible shades: (200, 40, 36) and (210, 45, 41)
    // both get key 48.
    const key = ((red >> 6) << 4) | ((green >> 6) << 2) | (blue >> 6);
    const shade = shades.get(key) ?? { red: 0, green: 0, blue: 0, count: 0 };
    shades.set(key, {
      red: shade.red + red,
      green: shade.green + green,
      blue: shade.blue + blue,
      count: shade.count + 1,
    });
  }
  let best: Shade | null = null;
  for (const shade of shades.values()) if (!best || weight(shade) > weight(best)) best = shade;
  if (!best) return null;
  const { red, green, blue, count } = best;
  return `rgb(${[red, green, blue].map((sum) => Math.round(sum / count)).join(', ')})`;
}

/**
 * Works on sums as well as on means, since the count cancels out of the saturation.
 */
function weight({ red, green, blue, count }: Shade): number {
  const highest = Math.max(red, green, blue);
  const saturation = highest === 0 ? 0 : (highest - Math.min(red, green, blue)) / highest;
  return count * (0.3 + 0.7 * saturation);
}
