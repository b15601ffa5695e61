/*
 * Checks buildOfflineDetail on small lists: which downloads join a series, how they are grouped
 * and ordered, how their snapshots merge, and when there is no page.
 */
import type { DownloadItem, DownloadMetadataSnapshot } from '~common/downloads/download';
import { buildOfflineDetail } from './offline-detail';

const snapshot = (enrichedAt: string, fields: Partial<DownloadMetadataSnapshot>) =>
  ({ version: 1, mediaKind: 'series', title: 'Show', enrichedAt, ...fields }) as DownloadMetadataSnapshot;
/**
 * The defaults describe a playable episode of series 9 in playlist p, so a case names just what
 * differs. The given fields come last and win.
 */
const item = (id: number, fields: Partial<DownloadItem>): DownloadItem =>
  ({
    ...{ id, playlistId: 'p', contentType: 'episode', seriesXtreamId: 9, title: `Episode ${id}` },
    ...{ status: 'completed', fileAvailability: 'available', filePath: '/f', ...fields },
  }) as DownloadItem;

// Episodes 4, 5 and 6 drop out for their status, file and playlist. Episode 7 names no season and
// ends up under the empty key.
it('gathers what is on disk of a series', () => {
  const detail = buildOfflineDetail(2, [
    item(1, { seasonNumber: 2, episodeNumber: 1, metadataSnapshot: snapshot('2027-01-02', { plot: 'New' }) }),
    item(2, {
      seasonNumber: 1,
      episodeNumber: 3,
      metadataSnapshot: snapshot('2027-01-01', { plot: 'Old', year: 1999 }),
    }),
    item(3, { seasonNumber: 1, episodeNumber: 1 }),
    item(4, { seasonNumber: 1, status: 'downloading' }),
    item(5, { seasonNumber: 1, fileAvailability: 'missing' }),
    item(6, { seasonNumber: 1, playlistId: 'q' }),
    item(7, {}),
  ]);
  expect(
    [...(detail?.seasons ?? [])].map(([key, list]) => [key, list.map(({ download }) => download.id)]),
  ).toEqual([
    ['1', [3, 2]],
    ['2', [1]],
    ['', [7]],
  ]);
  // The plot comes from the newer snapshot, the year from the older one that alone has it.
  expect(detail?.snapshot).toMatchObject({ plot: 'New', year: 1999 });
});

// The first case keeps id 2, so id 1 isn't found; the others take id 1 and are found but refused.
it.each([
  ['unknown', {}],
  ['a past programme', { id: 1, contentType: 'catchup' as const }],
  ['without its file', { id: 1, fileAvailability: 'missing' as const }],
  ['not finished', { id: 1, status: 'paused' as const }],
])('has no page for a download that is %s', (_, fields) => {
  expect(buildOfflineDetail(1, [item(2, fields)])).toBeNull();
});
