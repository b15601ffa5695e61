import { expect, it } from 'vitest';
import { toXtreamContentItem } from './xtream-content-item.ts';

it('brings a film into the common form and keeps its own keys', () => {
  const film = {
    stream_id: '12',
    name: 'Film',
    title: '',
    stream_icon: '',
    cover: 'http://h/a.png',
    rating: 7.5,
  };
  expect(toXtreamContentItem({ ...film, category_id: null, container_extension: 'mkv' }, 'movie')).toEqual({
    ...film,
    id: 12,
    xtream_id: 12,
    type: 'movie',
    title: 'Film',
    poster_url: 'http://h/a.png',
    category_id: '',
    added: '',
    rating: '7.5',
    container_extension: 'mkv',
  });
});

it.each([
  [{ series_id: 5, stream_id: 6 }, 'series', 5],
  [{ series_id: 5, stream_id: 6 }, 'live', 6],
  [{ series_id: 5, id: 7 }, 'movie', 5],
  [{ stream_id: null, id: '7' }, 'live', 7],
  [{ xtream_id: 4, stream_id: 6 }, 'live', 4],
  [{ stream_id: 'abc' }, 'live', -1],
  [{ stream_id: 0 }, 'live', -1],
  [null, 'live', -1],
] as const)('finds the id of %j as %s', (item, type, id) => {
  expect(toXtreamContentItem(item, type)).toMatchObject({ id, xtream_id: id });
});

it('takes names and dates however they come', () => {
  const series = { series_id: 1, name: 1917, last_modified: '1700000000', category_id: 3 };
  expect(toXtreamContentItem(series, 'series')).toMatchObject({
    name: '1917',
    title: '1917',
    added: '1700000000',
    category_id: 3,
  });
});
