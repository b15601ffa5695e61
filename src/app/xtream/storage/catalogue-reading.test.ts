/*
 * Runs readSection against a stubbed fetch that picks its payload by the action in the address.
 * The tests check how parts are cut, how titles are tied to categories and when reading fails.
 * Each sets its lists with answer() before it reads, and read() drains the generator and sorts the
 * parts into categories and titles.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { readSection, type SectionPart } from './catalogue-reading';

const request = {
  ...{ backendUrl: 'http://host/api', playlistId: 'a', section: 'vod' as const },
  ...{ serverUrl: 'http://tv', username: 'me', password: 'secret', userAgent: 'TV/1' },
};

afterEach(() => vi.unstubAllGlobals());

function answer(lists: Record<string, unknown>): void {
  vi.stubGlobal('fetch', async (address: string) => {
    const { pathname, searchParams } = new URL(address);
    if (pathname.endsWith('/provider-targets')) return Response.json({ targetId: 'tv' });
    expect(searchParams.get('userAgent')).toBe('TV/1');
    return Response.json({ payload: lists[searchParams.get('action') ?? ''] });
  });
}

async function read() {
  const parts: SectionPart[] = [];
  for await (const part of readSection(request)) parts.push(part);
  return {
    parts,
    categories: parts.flatMap((part) => ('categories' in part ? part.categories : [])),
    titles: parts.flatMap((part) => ('titles' in part ? part.titles : [])),
  };
}

it('gives the titles in parts, with their categories', async () => {
  const films = Array.from({ length: 3000 }, (_, at) => ({
    stream_id: at + 1,
    name: 'Film',
    category_id: '007',
  }));
  // The repeated first film is merged, which leaves 3001 titles: one part with categories, one
  // with 2500 titles and one with 501.
  answer({
    get_vod_categories: [null, { category_id: '7', category_name: 'Drama' }],
    get_vod_streams: [...films, { ...films[0], category_id: 8 }, { stream_id: 3001, category_id: '99' }],
  });
  const { parts, titles } = await read();
  expect(parts).toHaveLength(3);
  expect(parts[0]).toMatchObject({ categories: [{ id: 7, name: 'Drama', type: 'movies' }] });
  expect(titles).toHaveLength(3001);
  // '007' and '7' are the same category number, and the second row of film 1 only adds 8 to it.
  expect(titles[0]).toMatchObject({ category_id: 7, more_categories: [8] });
  // 99 is not among the listed categories, so the title falls back to 0.
  expect(titles.at(-1)).toMatchObject({ category_id: 0 });
});

it('tells the category 0 from none', async () => {
  answer({
    get_vod_categories: [{ category_id: '0', category_name: 'New' }],
    get_vod_streams: [{ stream_id: 1, category_id: '0' }, { stream_id: 2 }],
  });
  const { categories, titles } = await read();
  expect(categories[0].xtream_id).toBe(0);
  // In a title row 0 means no category, so the server's own 0 needs another id.
  expect(categories[0].id).toBeGreaterThan(0);
  expect(titles.map(({ category_id }) => category_id)).toEqual([categories[0].id, 0]);
});

it('fails when the server refuses', async () => {
  answer({ get_vod_categories: { user_info: { auth: 0 } } });
  await expect(readSection(request).next()).rejects.toMatchObject({ code: 'xtream-inactive' });
});
