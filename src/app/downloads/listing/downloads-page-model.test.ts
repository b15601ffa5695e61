/*
 * Checks how downloads are split into lists, grouped, counted and searched. The helpers number the
 * downloads in the order they are made and derive the creation time from that number, so a later
 * one is always newer unless a test overrides it. Expected ids and orders depend on this, so
 * inserting a download in the middle shifts those after it.
 */
import type { DownloadItem } from '~common/downloads/download';
import { buildDownloadsPageModel } from './downloads-page-model';

const playlists = [{ _id: 'p', title: 'Home TV' }];
let lastId = 0;
// Ids start at 1 in each test, whatever ran before.
beforeEach(() => (lastId = 0));

function item(title: string, fields: Partial<DownloadItem> = {}): DownloadItem {
  const id = ++lastId;
  return {
    id,
    playlistId: 'p',
    contentType: 'vod',
    xtreamId: id,
    title,
    url: '',
    status: 'completed',
    fileAvailability: 'available',
    createdAt: new Date(id * 1000).toISOString(),
    updatedAt: '',
    ...fields,
  };
}
const episode = (code: string, fields: Partial<DownloadItem> = {}): DownloadItem => {
  // "S01E101" becomes "01E101", then 1 and 101, which shows that episode numbers are compared as
  // numbers of any length.
  const [season, number] = code.slice(1).split('E').map(Number);
  const numbers = { seriesXtreamId: 9, seasonNumber: season, episodeNumber: number };
  return item(`Kestrel Row - ${code} - Part ${number}`, { contentType: 'episode', ...numbers, ...fields });
};

it('splits the downloads into running, needing attention and ready, with a card for each series', () => {
  // They get the ids 1 to 7 from top to bottom. The last belongs to another source and must not
  // show up in any list or figure.
  const downloads = [
    item('Runs', { status: 'downloading', bytesDownloaded: 5 }),
    item('Failed', { status: 'failed' }),
    item('Gone', { fileAvailability: 'missing' }),
    episode('S02E02'),
    episode('S01E101', { posterUrl: 'http://host/a.jpg', bytesDownloaded: 7 }),
    item('Film'),
    item('Elsewhere', { playlistId: 'q', status: 'queued' }),
  ];
  const { active, attention, library, ...figures } = buildDownloadsPageModel({
    downloads,
    playlists,
    scopePlaylistId: 'p',
    filter: 'nonsense',
  });
  expect(active.map((row) => row.item.title)).toEqual(['Runs']);
  expect(attention.map((row) => [row.item.title, row.attentionReason])).toEqual([
    ['Failed', 'transfer'],
    ['Gone', 'file-missing'],
  ]);
  // The film (6) is newer than the newest episode (5), so its card leads. Within the series,
  // season 1 (5) stands before season 2 (4), although it was added later.
  expect(library).toMatchObject([
    { kind: 'movie', key: 'movie:6', sourceName: 'Home TV' },
    {
      kind: 'series',
      title: 'Kestrel Row',
      representative: { id: 5 },
      members: [{ id: 5 }, { id: 4 }],
      posterUrl: 'http://host/a.jpg',
      firstSeason: 1,
      lastSeason: 2,
      trackedBytes: 7,
    },
  ]);
  // Four films and one series make 5, the two ready episodes counting once. The bytes are 5 of the
  // running film plus 7 of an episode.
  expect(figures).toMatchObject({
    counts: { all: 5, movie: 4, series: 1, inProgress: 1 },
    activeCount: 1,
    trackedBytes: 12,
    hasClearable: true,
  });
});

// "home" is found in the name of the source and so matches all three; only the filter narrows that
// to the running one.
it.each([
  ['', 'all', ['Café', 'Kestrel Row - S01E02 - Part 2', 'Runs']],
  ['CAFÉ', 'all', ['Café']],
  ['s01e02', 'all', ['Kestrel Row - S01E02 - Part 2']],
  ['home', 'in-progress', ['Runs']],
  ['', 'series', ['Kestrel Row - S01E02 - Part 2']],
  ['', 'recording', []],
])('finds %j under %j', (searchTerm, filter, titles) => {
  const downloads = [item('Café'), episode('S01E02'), item('Runs', { status: 'paused' })];
  const { active, library, counts } = buildDownloadsPageModel({ downloads, playlists, filter, searchTerm });
  const found = [
    ...active.map((row) => row.item),
    ...library.map((card) => (card.kind === 'series' ? card.representative : card.item)),
  ];
  expect(found.map(({ title }) => title).sort()).toEqual(titles);
  // Neither search nor filter may change the counts.
  expect(counts.all).toBe(3);
});
