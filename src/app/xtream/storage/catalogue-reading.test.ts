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

it('gives the titles in parts, with their categories', async () => {
  const films = Array.from({ length: 3000 }, (_, at) => ({
    stream_id: at + 1,
    name: 'Film',
    category_id: '007',
  }));
  answer({
    get_vod_categories: [null, { category_id: '7', category_name: 'Drama' }],
    get_vod_streams: [...films, { ...films[0], category_id: 8 }, { stream_id: 3001, category_id: '99' }],
  });
  const parts: SectionPart[] = [];
  for await (const part of readSection(request)) parts.push(part);
  const titles = parts.flatMap((part) => ('titles' in part ? part.titles : []));
  expect(parts).toHaveLength(3);
  expect(parts[0]).toMatchObject({ categories: [{ id: 7, name: 'Drama', type: 'movies' }] });
  expect(titles).toHaveLength(3001);
  expect(titles[0]).toMatchObject({ category_id: 7, more_categories: [8] });
  expect(titles.at(-1)).toMatchObject({ category_id: 0 });
});

it('fails when the server refuses', async () => {
  answer({ get_vod_categories: { user_info: { auth: 0 } } });
  await expect(readSection(request).next()).rejects.toMatchObject({ code: 'xtream-inactive' });
});
