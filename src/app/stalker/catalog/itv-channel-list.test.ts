import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ItvChannelList } from './itv-channel-list';

const TOTAL = 100;
const PAGE = 14;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A portal of 100 channels. What `refuse` says yes to fails. */
function openPortal({ givesAll = false, lastPage = 8 } = {}) {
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
    }));
  const ask = async ({ action, p }: Record<string, string>): Promise<unknown> => {
    const place = action === 'get_all_channels' ? 'all' : p;
    asked.push(place);
    if (portal.refuse(place)) throw new Error('HTTP Error 500');
    if (place === 'all') return { js: givesAll ? { data: rows(0, TOTAL) } : false };
    const first = (Math.min(Number(p), lastPage) - 1) * PAGE;
    return { js: { total_items: String(TOTAL), data: rows(first, Math.min(first + PAGE, TOTAL)) } };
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

it('takes no list for whole whose pages are all the same', async () => {
  const { open } = openPortal({ lastPage: 1 });
  const list = new ItvChannelList();
  await settle(list.load(open));
  expect([list.isWhole(), list.isUnsupported()]).toEqual([false, true]);
});
