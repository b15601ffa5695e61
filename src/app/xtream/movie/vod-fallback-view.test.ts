/*
 * Checks which tags and facts are built for a film without details, including what is left out
 * when a value is missing or says nothing new.
 */
import { expect, it } from 'vitest';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { buildVodFallbackView } from './vod-fallback-view';

const viewOf = (more: Partial<Parameters<typeof buildVodFallbackView>[0]>) =>
  buildVodFallbackView({
    ...{ vodId: 12, title: 'Heat', details: {}, catalogItem: null, categoryName: null, ...more },
  });

it('tells what the server has, and how the list calls the film where that differs', () => {
  const catalogItem = { title: 'EN - Heat (1995)' } as XtreamContentRow;
  const details = {
    movie_data: { stream_id: '12', container_extension: 'mkv', added: '1772236800' },
  };
  const view = viewOf({ details, catalogItem, categoryName: 'Crime', title: 'Heat (1995)' });
  // The year comes from the title, as no release date is given; 1772236800 is in seconds, midnight
  // UTC of that day.
  expect(view).toMatchObject({ moreTags: ['2026-02-28', 'MKV'], year: 1995 });
  expect(view.moreFacts.map(({ value }) => value)).toEqual(['12', 'Crime', 'MKV', 'EN - Heat (1995)']);
});

// Only the id remains: it falls back to `vodId`, and a catalogue title equal to the page's is no
// fact.
it.each(['0', 0, 'yesterday', null])('knows no day for %j', (added) => {
  const view = viewOf({ details: { movie_data: { added } }, catalogItem: { title: 'Heat' } });
  expect([view.moreTags, view.moreFacts.map(({ value }) => value)]).toEqual([[], ['12']]);
});
