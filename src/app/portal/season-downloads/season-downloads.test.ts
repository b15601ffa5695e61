/*
 * Runs presenter, coordinator and adapter together, so the tests see what a click on a button
 * leads to. Downloads are held in a signal that setUp fills, and started requests and notices are
 * collected for the checks. The flow goes from a presenter call through the coordinator to
 * startDownload and back into the rows by way of loadDownloads.
 */
import { computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { DownloadItem } from '~common/downloads/download';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { NoticesService } from '~/core/dialogs/notices.service';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { createSeasonDownloadAdapter } from './season-download-adapter';
import { SeasonDownloadPresenter } from './season-download-presenter';
import type { TitleDownloadRequest } from './download-request';

const episode = (id: number, fields: Partial<XtreamEpisode> = {}): XtreamEpisode =>
  ({ id: String(id), episode_num: id, season: 1, title: `Part ${id}`, ...fields }) as XtreamEpisode;
/**
 * No series, season or episode number is given, so the matches in these tests rest on playlist,
 * content type and xtreamId.
 */
const downloadOf = (xtreamId: number, fields: Partial<DownloadItem>): DownloadItem =>
  ({
    id: xtreamId,
    playlistId: 'p',
    contentType: 'episode',
    xtreamId,
    filePath: '/f',
    ...fields,
  }) as DownloadItem;

function setUp(episodes: XtreamEpisode[], stored: DownloadItem[] = []) {
  const downloads = signal(stored);
  // Handed out to the tests, so that one can switch it off and see the rows change.
  const isListKnown = signal(true);
  const started: TitleDownloadRequest[] = [];
  const notices: unknown[] = [];
  const startDownload = vi.fn(async (request: TitleDownloadRequest) => {
    started.push(request);
    return { success: true };
  });
  const service: Partial<DownloadsService> = {
    isAvailable: signal(true),
    downloads,
    hasAuthoritativeDownloadList: isListKnown,
    // Appends what was started as queued records. These keep the rows pending once the coordinator
    // has dropped its reservations.
    loadDownloads: async () =>
      downloads.update((list) => [
        ...list,
        ...started.map(({ xtreamId }) => downloadOf(xtreamId, { status: 'queued' })),
      ]),
    startDownload,
  };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: DownloadsService, useValue: service },
      {
        provide: NoticesService,
        useValue: { show: (_: string, { params }: { params?: object }) => notices.push(params) },
      },
    ],
  });
  const adapter = createSeasonDownloadAdapter({
    key: { playlistId: 'p', seriesId: 9 },
    // The blank genre between the commas is there to be dropped: the request is expected to hold
    // just Drama and Crime.
    shown: () => ({ title: 'Kestrel Row', genre: 'Drama, , Crime', kept: { tmdbId: 7 } }),
    language: () => 'en',
    // Episode 4 has no playback, so its prepare rejects and it ends up as failed.
    getPlayback: async ({ id }) => (id === '4' ? null : { streamUrl: `http://host/${id}.mkv`, title: '' }),
  });
  // The presenter injects its services in field initialisers, which throw outside an injection
  // context.
  const presenter = TestBed.runInInjectionContext(
    () =>
      new SeasonDownloadPresenter({
        adapter: signal(adapter),
        selectedSeason: signal('1'),
        selectedEpisodes: computed(() => episodes),
      }),
  );
  // An episode without a row gives an empty text, so the comparison fails at its place instead of
  // the list getting shorter.
  const actions = (): string[] =>
    episodes.map((one) => presenter.rowByEpisode().get(one)?.presentation.action ?? '');
  return { presenter, actions, started, notices, startDownload, isListKnown };
}

it('offers what can be done with each episode', () => {
  const episodes = [1, 2, 3, 4, 5, 6].map((id) => episode(id));
  // The id of episode(0) is not above 0, so the adapter makes no candidate for it and its row
  // comes out blocked.
  const { actions, isListKnown, presenter } = setUp(
    [...episodes, episode(0)],
    [
      downloadOf(1, { status: 'completed', fileAvailability: 'available' }),
      downloadOf(2, { status: 'completed', fileAvailability: 'missing' }),
      downloadOf(3, { status: 'paused' }),
      downloadOf(4, { status: 'downloading' }),
      downloadOf(5, { status: 'failed' }),
      downloadOf(6, { status: 'queued' }),
    ],
  );
  expect(actions()).toEqual(['play', 'download', 'resume', 'downloading', 'download', 'pending', 'blocked']);
  // These are episode 2, whose file is missing, and episode 5, which failed. The paused one is
  // resumed and so doesn't count.
  expect(presenter.eligibleEpisodeCount()).toBe(2);
  isListKnown.set(false);
  // A list that can't be relied on is checked before the status, so even the finished episode
  // can't be played from its row.
  expect(new Set(actions())).toEqual(new Set(['blocked']));
});

it('adds a season one by one, and says what came of it', async () => {
  const episodes = [1, 2, 3, 4].map((id) => episode(id));
  const stored = [downloadOf(1, { status: 'completed', fileAvailability: 'available' })];
  const { presenter, started, notices, actions } = setUp(episodes, stored);
  // The first call marks the batch as running before it awaits, so the second returns at once and
  // just one notice appears.
  await Promise.all([presenter.enqueueSeason(), presenter.enqueueSeason()]);
  // Episode 1 is already there, 2 and 3 are started and 4 has no playback, which accounts for all
  // four.
  expect(notices).toEqual([{ added: 2, skipped: 1, failed: 1 }]);
  expect(started).toHaveLength(2);
  expect(started[0]).toMatchObject({
    playlistId: 'p',
    contentType: 'episode',
    xtreamId: 2,
    seriesXtreamId: 9,
    seasonNumber: 1,
    episodeNumber: 2,
    title: 'Kestrel Row - S01E02 - Part 2',
    url: 'http://host/2.mkv',
    metadataSnapshot: {
      mediaKind: 'series',
      tmdbId: 7,
      genres: ['Drama', 'Crime'],
      episode: { title: 'Part 2' },
    },
  });
  // Episodes 2 and 3 are pending through their queued records now, and 4 offers its download again
  // because its reservation was released.
  expect(actions()).toEqual(['play', 'pending', 'pending', 'download']);
});

it('sends one request for two quick clicks', async () => {
  const one = episode(1);
  const { presenter, startDownload } = setUp([one]);
  // The first call runs up to its reservation before the second begins, so the second sees a
  // pending row and starts nothing.
  await Promise.all([presenter.runEpisodeAction(one), presenter.runEpisodeAction(one)]);
  expect(startDownload).toHaveBeenCalledTimes(1);
});
