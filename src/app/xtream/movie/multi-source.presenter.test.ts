/*
 * Checks what MultiSourcePresenter shows and reports, with mocked copies and positions and with
 * signals that play the part of the movie page. The page shows film 1 of playlist "home", while
 * the active and pinned copy is film 2 of playlist "b", so the tests start with another copy
 * playing than the one on screen. Signals and mocks are shared by the tests and set up afresh
 * before each one.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession, PlaybackPosition } from '~common/players/player-records';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import type { VodSourceEntry } from '~/player/movie-copies/vod-source';
import { MultiSourceService } from '../movie-copies/multi-source.service';
import { MultiSourcePresenter } from './multi-source.presenter';

/**
 * The id equals the playlist id, which is enough here because each playlist has one copy.
 */
const copy = (playlistId: string, contentId: number): VodSourceEntry => ({
  ...{ id: playlistId, playlistId, contentId, playlistName: `List ${playlistId}`, portalType: 'xtream' },
  ...{ rawTitle: 'Heat', matchConfidence: 'exact', year: 1995, categoryLanguage: null },
  ...{ isActive: false, isPinned: false, isTried: false, probe: { status: 'idle' } },
  quality: { value: '1080p', provenance: 'parsed' },
  container: { value: 'mkv', provenance: 'api' },
});
const position = (positionSeconds: number): PlaybackPosition => ({
  ...{ playlistId: 'b', contentXtreamId: 2, contentType: 'vod', positionSeconds, durationSeconds: 6000 },
});

const sources = signal<VodSourceEntry[]>([]);
const inlinePlayback = signal<ResolvedPlayback | null>(null);
const matchedExternalPlayback = signal<ExternalPlayerSession | null>(null);
const handleInlineTimeUpdate = vi.fn<() => boolean>();
const copies = {
  sources,
  alternativePlaylistCount: () => 1,
  failover: vi.fn(),
  playPrevious: vi.fn(),
  reportPosition: vi.fn(),
};
const getPlaybackPosition = vi.fn();
let presenter: MultiSourcePresenter;

beforeEach(() => {
  // This also clears answers that a test gave to the shared mocks, so the stored position has to
  // be set again afterwards.
  vi.resetAllMocks();
  sources.set([copy('home', 1), { ...copy('b', 2), isActive: true, isPinned: true }]);
  inlinePlayback.set({ streamUrl: 'http://b.example/2.mkv', title: 'Heat', startTime: 600 });
  matchedExternalPlayback.set(null);
  getPlaybackPosition.mockResolvedValue(position(3725));
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      MultiSourcePresenter,
      { provide: MultiSourceService, useValue: copies },
      { provide: PORTAL_PLAYBACK_POSITIONS, useValue: { getPlaybackPosition } },
    ],
  });
  // Neither position of the page is known, so places to resume at come from getPlaybackPosition.
  const nowhere = signal(null);
  presenter = TestBed.inject(MultiSourcePresenter);
  presenter.bind({
    playlistId: signal('home'),
    routeContentId: signal(1),
    playback: {
      ...{ inlinePlayback, matchedExternalPlayback, handleInlineTimeUpdate },
      ...{ routePlaybackPosition: nowhere, vodPlaybackPosition: nowhere },
    },
  });
});

it('names the copy that plays as soon as there is a picture, here or in another player', () => {
  expect(presenter.activeSourceCaption()).toBeNull();
  // An update at second 0 is enough: what counts is that the player reports time, not how far it
  // got.
  presenter.handleInlineTimeUpdate({ currentTime: 0, duration: 6000 });
  // The caption leaves out 1080p, which was merely parsed from a name, and keeps mkv, which came
  // from the api.
  expect(presenter.activeSourceCaption()).toEqual({ source: 'List b · mkv', alternativeCount: 1 });
  expect(presenter.activeAlternativeSource()).toMatchObject({ playlistId: 'b', contentXtreamId: 2 });
  presenter.reset();
  expect(presenter.playbackLive()).toBe(false);
  // An inline playback takes precedence, so it has to go before the external player's status
  // counts.
  inlinePlayback.set(null);
  matchedExternalPlayback.set({ status: 'playing' } as ExternalPlayerSession);
  expect(presenter.playbackLive()).toBe(true);
});

it('keeps the place to go on, also before a stream that resumes has got there', () => {
  // At second 2 the stream has not yet jumped to its start, so the start time 600 is reported
  // instead. At 601 it has arrived and the real time counts.
  handleInlineTimeUpdate.mockReturnValueOnce(false).mockReturnValueOnce(true);
  presenter.handleInlineTimeUpdate({ currentTime: 2, duration: 6000 });
  presenter.handleInlineTimeUpdate({ currentTime: 601, duration: 6000 });
  expect(copies.reportPosition.mock.calls).toEqual([[600], [601]]);
});

it('tells which copy goes on after a failure, and leads back', async () => {
  // The notice is looked up by its visible text below, so the keys need real translations.
  TestBed.inject(TranslateService).setTranslation('en', {
    PORTALS: {
      MULTI_SOURCE: {
        ...{
          SWITCHED_TO: 'Switched to {{playlist}}',
          SWITCH_AUDIO_WARNING: 'the dub may differ',
          UNDO: 'Undo',
        },
      },
    },
  });
  TestBed.inject(TranslateService).use('en');
  copies.failover.mockResolvedValue({ playlistName: 'List c', audioMayDiffer: true });
  await presenter.onPlaybackFailed();
  // The notice is drawn outside the presenter, in the document's body, and may take a moment to
  // appear.
  await vi.waitFor(() =>
    expect(document.body.textContent).toContain('Switched to List c — the dub may differ'),
  );
  // The notice's button runs the action that the presenter passed along, which plays the previous
  // copy.
  document.querySelector<HTMLElement>('[matSnackBarAction]')!.click();
  await vi.waitFor(() => expect(copies.playPrevious).toHaveBeenCalled());
});

it('resumes the preferred copy where that one was left', async () => {
  expect(presenter.primaryIsPinnedCopy()).toBe(true);
  // The position is loaded asynchronously, so it isn't there at the first read.
  await vi.waitFor(() => expect(presenter.resumeSeconds()).toBe(3725));
  expect(await presenter.resumeSecondsFor(copy('b', 2))).toBe(3725);
  getPlaybackPosition.mockResolvedValue(position(5900));
  // 5900 of 6000 seconds is about 98 percent, which counts as watched to the end, so the copy
  // begins anew. 3725 is about 62 percent and is resumed.
  expect(await presenter.resumeSecondsFor(copy('b', 2))).toBeNull();
});
