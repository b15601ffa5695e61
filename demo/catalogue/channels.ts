import type { Failure } from '../failures.ts';
import type { Scene } from '../streams/loops.ts';
import { COUNTRIES } from './countries.ts';
import type { Country } from './countries.ts';
import { Shelf } from './shelf.ts';
import type { Category } from './shelf.ts';

/** How a list addresses a channel: plain HLS, HLS with qualities and languages, MPEG-TS, DASH, DASH with ClearKey. */
export type StreamForm = 'hls' | 'tracks' | 'ts' | 'dash' | 'protected';

/** The ending that says so in an address. */
export const FORMATS: Readonly<Record<StreamForm, 'ts' | 'mpd' | 'm3u8'>> = {
  ts: 'ts',
  dash: 'mpd',
  protected: 'mpd',
  hls: 'm3u8',
  tracks: 'm3u8',
};

export interface ChannelStream {
  readonly form: StreamForm;
  readonly scene: Scene;
  /** Whether the address ends in the format. */
  readonly isNamed?: boolean;
  readonly fail?: Failure;
  /** What a request must carry to be let in. */
  readonly userAgent?: string;
  readonly referrer?: string;
}

export interface Channel {
  readonly id: number;
  readonly name: string;
  readonly category: Category;
  readonly country: Country;
  /** The channel whose programmes it shows: itself, or the one that it repeats in another quality. */
  readonly station: number;
  /** Empty for channels that the guide doesn't know. */
  readonly guideId: string;
  readonly archiveDays: number;
  /** Parts the channels of a long category. */
  readonly isHeading?: boolean;
  readonly stream: ChannelStream;
}

const TEST_CATEGORY: Category = { id: 1, name: 'Test streams' };
const TEST_STREAMS: readonly (Partial<ChannelStream> & { name: string })[] = [
  { name: 'HLS with qualities, languages and subtitles', form: 'tracks' },
  { name: 'HLS, one quality', form: 'hls' },
  { name: 'MPEG-TS without end', form: 'ts' },
  { name: 'DASH', form: 'dash' },
  { name: 'DASH with ClearKey', form: 'protected' },
  {
    name: 'Asks for its user agent and referrer',
    userAgent: 'TivoxDemo/1.0',
    referrer: 'http://demo.invalid/',
  },
  { name: 'Answers slowly', fail: 'slow' },
  { name: 'Breaks off', form: 'ts', fail: 'cut' },
  { name: 'Is not there (404)', fail: '404' },
  { name: 'Is forbidden (403)', fail: '403' },
  { name: 'Shows a web page instead', fail: 'html' },
  { name: 'Never answers', fail: 'hang' },
  { name: 'HLS without an ending in its address', form: 'hls', isNamed: false },
  { name: 'MPEG-TS in high definition', form: 'ts', scene: 'lagoon-hd' },
  { name: 'MPEG-TS: a web page instead', form: 'ts', fail: 'html' },
  { name: 'MPEG-TS: nothing comes', form: 'ts', fail: 'empty' },
];

const SCENES: readonly Scene[] = ['indigo', 'lagoon', 'ember'];
const QUALITIES = ['HD', '', 'FHD', '', '4K', 'HEVC', 'SD', 'ᴴᴰ'];

/** Known from the id alone, so that addresses from a list of any length play. */
export function channelStream(id: number): ChannelStream {
  const { name: _, ...test } = TEST_STREAMS[id - 1] ?? { name: '' };
  const form = id % 7 === 3 ? 'ts' : id % 11 === 5 ? 'tracks' : 'hls';
  return { form: TEST_STREAMS[id - 1] ? 'hls' : form, scene: SCENES[id % SCENES.length], ...test };
}

interface Section {
  country: Country;
  words: readonly string[];
}

const SECTIONS: readonly (Section & { name: string })[] = COUNTRIES.flatMap((country) =>
  country.channels.map((words, index) => ({
    country,
    words,
    name: index === 0 ? country.name : `${country.code.toUpperCase()} | ${words[0]}`,
  })),
);
const CATEGORIES = [TEST_CATEGORY, ...SECTIONS.map(({ name }, index) => ({ id: index + 2, name }))];

/** A house and one of its channels; numbered when all pairs are used up. */
function stationName({ country, words }: Section, position: number): string {
  const { houses } = country;
  const row = Math.floor(position / houses.length);
  const round = Math.floor(row / words.length);
  const name = `${houses[position % houses.length]} ${words[(position + row) % words.length]}`;
  return round > 0 ? `${name} ${round + 1}` : name;
}

function makeChannel(id: number, category: Category, position: number): Channel {
  const stream = channelStream(id);
  if (category === TEST_CATEGORY) {
    const guideId = `test${id}.demo.uk`;
    const about = { id, category, country: COUNTRIES[1], station: id, guideId, stream };
    return { ...about, name: TEST_STREAMS[position].name, archiveDays: id === 2 ? 7 : 0 };
  }
  const section = SECTIONS[category.id - 2];
  const { country } = section;
  // Some channels come twice, in another quality or just so.
  const repeats = position % 9 === 4 || position % 27 === 11;
  const station = repeats ? id - 1 : id;
  const quality = QUALITIES[(position % 27 === 11 ? position - 1 : position) % QUALITIES.length];
  const plain = [country.prefix + stationName(section, repeats ? position - 1 : position), quality]
    .join(' ')
    .trim();
  const isHeading = position === 0 && category.id % 6 === 2;
  const name = isHeading
    ? `##### ${category.name} #####`
    : position % 17 === 13
      ? ` ${plain.replaceAll(' ', '  ')} `
      : plain;
  return {
    id,
    name,
    category,
    country,
    station,
    guideId: isHeading || position % 13 === 7 ? '' : `${country.code}${station}.demo.${country.code}`,
    archiveDays: station % 3 === 0 ? 7 : 0,
    stream,
    isHeading,
  };
}

export const createChannels = (count: number) =>
  new Shelf(count, CATEGORIES, TEST_STREAMS.length, makeChannel);

export interface RadioStation {
  readonly id: number;
  readonly name: string;
  readonly country: Country;
  readonly file: 'radio.mp3' | 'radio.aac';
}

export const createRadio = (count: number) =>
  new Shelf(count, [{ id: 1, name: 'Radio' }], count, (id): RadioStation => {
    const country = COUNTRIES[(id - 1) % COUNTRIES.length];
    const round = Math.floor((id - 1) / COUNTRIES.length);
    const house = country.houses[round % country.houses.length];
    return { id, name: `Radio ${house}`, country, file: id % 4 === 0 ? 'radio.aac' : 'radio.mp3' };
  });
