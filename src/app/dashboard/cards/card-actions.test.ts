/*
 * Checks which menu entries a watched title gets for a given position, and that a failed change
 * reaches the user. The data service is replaced by mocks, so the position alone decides what is
 * offered.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { DashboardDataService } from '../activity/dashboard-data.service';
import { DashboardCardActions } from './card-actions';

const episode: PlaybackPosition = {
  ...{ contentType: 'episode', contentXtreamId: 9, seriesXtreamId: 7, seasonNumber: 1, episodeNumber: 2 },
  ...{ positionSeconds: 60, durationSeconds: 600 },
};
const film: PlaybackPosition = {
  ...{ contentType: 'vod', contentXtreamId: 9, positionSeconds: 60, durationSeconds: 600 },
};
const position = vi.fn<() => PlaybackPosition | null>();
const removeFromHistory = vi.fn();
const show = vi.fn();
/**
 * An empty item is enough, because the mocked lookup ignores which item it is asked for.
 */
const offered = () => TestBed.inject(DashboardCardActions).ofWatchedTitle({} as UnifiedCollectionItem);

beforeEach(() => {
  // Drops return values as well as calls, so no position or rejection leaks into the next test.
  vi.resetAllMocks();
  const data = { positions: { of: position }, removeFromHistory };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: DashboardDataService, useValue: data },
      { provide: NoticesService, useValue: { show } },
    ],
  });
});

// Without a length there is neither a place to resume nor an end to mark, so only the removal is
// left.
it.each([
  ['a begun episode', episode, ['play_arrow', 'check_circle', 'delete']],
  ['a begun film', film, ['play_arrow', 'check_circle', 'delete']],
  ['an episode seen to its end', { ...episode, positionSeconds: 590 }, ['delete']],
  ['a film of unknown length', { ...film, durationSeconds: 0 }, ['delete']],
])('offers for %s what makes sense', (_what, left, icons) => {
  position.mockReturnValue(left);
  expect(offered().map(({ icon }) => icon)).toEqual(icons);
});

it('says when a title could not be taken out of the history', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  removeFromHistory.mockRejectedValue(new Error('disk full'));
  position.mockReturnValue(null);
  // Removal is the last entry. Its run returns nothing to await, which is why the test polls for
  // the notice.
  offered().at(-1)?.run();
  await vi.waitFor(() => expect(show).toHaveBeenCalledOnce());
  expect(show.mock.calls[0][0]).toBe('WORKSPACE.DASHBOARD.ACTION_FAILED');
});
