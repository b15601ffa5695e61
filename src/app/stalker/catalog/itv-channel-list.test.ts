import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ItvChannelList } from './itv-channel-list';

const TOTAL = 100;
const PAGE = 14;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A portal of 100 channels. What `refuse` says yes to fails. */
function openPortal({
  givesAll = false,
  lastPage = 8,
  total = String(TOTAL) as unknown,
  beyond = undefined as unknown,
  genres = [] as string[],
} = {}) {
  const asked: string[] = [];
  const portal = {
    url: 'http://portal.example/c/',
    isOpen: true,
    refuse: (_place: string): boolean => false,
  };
  const rows = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, at) => ({
      id: String(from + at + 1),
      name: `Channel ${from + at + 1}`,
      tv_genre_id: from + at < 1 ? '7' : 'cut',
    }));
  const ask = async ({ action, genre, p }: Record<string, string>): Promise<unknown> => {
    const place =
      { get_all_channels: 'all', get_genres: 'genres' }[action] ?? (genre === '*' ? p : `${genre}/${p}`);
    asked.push(place);
    if (portal.refuse(place)) throw new Error('HTTP Error 500');
    if (place === 'all') return { js: givesAll ? { data: rows(0, TOTAL) } : false };
    if (place === 'genres') return { js: genres.map((id) => ({ id, title: `Genre ${id}` })) };
    if (genre === 'cut') {
      const first = Number(p) * 60 - 59;
      return { js: { total_items: 120, data: rows(first, first + 60) } };
    }
    if (genre !== '*') return { js: { total_items: 1, data: [{ id: genre, name: 'Channel' }] } };
    if (beyond && Number(p) > lastPage) return beyond;
    const first = (Math.min(Number(p), lastPage) - 1) * PAGE;
    return { js: { total_items: total, data: rows(first, Math.min(first + PAGE, TOTAL)) } };
  };
  return { asked, portal, open: { url: portal.url, ask, isOpen: () => portal.isOpen } };
}

async function settle(loading: Promise<void>): Promise<void> {
  // A failed page is asked for twice, a second apart.
  await vi.advanceTimersByTimeAsync(1500);
  await loading;
}

it('takes all channels at once where the portal gives them', async () => {
  const { open, asked } = openPortal({ givesAll: true });
  const list = new ItvChannelList();
  await settle(Promise.all([list.load(open), list.load(open)]).then(() => undefined));
  await list.load(open);
  expect([list.channels().length, list.isWhole(), asked]).toEqual([TOTAL, true, ['all']]);
});

it('completes a category of which the list of all channels has only a part', async () => {
  const { open, asked, portal } = openPortal({ givesAll: true });
  const list = new ItvChannelList();
  await settle(list.load(open));
  asked.length = 0;
  await list.complete(open, '7');
  portal.refuse = (place) => place === 'cut/2';
  await settle(list.complete(open, 'cut'));
  expect([list.channels().length, list.ofCategory('7'), list.ofCategory('cut')]).toEqual([
    TOTAL,
    undefined,
    undefined,
  ]);
  portal.refuse = () => false;
  await list.complete(open, 'cut');
  await list.complete(open, '7');
  expect([list.channels().length, list.ofCategory('cut')?.length]).toEqual([121, 120]);
  expect(asked).toEqual(['7/1', 'cut/1', 'cut/2', 'cut/2', 'cut/2']);
});

it('looks for no channel that a portal only counts', async () => {
  const { open, asked } = openPortal({ givesAll: true, total: TOTAL + 1 });
  const list = new ItvChannelList();
  await settle(list.load(open));
  for (let times = 0; times < 2; times++) await list.complete(open, '*');
  expect([list.channels().length, asked]).toEqual([TOTAL, ['all', '1', '8']]);
});

it('reads page by page, and after a failure goes on where it was', async () => {
  const { open, portal, asked } = openPortal();
  portal.refuse = (place) => place === '5';
  const list = new ItvChannelList();
  await settle(list.load(open));
  expect([list.hasFailed(), list.isWhole()]).toEqual([true, false]);
  // What has come can be watched.
  expect(list.channels().length).toBeGreaterThan(2 * PAGE);

  portal.refuse = () => false;
  asked.length = 0;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(asked).toEqual(['5', '6', '7', '8']);
  expect([list.channels().length, list.isWhole(), list.isLoading()]).toEqual([TOTAL, true, false]);
});

it('asks a portal for nothing that the user has left, and goes on when it is opened again', async () => {
  const { open, portal, asked } = openPortal();
  portal.refuse = (place) => {
    if (place === '3') portal.isOpen = false;
    return false;
  };
  const list = new ItvChannelList();
  await settle(list.load(open));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked).toEqual(['all', '1', '2', '3']);
  expect(list.isLoading()).toBe(false);

  portal.isOpen = true;
  portal.refuse = () => false;
  await settle(list.load(open));
  expect([asked.at(4), list.isWhole()]).toEqual(['4', true]);
});

it('keeps the old channels until all new ones are there', async () => {
  const { open, portal } = openPortal();
  const list = new ItvChannelList();
  await settle(list.load(open));
  portal.refuse = (place) => place === '2';
  await settle(list.refresh(open));
  expect([list.channels().length, list.isWhole(), list.hasFailed()]).toEqual([TOTAL, true, true]);
});

it.each([
  ['counts nothing, and repeats its last page', { total: 0 }],
  ['counts too many, and ends with false', { total: '5000', beyond: { js: false } }],
])('finds the end where a portal %s', async (_name, habits) => {
  const { open } = openPortal(habits);
  const list = new ItvChannelList();
  await settle(list.load(open));
  expect([list.channels().length, list.hasFailed()]).toEqual([TOTAL, false]);
});

it('reads genre by genre where every page of all channels is the first one', async () => {
  const { open, asked } = openPortal({ lastPage: 1, genres: ['10', '20'] });
  const list = new ItvChannelList();
  await settle(list.load(open));
  expect(asked).toEqual(['all', '1', '2', 'genres', '10/1', '20/1']);
  expect(list.channels().map(({ id, tv_genre_id }) => [id, tv_genre_id])).toEqual([
    ['10', '10'],
    ['20', '20'],
  ]);
});

it('knows a portal without any channels', async () => {
  const { open } = openPortal({ total: 0, beyond: { js: { data: [] } }, lastPage: 0 });
  const list = new ItvChannelList();
  await settle(list.load(open));
  expect([list.isWhole(), list.isUnsupported()]).toEqual([false, true]);
});
