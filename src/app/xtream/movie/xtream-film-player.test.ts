/*
 * Runs the film player against a fake copies service, store and host, and checks how it deals with
 * two accounts that hold the same film. The page shows film 1 of 'home', while copy 2 of 'b' is
 * both active and preferred. Stored positions differ per account, so each expected number tells
 * whose position was used. The tests drive the player through the callbacks it registers, and
 * through its own public methods.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import { HistoryGate } from '~/library/history/history-gate';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import type { VodSourceEntry } from '~/player/movie-copies/vod-source';
import { MultiSourceService } from '../movie-copies/multi-source.service';
import { XtreamStore } from '../store/xtream.store';
import { XtreamFilmPlayer } from './xtream-film-player';
import type { XtreamMovie } from './xtream-movie';
import { standInHost } from '../../../testing/desktop-host';

const contentOf = (playlistId: string, contentXtreamId: number) =>
  ({ playlistId, contentXtreamId, contentType: 'vod' }) as const;
/**
 * The quality is only parsed from a name while the container comes from the api; the expected
 * label 'List b · mkv' relies on that difference.
 */
const copy = (playlistId: string, contentId: number): VodSourceEntry => ({
  ...{ id: playlistId, playlistId, contentId, playlistName: `List ${playlistId}`, portalType: 'xtream' },
  ...{ rawTitle: 'Heat', matchConfidence: 'exact', year: 1995, categoryLanguage: null },
  ...{ isActive: false, isPinned: false, isTried: false, probe: { status: 'idle' } },
  quality: { value: '1080p', provenance: 'parsed' },
  container: { value: 'mkv', provenance: 'api' },
});

const sources = signal<VodSourceEntry[]>([]);
const copies = {
  ...{ sources, bind: vi.fn(), supersedePendingSwitch: vi.fn(), markRouteSourceActive: vi.fn() },
  ...{ playPinnedSource: vi.fn(), failover: vi.fn(), playPrevious: vi.fn() },
  ...{ reportPosition: vi.fn(), seedResumePosition: vi.fn() },
};
const getPlaybackPosition = vi.fn();
const defer = vi.fn();
let pushPosition: (position: PlaybackPosition) => void;
let player: XtreamFilmPlayer;

/** Lets the copy play, as the service does. */
const playCopy = (): Promise<boolean> => {
  // The player hands its start function to `bind` when it is built, so the last call belongs to
  // the player of the running test.
  const [{ startPlayback }] = copies.bind.mock.lastCall as Parameters<MultiSourceService['bind']>;
  const playback = { streamUrl: 'http://b.example/2.mkv', title: 'Heat', startTime: 600 };
  return startPlayback({ ...playback, contentInfo: contentOf('b', 2) }, () => true);
};

beforeEach(() => {
  // Has to come first: it also wipes the implementations, which are then set anew below.
  vi.resetAllMocks();
  sources.set([copy('home', 1), { ...copy('b', 2), isActive: true, isPinned: true }]);
  // 'b' was left at 3725 seconds and any other account at 307, out of 6000.
  getPlaybackPosition.mockImplementation(async (playlistId: string, id: number) => ({
    ...{ ...contentOf(playlistId, id), durationSeconds: 6000 },
    positionSeconds: playlistId === 'b' ? 3725 : 307,
  }));
  // Catches the listener that the player registers with the host, so that a test can report a
  // position as an external player would.
  standInHost({
    onPlaybackPositionUpdate: (listener: typeof pushPosition) => void (pushPosition = listener),
  });
  const store = { showPosition: vi.fn(), loadAllPositions: vi.fn(), currentPlaylist: signal(null) };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: MultiSourceService, useValue: copies },
      { provide: XtreamStore, useValue: store },
      { provide: PORTAL_PLAYER, useValue: { isEmbeddedPlayer: () => true } },
      { provide: PORTAL_EXTERNAL_PLAYBACK, useValue: { activeSession: signal(null) } },
      {
        provide: PORTAL_PLAYBACK_POSITIONS,
        useValue: { getPlaybackPosition, savePlaybackPosition: vi.fn() },
      },
      { provide: HistoryGate, useValue: { defer } },
      { provide: ParentalLockService, useValue: { active: () => false } },
    ],
  });
  // Has no `info` or `catalogItem`: the player reads them only inside the computed movie given to
  // `bind`, and the fake never evaluates that.
  const movie = {
    ...{ contentInfo: signal(contentOf('home', 1)), sessionKey: signal('film'), view: signal({}) },
    key: () => ({ playlistId: 'home', type: 'movie', xtreamId: 1 }),
    entry: () => ({ title: 'Heat' }),
    getPlayback: async () => ({ streamUrl: 'http://home.example/1.mkv', title: 'Heat' }),
  } as unknown as XtreamMovie;
  player = TestBed.runInInjectionContext(() => new XtreamFilmPlayer(movie));
  // Lets the effects of the new player run once before a test begins.
  TestBed.tick();
});

it('names the copy that plays as soon as there is a picture, and keeps where to go on', async () => {
  expect(await playCopy()).toBe(true);
  // The start is already noted for the history, but the copy is not named yet, since nothing has
  // been seen to run.
  expect([defer.mock.calls.length, player.playingFrom()]).toEqual([1, null]);
  // Drops reports made before the first picture, so that the list below holds just those of the
  // two updates.
  copies.reportPosition.mockClear();
  // A stream that resumes begins at 0 and jumps.
  for (const currentTime of [2, 601]) player.handleTimeUpdate({ currentTime, duration: 6000, playing: true });
  expect(player.playingFrom()).toBe('List b · mkv');
  // The stream was started at 600. At 2 it has not jumped yet, so 600 is kept as the place to go
  // on; at 601 it has arrived and its real time counts.
  expect(copies.reportPosition.mock.calls).toEqual([[600], [601]]);
});

it('resumes the preferred copy where that one was left, else the film itself', async () => {
  await vi.waitFor(() => expect(player.resumeSeconds()).toBe(3725));
  pushPosition({ ...contentOf('b', 2), positionSeconds: 4000, durationSeconds: 6000 });
  // News of copy 'b' moves the resume button to 4000 but leaves the position of the page's own
  // film at 307.
  expect([player.resumeSeconds(), player.position()?.positionSeconds]).toEqual([4000, 307]);

  copies.playPinnedSource.mockResolvedValueOnce('played').mockResolvedValueOnce('unavailable');
  // The fake claims to have played without starting anything, so an empty `playback` proves that
  // the page's film was not started as well.
  expect([await player.resume(), player.playback()]).toEqual([true, null]);
  const [resumeFor] = copies.playPinnedSource.mock.lastCall!;
  // The callback asks the storage again, which still answers 3725, and not the 4000 that was
  // pushed.
  expect(await resumeFor(copy('b', 2))).toBe(3725);
  await player.resume();
  expect(player.playback()).toMatchObject({ streamUrl: 'http://home.example/1.mkv', startTime: 307 });
  // Two resumes but one call: it belongs to the second, which fell back to the page's film.
  expect(copies.markRouteSourceActive).toHaveBeenCalledOnce();
});

it('tells which copy goes on after a failure, and leads back', async () => {
  const texts = {
    ...{ SWITCHED_TO: 'Switched to {{playlist}}', SWITCH_AUDIO_WARNING: 'the dub may differ', UNDO: 'Undo' },
  };
  TestBed.inject(TranslateService).setTranslation('en', { PORTALS: { MULTI_SOURCE: texts } });
  TestBed.inject(TranslateService).use('en');
  copies.failover.mockResolvedValue({ playlistName: 'List c', audioMayDiffer: true });
  player.handleFailure();
  await vi.waitFor(() =>
    expect(document.body.textContent).toContain('Switched to List c — the dub may differ'),
  );
  // The notice is drawn outside any component of the test, hence the search through the whole
  // document.
  document.querySelector<HTMLElement>('[matSnackBarAction]')!.click();
  await vi.waitFor(() => expect(copies.playPrevious).toHaveBeenCalled());
});
