import { computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type {
  ExternalPlayerSession,
  PlaybackContentInfo,
  PlaybackPosition,
  PlaybackPositionKey,
} from '~common/players/player-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { NoticesService } from '~/core/dialogs/notices.service';
import type { SeriesResumeTarget } from '~/library/collections/collection-item';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { RESUME_TARGET } from '../resume-target';
import { SeriesPlayback } from './series-playback';
import { type SeriesKey, SeriesPositions } from './series-positions';
import type { SeasonLoading } from './shown-series';
import { standInHost } from '../../../testing/desktop-host';

/**
 * The last digit of the id is the episode's number: 11 and 12 are the first and second of season
 * 1, 21 is the first of season 2.
 */
const episode = (id: number, season: number): XtreamEpisode => ({ id, season, episode_num: id % 10 });
const [first, second, third] = [episode(11, 1), episode(12, 1), episode(21, 2)];

const infoOf = ({ id, season }: XtreamEpisode): PlaybackContentInfo => ({
  ...{ playlistId: 'home', contentXtreamId: Number(id), seriesXtreamId: 7 },
  ...{ seasonNumber: Number(season), episodeNumber: Number(id) % 10 },
  contentType: 'episode',
});
/**
 * The duration is 100, so seconds read as per cent: 60 is left midway, 100 is watched to the end.
 */
const left = (of: XtreamEpisode, positionSeconds: number): PlaybackPosition => ({
  ...{ ...infoOf(of), positionSeconds, durationSeconds: 100, updatedAt: '2026-01-01T00:00:00.000Z' },
});
const at = (currentTime: number) => ({ currentTime, duration: 100, playing: true });

const storage = {
  getSeriesPlaybackPositions: vi.fn(async (): Promise<PlaybackPosition[]> => []),
  savePlaybackPosition: vi.fn(async (_playlistId: string, _position: PlaybackPosition) => undefined),
  savePlaybackPositionsBatch: vi.fn(async () => undefined),
  clearPlaybackPosition: vi.fn(async () => undefined),
  clearPlaybackPositionsBatch: vi.fn(async (_playlistId: string, _items: PlaybackPositionKey[]) => undefined),
};
const player = {
  isEmbeddedPlayer: vi.fn(() => true),
  openResolvedPlayback: vi.fn(async (_playback: ResolvedPlayback) => ({ status: 'playing' })),
  openExternalPlayback: vi.fn(async (_playback: ResolvedPlayback) => ({ status: 'playing' })),
};
const notices = { show: vi.fn() };

/**
 * Makes a series with season 1 (11, 12) and season 2 (21). Each call sets the stored positions
 * anew, as clearing the mocks between tests does not take an earlier answer away.
 */
function open({
  stored = [] as PlaybackPosition[],
  resume = null as SeriesResumeTarget | null,
  unloaded = [] as string[],
} = {}) {
  storage.getSeriesPlaybackPositions.mockResolvedValue(stored);
  // Filled in when SeriesPositions subscribes to the host, which is why the positions have to be
  // made before `push` is returned.
  let push!: (position: PlaybackPosition) => void;
  standInHost({ onPlaybackPositionUpdate: (listener: typeof push) => void (push = listener) });
  const session = signal<ExternalPlayerSession | null>(null);
  const resumeTarget = signal(resume);
  TestBed.configureTestingModule({
    providers: [
      { provide: PORTAL_PLAYBACK_POSITIONS, useValue: storage },
      { provide: PORTAL_PLAYER, useValue: player },
      { provide: PORTAL_EXTERNAL_PLAYBACK, useValue: { activeSession: session } },
      { provide: NoticesService, useValue: notices },
      { provide: RESUME_TARGET, useValue: resumeTarget },
    ],
  });
  const series = signal<SeriesKey | null>({ playlistId: 'home', seriesId: 7 });
  const resolve = vi.fn(async (one: XtreamEpisode): Promise<ResolvedPlayback | null> => ({
    ...{ streamUrl: `http://tv/${one.id}`, title: '', contentInfo: infoOf(one) },
  }));
  return TestBed.runInInjectionContext(() => {
    // Ids above 1000 count as former ones: 1011 belongs to the present 11.
    const findFormer = (known: ReadonlyMap<number, PlaybackPosition>) =>
      new Map([...known].filter(([id]) => id > 1000).map(([id, position]) => [id - 1000, position]));
    const positions = new SeriesPositions({ series, onPlayed: vi.fn(), onMarked: vi.fn(), findFormer });
    const all: Record<string, XtreamEpisode[]> = { 1: [first, second], 2: [third] };
    const missing = signal(unloaded);
    // A season that is not loaded keeps its key with an empty list, so its place in the order is
    // known before its episodes are.
    const episodes = computed(() =>
      Object.fromEntries(
        Object.entries(all).map(([key, some]) => [key, missing().includes(key) ? [] : some]),
      ),
    );
    // Taking the key out of `missing` changes both the episodes and the states, as a load that
    // succeeds would.
    const load = vi.fn(async (key: string) => {
      missing.update((keys) => keys.filter((one) => one !== key));
      return true;
    });
    const loading: SeasonLoading = {
      states: computed(() => Object.fromEntries(missing().map((key) => [key, 'unloaded']))),
      panelState: signal('ready'),
      load,
      retry: vi.fn(),
    };
    const playback = new SeriesPlayback({ series, episodes, loading, positions, resolve });
    // Ticks on each try, because the resource starts its loader from an effect.
    const loaded = (): Promise<void> =>
      vi.waitFor(() => {
        TestBed.tick();
        expect(positions.isLoaded()).toBe(true);
      });
    return { series, positions, playback, resolve, resumeTarget, session, push, loaded, load, missing };
  });
}

beforeEach(() => vi.clearAllMocks());

describe('SeriesPlayback', () => {
  // Episode 11 was left at 60 and 12 was watched, so the first goes on and the second starts
  // without a start time.
  it('goes on where an episode was left, and by itself until the season ends', async () => {
    const { playback, positions, loaded } = open({ stored: [left(first, 60), left(second, 100)] });
    await loaded();
    await playback.play(first);
    expect(playback.player.playback()?.startTime).toBe(60);
    // A report of 0 before the player has reached 60 must not be stored, or the place would be
    // lost.
    playback.player.handleTimeUpdate(at(0));
    expect(storage.savePlaybackPosition).not.toHaveBeenCalled();
    playback.player.handleTimeUpdate(at(60));
    playback.player.handleTimeUpdate(at(100));
    playback.handleEnd();
    expect(positions.get(11)?.positionSeconds).toBe(100);

    // Watched before, so it begins anew.
    await vi.waitFor(() => expect(playback.playingEpisodeId()).toBe(12));
    expect(playback.player.playback()?.startTime).toBeUndefined();
    // The list reaches into season 2, although playing on by itself does not.
    expect(playback.upNext().map(({ id }) => id)).toEqual([12, 21]);
    playback.handleEnd();
    await Promise.resolve();
    // A start sets the opening id at once, so an episode 21 that had begun would show in one of
    // the two values.
    expect([playback.playingEpisodeId(), playback.openingEpisodeId()]).toEqual([12, null]);
  });

  it('plays what was chosen last, and nothing any more of a series that was left', async () => {
    const { playback, resolve, series } = open();
    // Promises that the test settles itself, handed out in the order of the calls, let the answers
    // arrive in another order than the requests.
    const answers = [first, second, third].map(() => Promise.withResolvers<ResolvedPlayback | null>());
    answers.forEach(({ promise }) => resolve.mockReturnValueOnce(promise));
    const answer = (which: number, of: XtreamEpisode): void =>
      answers[which].resolve({ streamUrl: `${of.id}`, title: '', contentInfo: infoOf(of) });
    const starts = [playback.play(first), playback.play(second)];
    expect(playback.openingEpisodeId()).toBe(12);
    // The second choice is answered first; the answer for 11 then comes too late and must not
    // replace 12.
    answer(1, second);
    answer(0, first);
    await Promise.all(starts);
    expect([playback.playingEpisodeId(), playback.openingEpisodeId()]).toEqual([12, null]);

    const late = playback.play(third);
    series.set({ playlistId: 'home', seriesId: 8 });
    // The effect that closes the player runs in this tick. It has to come before the answer, so
    // that the start of 21 is already outdated.
    TestBed.tick();
    answer(2, third);
    await late;
    expect(playback.player.playback()).toBeNull();
  });

  it('notes what mpv has opened, and hands over from the place reached on the page', async () => {
    const { playback, loaded } = open({ stored: [left(first, 60)] });
    await loaded();
    // Just the next start goes to an external player; the one after it is on the page again.
    player.isEmbeddedPlayer.mockReturnValueOnce(false);
    await playback.play(second);
    expect(playback.player.playback()).toBeNull();
    // Opening 12 elsewhere leaves a position for it, which makes it the most recent episode, ahead
    // of 11.
    expect(playback.quickStart()).toMatchObject({ kind: 'play-recent', episode: second });

    await playback.play(first);
    playback.player.handleTimeUpdate(at(60));
    playback.player.handleTimeUpdate(at(70));
    const trackLaunch = vi.fn();
    // This playback still carries the start time 60. The external player has to get 70, the place
    // reached since.
    const failed = playback.player.playback();
    playback.player.handOver({
      player: 'mpv',
      playback: failed,
      trackLaunch,
    } as unknown as ExternalFallbackRequest);
    expect(player.openExternalPlayback).toHaveBeenCalledWith(
      expect.objectContaining({ startTime: 70 }),
      'mpv',
    );
    expect(trackLaunch).toHaveBeenCalledOnce();
    await vi.waitFor(() =>
      expect(storage.savePlaybackPosition.mock.lastCall?.[1]).toMatchObject({
        ...{ contentXtreamId: 11, positionSeconds: 70, durationSeconds: 100 },
      }),
    );
  });

  // No episode has the id 99, so season 1 and number 2 lead to episode 12, which was left at 30.
  it('begins once with the episode that it was opened for, where that was left', async () => {
    const resume = { seriesXtreamId: 7, contentXtreamId: 99, seasonNumber: 1, episodeNumber: 2 };
    const { playback, resumeTarget, resolve, loaded } = open({ stored: [left(second, 30)], resume });
    // Nothing may start before the positions are loaded, or the episode would begin without its
    // place.
    expect(resolve).not.toHaveBeenCalled();
    await loaded();
    TestBed.tick();
    await vi.waitFor(() => expect(playback.player.playback()?.startTime).toBe(30));
    playback.close();
    // A new object with the same content triggers the effect again, but its key equals the one
    // already played.
    resumeTarget.set({ ...resume });
    TestBed.tick();
    expect(resolve).toHaveBeenCalledOnce();
  });

  it('says so when there is no address', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const { playback, resolve } = open();
    // Null stands for an episode without an address; `play` turns it into an error, shows the
    // notice and gives the opening id free.
    resolve.mockResolvedValueOnce(null);
    await playback.play(first);
    expect(notices.show).toHaveBeenCalledWith('PORTALS.CONTENT_NOT_AVAILABLE', { error: true });
    expect(playback.openingEpisodeId()).toBeNull();
  });
});

describe('a series whose seasons are loaded one by one', () => {
  const episodesIn = (positions: SeriesPositions): number[] => [...positions.all().keys()];

  // The label S01E01 comes from the season's key alone, as no episode is loaded. Playing loads
  // season 1 and starts 11; the effect on the playing episode then fetches season 2.
  it('loads the season of the episode that comes next, then the one behind it', async () => {
    const { playback, load, loaded } = open({ unloaded: ['1', '2'] });
    await loaded();
    expect(playback.quickStart()).toMatchObject({ episode: null, episodeLabel: 'S01E01' });
    await playback.playQuickStart();
    expect(playback.playingEpisodeId()).toBe(11);
    TestBed.tick();
    await vi.waitFor(() => expect(playback.upNext().map(({ id }) => id)).toEqual([11, 12, 21]));
    expect(load.mock.calls.map(([key]) => key)).toEqual(['1', '2']);
  });

  it('finds the episode that it was opened for', async () => {
    const resume = { seriesXtreamId: 7, contentXtreamId: 21, seasonNumber: 2, episodeNumber: 1 };
    const { playback, loaded } = open({ unloaded: ['1', '2'], resume });
    await loaded();
    // Several rounds are needed: one effect run asks for season 2, and a later one finds episode
    // 21 in it.
    await vi.waitFor(() => {
      TestBed.tick();
      expect(playback.playingEpisodeId()).toBe(21);
    });
  });

  // Each failed load sets a new list, so the states change and the effect runs again. Without a
  // limit every one of the five rounds could ask once more.
  it('asks twice for the season of that episode, and no more', async () => {
    const resume = { seriesXtreamId: 7, contentXtreamId: 21, seasonNumber: 2, episodeNumber: 1 };
    const { load, missing, loaded } = open({ unloaded: ['2'], resume });
    load.mockImplementation(async () => {
      missing.update((keys) => [...keys]);
      return false;
    });
    await loaded();
    for (let time = 0; time < 5; time += 1) {
      TestBed.tick();
      await Promise.resolve();
    }
    expect(load).toHaveBeenCalledTimes(2);
  });

  it('is marked as a whole, or not at all when a season is missing', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const { playback, positions, load, loaded } = open({ unloaded: ['1', '2'] });
    await loaded();
    // Season 1 fails once and stays missing. The error comes before anything is stored, so no
    // episode is marked; the second attempt loads both seasons and marks all three.
    load.mockResolvedValueOnce(false);
    await playback.markSeries({ markWatched: true, requests: [] });
    expect([episodesIn(positions), notices.show.mock.lastCall?.[0]]).toEqual([
      [],
      'XTREAM.SERIES_WATCH_UPDATE_FAILED',
    ]);
    await playback.markSeries({ markWatched: true, requests: [] });
    expect(episodesIn(positions)).toEqual([11, 12, 21]);
  });
});

describe('SeriesPositions', () => {
  const watched = [first, second].map((one) => ({
    contentXtreamId: Number(one.id),
    nextPosition: left(one, 100),
  }));
  // A null position takes the mark away.
  const cleared = watched.map((request) => ({ ...request, nextPosition: null }));

  it('marks a season and takes the marks away, one after the other', async () => {
    const { positions, loaded } = open({ stored: [left(third, 50)] });
    await loaded();
    // Not awaited, so that the next call meets a marking that still runs and is refused without a
    // notice.
    const marking = positions.markEpisodes({ markWatched: true, requests: watched }, 'season');
    expect(positions.isMarking()).toBe(true);
    await positions.markEpisodes({ markWatched: false, requests: cleared }, 'series');
    await marking;
    // Stored positions come first and changes are added behind them, hence 21 before 11 and 12.
    expect([...positions.all().keys()]).toEqual([21, 11, 12]);
    expect(notices.show.mock.calls).toEqual([
      ['XTREAM.SEASON_MARKED_WATCHED_OTHER', expect.objectContaining({ params: { count: 2 } })],
    ]);
    await positions.markEpisodes({ markWatched: false, requests: cleared }, 'series');
    expect([...positions.all().keys()]).toEqual([21]);
  });

  it('changes nothing when that could not be stored, and says so', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const { positions } = open();
    // Rejects until it is reset below. Clearing the mocks would keep the rejection, and later
    // tests would fail with it.
    storage.savePlaybackPositionsBatch.mockRejectedValue(new Error('full'));
    await positions.markEpisodes({ markWatched: true, requests: watched }, 'series');
    await positions.markEpisode(watched[0]);
    storage.savePlaybackPositionsBatch.mockReset();
    expect(positions.all().size).toBe(0);
    // A single episode has no text of its own and uses that of the season.
    expect(notices.show.mock.calls.map(([key]) => key)).toEqual([
      'XTREAM.SERIES_WATCH_UPDATE_FAILED',
      'XTREAM.SEASON_WATCH_UPDATE_FAILED',
    ]);
  });

  it('moves what is stored under a former id as soon as it changes', async () => {
    // The same places as for 11 and 12, but stored under 1011 and 1012.
    const former = [first, second].map((one) => ({
      ...left(one, 60),
      contentXtreamId: Number(one.id) + 1000,
    }));
    const { positions, loaded } = open({ stored: former });
    await loaded();
    // Read under the present id, and the position itself carries that id too, though storage still
    // has 1011.
    expect(positions.get(11)).toEqual(left(first, 60));
    await positions.markEpisode(cleared[0]);
    // Both ids are cleared; if 1011 stayed, the old position would show up again for episode 11.
    const removed = storage.clearPlaybackPositionsBatch.mock.lastCall?.[1];
    expect(removed?.map(({ contentXtreamId }) => contentXtreamId)).toEqual([11, 1011]);
    // Storing 12 removes 1012, so after both changes a single entry is left.
    positions.show(left(second, 70));
    expect(storage.clearPlaybackPosition).toHaveBeenCalledWith('home', 1012, 'episode');
    expect([...positions.all().keys()]).toEqual([12]);
  });

  it('takes positions that mpv reports, of this series only', () => {
    const { positions, push } = open();
    // The first has another playlist and the second another series; both are ignored, and 21
    // remains.
    push({ ...left(first, 10), playlistId: 'other' });
    push({ ...left(second, 10), seriesXtreamId: 8 });
    push(left(third, 10));
    expect([...positions.all().keys()]).toEqual([21]);
  });
});
