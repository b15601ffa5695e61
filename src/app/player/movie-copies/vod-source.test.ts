/*
 * Follows a film from the data of its page to a copy in the list, and then through the provider's
 * details. The first tests cover how title, year and ids are gathered, and when there is no film
 * to look for. The others cover how details replace guesses, and how codecs, picture sizes and
 * languages are read.
 */
import { expect, it } from 'vitest';
import {
  applyVodInfoMetadata,
  normalizeLanguageTag,
  qualityFromDimensions,
  readVodInfoMetadata,
} from './vod-info-metadata';
import { buildMultiSourceMovie, toRouteVodSource } from './vod-source';

/**
 * The blank playlist name, the padded title and the differing catalogue title are on purpose: the
 * tests expect the id in place of the name, and the trimmed title of the details.
 */
const film = {
  playlistId: 'p1',
  playlistName: ' ',
  vodId: 42,
  vodInfo: { name: ' Heat ', releasedate: '1995-12-15', tmdb_id: '949' },
  catalogItem: { title: 'Heat HD' },
  categoryName: 'EN | Crime',
  containerExtension: 'mkv',
};

it('describes the film on screen, and the film as one of its own copies', () => {
  const movie = buildMultiSourceMovie(film);
  expect(movie).toMatchObject({ playlistName: 'p1', title: 'Heat', year: 1995, tmdbId: '949' });
  // The id joins playlist, portal type and content. The language comes from the start of the
  // category "EN | Crime".
  expect(movie && toRouteVodSource(movie)).toEqual({
    id: 'p1:xtream:42',
    playlistId: 'p1',
    playlistName: 'p1',
    portalType: 'xtream',
    contentId: 42,
    rawTitle: 'Heat',
    matchConfidence: 'exact',
    year: 1995,
    categoryLanguage: 'EN',
    container: { value: 'mkv', provenance: 'api' },
  });
});

it('takes title and year from the catalogue until the details are there', () => {
  // Without a release date the year comes from the brackets, which stay in the title.
  const movie = buildMultiSourceMovie({ ...film, vodInfo: null, catalogItem: { name: 'Heat (1995)' } });
  expect(movie).toMatchObject({ title: 'Heat (1995)', year: 1995 });
  // The key itself must be missing, not merely undefined.
  expect(movie).not.toHaveProperty('metadata');
});

// Each row spoils one thing that a search needs: the film's id, the playlist, or both sources of a
// title.
it.each([{ vodId: 0 }, { vodId: NaN }, { playlistId: '' }, { vodInfo: null, catalogItem: { name: ' ' } }])(
  'looks for no copies with %j',
  (fields) => {
    expect(buildMultiSourceMovie({ ...film, ...fields })).toBeNull();
  },
);

it('puts the facts of the provider in place of guesses, and keeps the guesses otherwise', () => {
  const movie = buildMultiSourceMovie({ ...film, vodInfo: null });
  if (!movie) throw new Error('No film');
  // The film's own container counts as stated by the provider, so a guess is put over it here.
  const guessed = {
    ...toRouteVodSource(movie),
    codec: { value: 'H.264', provenance: 'parsed' as const },
    container: { value: 'mp4', provenance: 'parsed' as const },
  };
  // No container is given, so the guess "mp4" has to survive below.
  const metadata = readVodInfoMetadata({
    info: {
      video: { codec_name: 'h265', width: 1920, height: 1080 },
      audio: { codec_name: ' aac ', tags: { language: 'eng' } },
    },
  });
  expect(applyVodInfoMetadata(guessed, metadata)).toMatchObject({
    codec: { value: 'HEVC', provenance: 'api' },
    container: { value: 'mp4', provenance: 'parsed' },
    quality: { value: '1080p', provenance: 'api' },
    audio: { value: 'aac', provenance: 'api' },
    audioLanguage: { value: 'en', provenance: 'api' },
  });
});

it.each([
  [{}, null],
  [{ info: { audio: [7, ' ac3 '] } }, 'ac3'],
  [{ info: { audio: 'ac3' } }, null],
  [null, null],
])('reads the audio codec of %j', (details, codec) => {
  expect(readVodInfoMetadata(details).audioCodec).toBe(codec);
});

// 1280 by 800 fails because 720 lines allow for 756 at most. A width of 720 alone fits both 576
// and 480 lines. Numbers sent as text count as missing.
it.each([
  [3840, 1600, '2160p'],
  [1920, 1200, null],
  [1280, 800, null],
  [1280, undefined, '720p'],
  [720, undefined, null],
  [720, 576, '576p'],
  [1000, undefined, null],
  [1000, 560, '576p'],
  [640, 480, null],
  [undefined, 1080, '1080p'],
  ['1920', '1080', null],
  [300, 200, null],
])('calls a picture of %s by %s pixels %s', (width, height, quality) => {
  expect(qualityFromDimensions(width, height)).toBe(quality);
});

// Three-letter codes are shortened where a two-letter one exists. "und" stands for an undetermined
// language and so gives null.
it.each([
  ['pt-BR', 'pt'],
  ['rus', 'ru'],
  ['und', null],
  ['English', null],
  ['en_US!', null],
  ['', null],
])('takes the language %j as %s', (tag, language) => {
  expect(normalizeLanguageTag(tag)).toBe(language);
});
