/*
 * Checks when a stored snapshot is due for renewal, and what a renewed one keeps. The first part
 * changes one field at a time in a snapshot that is fresh and complete; the second builds a real
 * detail from two episodes and merges new details into it.
 */
import type { DownloadItem, DownloadMetadataSnapshot } from '~common/downloads/download';
import { buildOfflineDetail, type OfflineDetail } from './offline-detail';
import { needsMetadataRefresh, refreshedSnapshot } from './offline-metadata';

/**
 * A fixed time keeps the ages stable: `whole` is eleven days old at this moment, well within the
 * limit of thirty.
 */
const now = Date.parse('2026-12-31T12:00:00Z');
const whole: DownloadMetadataSnapshot = {
  version: 1,
  mediaKind: 'series',
  language: 'en',
  title: 'Kestrel Row',
  plot: 'A street.',
  posterUrl: 'http://tv.example/poster.jpg',
  enrichedAt: '2026-12-20T12:00:00Z',
};

// The old case is 31 days and one minute back, the future one a day ahead.
it.each<[string, Partial<DownloadMetadataSnapshot>, boolean]>([
  ['complete', {}, false],
  ['in another language', { language: 'de' }, true],
  ['without a plot', { plot: undefined }, true],
  ['without a picture', { posterUrl: undefined }, true],
  ['old', { enrichedAt: '2026-11-30T11:59:00Z' }, true],
  ['from the future', { enrichedAt: '2027-01-01T12:00:00Z' }, true],
])('renews what is kept when it is %s: %j', (_, fields, expected) => {
  expect(needsMetadataRefresh({ ...whole, ...fields }, 'en', now)).toBe(expected);
});

it('keeps the opened episode, and what the metadata service does not know', () => {
  // Episode 5 has the later time, so its snapshot leads in the merged one. Expecting "Part 2"
  // below proves that the episode is taken from the opened download instead.
  const episode = (id: number): DownloadItem => ({
    ...{ id, playlistId: 'p', contentType: 'episode', xtreamId: id, seriesXtreamId: 7, url: 'http://x/1' },
    ...{ seasonNumber: 1, episodeNumber: id, title: `Kestrel Row - S01E0${id} - Part ${id}` },
    ...{ status: 'completed', fileAvailability: 'available', filePath: `/${id}.mp4` },
    ...{ createdAt: '2026-12-20T12:00:00Z', updatedAt: `2026-12-2${id}T12:00:00Z` },
    metadataSnapshot: {
      ...whole,
      providerCategoryId: '12',
      enrichedAt: `2026-12-2${id}T12:00:00Z`,
      episode: { title: `Part ${id}`, seasonNumber: 1, episodeNumber: id },
    },
  });
  const detail = buildOfflineDetail(2, [episode(2), episode(5)]) as OfflineDetail;
  // The details bring an overview and an id but no picture, so poster and category must survive,
  // and the name "X" must not replace the stored title.
  expect(refreshedSnapshot(detail, { id: 3, overview: 'Eine Straße.', name: 'X' }, 'de')).toMatchObject({
    ...{ mediaKind: 'series', language: 'de', title: 'Kestrel Row', plot: 'Eine Straße.', tmdbId: 3 },
    ...{ posterUrl: whole.posterUrl, providerCategoryId: '12' },
    episode: { title: 'Part 2', episodeNumber: 2 },
  });
});
