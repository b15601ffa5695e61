interface GradientShade {
  saturation: number;
  lightness: number;
}

/** The hue of the colours that stand in for missing artwork: always the same for a title. */
export function titleHue(title: string | undefined): number {
  const text = title || 'placeholder';
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(31, hash) + text.charCodeAt(index)) | 0;
  return Math.abs(hash) % 360;
}

/** From the hue of the title to one `hueStep` degrees further. */
function titleGradient(
  title: string | undefined,
  from: GradientShade,
  to: GradientShade,
  hueStep: number,
): string {
  const hue = titleHue(title);
  const colour = (at: number, { saturation, lightness }: GradientShade): string =>
    `hsl(${at}, ${saturation}%, ${lightness}%)`;
  return `linear-gradient(135deg, ${colour(hue, from)} 0%, ${colour((hue + hueStep) % 360, to)} 100%)`;
}

export function posterGradient(title: string | undefined): string {
  return titleGradient(title, { saturation: 40, lightness: 25 }, { saturation: 50, lightness: 15 }, 40);
}

/** Where colours are all there is to see, or stand behind logos, which may be white as well as black. */
export function vividGradient(name: string | undefined): string {
  return titleGradient(name, { saturation: 38, lightness: 52 }, { saturation: 45, lightness: 32 }, 40);
}

export function backdropGradient(title: string | undefined): string {
  return titleGradient(title, { saturation: 50, lightness: 15 }, { saturation: 80, lightness: 5 }, 60);
}
