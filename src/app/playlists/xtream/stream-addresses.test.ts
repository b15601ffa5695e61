import { describe, expect, it } from 'vitest';
import {
  buildEpisodeUrl,
  buildLiveUrl,
  buildPastProgramUrl,
  buildVodUrl,
  catchupCandidates,
  chooseLiveFormat,
  readAllowedFormats,
  type XtreamCatchupVariant,
} from './stream-addresses';

const ACCOUNT = { serverUrl: 'http://tv.example.org:80/get.php', username: ' a b', password: 'p+ss/1' };
const LOGIN = 'a%20b/p%2Bss%2F1';

it.each([
  ['m3u8', ['ts'], 'ts'],
  ['auto', ['ts', 'm3u8'], 'm3u8'],
  ['auto', ['rtmp', 'ts'], 'ts'],
  ['auto', ['rtmp'], 'rtmp'],
  ['auto', [], 'm3u8'],
  [' HLS ', [], 'hls'],
])('plays channels as %s where the account allows %j: %s', (wanted, allowed, format) => {
  expect(chooseLiveFormat(wanted, allowed)).toBe(format);
});

it.each([['m3u8,ts'], [{ '0': 'm3u8', '2': 'TS ' }], [['m3u8', null, 'ts']]])(
  'reads the formats %j',
  (value) => {
    expect(readAllowedFormats(value)).toEqual(['m3u8', 'ts']);
  },
);

describe('addresses', () => {
  it('carry the login in their path', () => {
    expect(buildLiveUrl(ACCOUNT, 7, 'ts')).toBe(`http://tv.example.org/live/${LOGIN}/7.ts`);
    expect(buildEpisodeUrl(ACCOUNT, { id: '9', container_extension: 'mp4' })).toBe(
      `http://tv.example.org/series/${LOGIN}/9.mp4`,
    );
  });

  it('are empty without a complete account', () => {
    expect(buildLiveUrl({ ...ACCOUNT, password: ' ' }, 7, 'ts')).toBe('');
    expect(buildLiveUrl({ ...ACCOUNT, serverUrl: 'tv' }, 7, 'ts')).toBe('');
  });

  it.each([
    [
      {
        movie_data: { stream_id: 0, container_extension: 'mp4' },
        stream_id: '17',
        container_extension: ' mkv ',
      },
      17,
    ],
    [{ movie_data: { stream_id: '42', container_extension: 'mkv' }, stream_id: 17 }, 42],
    [{ stream_id: '12.5', container_extension: 'mkv' }, undefined],
  ])('find the file of a film in %j', (film, id) => {
    expect(buildVodUrl(ACCOUNT, film)).toBe(id ? `http://tv.example.org/movie/${LOGIN}/${id}.mkv` : '');
  });

  it('suppose the usual kind of file where none is named', () => {
    expect(buildVodUrl(ACCOUNT, { stream_id: 12, container_extension: null })).toMatch(/\/12\.mp4$/);
    expect(buildEpisodeUrl(ACCOUNT, { id: 5 })).toMatch(/\/5\.mp4$/);
  });

  const start = Date.UTC(2026, 0, 1, 19) / 1000;
  const legacy =
    'streaming/timeshift.php?username=a+b&password=p%2Bss%2F1&stream=7&start=2026-01-01%3A20-00&duration=2';
  it.each<[XtreamCatchupVariant, string]>([
    ['rest:ts', `timeshift/${LOGIN}/2/2026-01-01:20-00/7.ts`],
    ['legacy', legacy],
    ['legacy:m3u8', `${legacy}&extension=m3u8`],
  ])('ask for a past programme by %s', (variant, path) => {
    const program = { streamId: 7, start, stop: start + 90, timezone: 'UTC+01:00' };
    expect(buildPastProgramUrl(ACCOUNT, program, variant)).toBe(`http://tv.example.org/${path}`);
  });
});

it.each([
  [[], ['rest:ts', 'legacy:ts', 'rest:m3u8', 'legacy:m3u8', 'legacy']],
  [['m3u8'], ['rest:m3u8', 'legacy:m3u8', 'legacy']],
  [['rtmp'], ['rest:ts', 'legacy:ts', 'legacy']],
])('tries archives of an account that allows %j', (allowed, candidates) => {
  expect(catchupCandidates(allowed)).toEqual(candidates);
});
