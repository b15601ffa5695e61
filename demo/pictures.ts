/*
 * Serves the pictures and logos of the demo catalogue over two routes, from stored files where
 * there are some and as SVG drawn on the spot otherwise. A request's shape, kind and number select
 * a drawing, and since nothing is random, the same address gives the same picture again. Only
 * posters can lack a drawing, in which case their title is broken into lines and set over two
 * coloured lights. Channels try the logo file of their station first and fall back to a coloured
 * tile with one letter.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Catalogue } from './catalogue/catalogue.ts';
import type { Channel } from './catalogue/channels.ts';
import type { WorkKind } from './catalogue/films.ts';
import { POSTER_TITLES } from './catalogue/posters.ts';
import { personName } from './catalogue/persons.ts';
import { filmTitle, seriesTitle } from './catalogue/titles.ts';
import { send } from './http.ts';
import type { Route } from './http.ts';
import { escapeMarkup } from './markup.ts';

/**
 * Indexed with `% 8` below, so the list must keep eight entries or those divisors change with it.
 */
const COLOURS = ['#6d7cff', '#4ecdc4', '#ff6b5e', '#f5a623', '#9b7bd8', '#5aa9e6', '#7bc47f', '#e27396'];

/** Breaks a title into lines of some `width` signs; scripts without blanks break anywhere. */
function linesOf(text: string, width: number): string[] {
  // One empty line to begin with keeps `last` defined, and empty text comes back as that one line.
  const lines = [''];
  for (const word of text.includes(' ') ? text.split(' ') : (text.match(/.{1,6}/gu) ?? [])) {
    const last = lines[lines.length - 1];
    // The blank is not counted in the sum, hence `>=`: at width 16, "The Paper" (9) and "Bridge"
    // (6) make 15 and join to 16 signs, while "of" opens a new line. Between blanks, an overlong
    // word is not split but gets a line of its own.
    if (last && last.length + word.length >= width) lines.push(word);
    else lines[lines.length - 1] = last && text.includes(' ') ? `${last} ${word}` : last + word;
  }
  return lines;
}

/** Two soft lights in the dark, like the test streams, with a title at the foot. */
function picture(width: number, height: number, number: number, title: string): string {
  const [first, second] = [COLOURS[number % 8], COLOURS[(number * 3 + 2) % 8]];
  const size = Math.round(Math.min(width / 11, height / 8));
  const lines = linesOf(title, (width * 1.45) / size);
  // `y` of the first baseline, chosen so that the last one stands one `size` above the edge: for a
  // poster of 300 × 450 `size` is 27, and two lines lie at 390.6 and 423.
  const top = height - size * (1.2 * lines.length - 0.2);
  const text = lines
    .map((line, n) => `<tspan x="50%" y="${top + n * size * 1.2}">${escapeMarkup(line)}</tspan>`)
    .join('');
  const light = (name: string, colour: string, x: number, y: number) =>
    `<radialGradient id="${name}" cx="${x}" cy="${y}" r=".75"><stop stop-color="${colour}"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient>`;
  // With 5 places across, 3 down and 8 colours, the lights first repeat after 120 numbers.
  const [x, y] = [0.2 + (number % 5) * 0.15, 0.15 + (number % 3) * 0.12];
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
<defs>${light('a', first, x, y)}${light('b', second, 1 - x, 0.75)}</defs>
<rect width="100%" height="100%" fill="#15161e"/>
<rect width="100%" height="100%" fill="url(#b)" opacity=".55"/><rect width="100%" height="100%" fill="url(#a)" opacity=".85"/>
<circle cx="${width * (1 - x)}" cy="${height * (y + 0.15)}" r="${Math.min(width, height) * 0.16}" fill="none" stroke="#fff" stroke-opacity=".35" stroke-width="${size / 12}"/>
<text fill="#fff" font-family="Inter,system-ui,sans-serif" font-weight="600" font-size="${size}" text-anchor="middle">${text}</text>
</svg>`;
}

function logo(number: number, name: string): string {
  // Drops the shortest prefix that ends in a colon, bar or hyphen plus a blank, so "UK: 4 News"
  // gives N. Digits are passed over, and a name without letters shows a question mark.
  const letters = name.replace(/^.*?[:|-]\s/, '').match(/\p{L}/gu) ?? ['?'];
  const colour = COLOURS[number % 8];
  return `<svg xmlns="http://www.w3.org/2000/svg" width="160" height="160" viewBox="0 0 160 160">
<rect width="160" height="160" rx="36" fill="${colour}"/><circle cx="122" cy="40" r="54" fill="#fff" opacity=".18"/>
<text x="80" y="106" fill="#15161e" font-family="Inter,system-ui,sans-serif" font-weight="700" font-size="76" text-anchor="middle">${letters[0].toUpperCase()}</text>
</svg>`;
}

const SIZES: Record<string, [number, number]> = {
  posters: [300, 450],
  backdrops: [1280, 720],
  stills: [480, 270],
  persons: [200, 300],
};

const SCENES = Array.from({ length: 10 }, (_, index) => `ep${index + 1}`);
const PORTRAITS = ['ada', 'emil', 'ida', 'jonas', 'liv', 'maja', 'tomas'].map((name) => `person-${name}`);
const BACKDROPS = ['the-white-meridian-wide', 'kingfisher', 'the-ferrywoman-wide', ...SCENES];

const fileNameOf = (title: string) => title.toLowerCase().replace(/[^a-z]+/g, '-');

/** The drawing for a picture; posters without one are made up with their title. */
function drawingOf(shape: string, kind: string, number: number): string | undefined {
  if (shape === 'persons') return PORTRAITS[number % PORTRAITS.length];
  if (shape === 'stills') return SCENES[number % SCENES.length];
  // Series are shifted by two, so film 1 and series 1 differ: they take indexes 1 and 3 of 13.
  if (shape === 'backdrops') return BACKDROPS[(number + (kind === 'tv' ? 2 : 0)) % BACKDROPS.length];
  const title = POSTER_TITLES[kind as WorkKind]?.[number];
  return title && fileNameOf(title);
}

/**
 * A missing file throws, and the provider then logs the error and drops the connection.
 */
const readDrawing = (file: string) => readFileSync(join(import.meta.dirname, 'pictures', file));

/** Addresses of pictures below the provider's own; `kind` of a work is part of it. */
export const pictureOf = (
  kind: 'posters' | 'backdrops' | 'stills',
  { kind: of, number }: { kind: string; number: number },
) => `/pictures/${kind}/${of}-${number}`;

/** Some stations have a logo of their own. */
function logoOf(channel: Channel | undefined): Buffer | undefined {
  const house = channel?.country.houses.find((house) => channel.name.includes(house));
  const file = join('logos', `${fileNameOf(house ?? '')}.svg`);
  return house && existsSync(join(import.meta.dirname, 'pictures', file)) ? readDrawing(file) : undefined;
}

export const pictureRoutes = (catalogue: Catalogue): Route[] => [
  [
    // Some portals name the file alone, which lies in a folder of its own.
    /^(?:\/pictures\/logos|(?:\/stalker_portal)?\/misc\/logos\/320)\/(\d+)\.(?:svg|png)$/,
    (exchange, id) => {
      // An unknown number still gets an answer: its digits stand in for the name, hold no letter
      // and so show the question mark.
      const channel = catalogue.channels.get(Number(id));
      return send(exchange, 'image/svg+xml', logoOf(channel) ?? logo(Number(id), channel?.name ?? id));
    },
  ],
  [
    // The metadata service puts the wanted width before the same addresses.
    /^\/(?:pictures|tmdb\/t\/p\/\w+)\/(posters|backdrops|stills|persons)\/(movie|tv|person)-(\d+)$/,
    (exchange, shape, kind, id) => {
      const number = Number(id);
      const drawing = drawingOf(shape, kind, number);
      if (drawing) return send(exchange, 'image/webp', readDrawing(`${drawing}.webp`));
      const titles = {
        movie: filmTitle(number, 'en'),
        tv: seriesTitle(number, 'en'),
        person: personName(number),
      };
      const title = titles[kind as keyof typeof titles];
      return send(exchange, 'image/svg+xml', picture(...SIZES[shape], number, title));
    },
  ],
];
