import { effect, inject, signal, type Signal, untracked } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngrx/store';
import { filter, take } from 'rxjs';
import { DataService, PLAYLIST_PARSE_PLAYLIST_BY_URL } from '~/core/data/data.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { openOnArrival } from '~/player/live/open-on-arrival';
import { ChannelActions } from '~/playlists/store/playlist.actions';
import type { ChannelListView } from '../channels/channel-list-view';
import { M3uWatchedChannel } from './watched-channel';

/** Of the open list. A locked one plays as soon as the lock is open. */
export function openArrivingChannel(view: Signal<ChannelListView>): void {
  const live = inject(M3uWatchedChannel);
  openOnArrival({
    sourceId: () => (view() === 'all' ? live.playlistId() : null),
    find: (id) => live.channels().find((one) => one.url === id || one.id === id),
    isComplete: () => false,
    place: () => '',
    open: (channel) => void live.play(channel, true),
  });
}

/** Shows the list at `?url=` in place of the source's own channels, without keeping it. */
export function openListOfAddress(): void {
  const url = inject(ActivatedRoute).snapshot.queryParamMap.get('url') ?? '';
  if (!/^(?:https?|file):\/\/[^ "]+$/.test(url)) return;
  const lock = inject(ParentalLockService);
  const data = inject(DataService);
  const store = inject(Store);
  const isShown = signal(false);

  const show = async (): Promise<void> => {
    // Nobody has said which of its groups are locked.
    if (!(await lock.requestUnlock())) return;
    const isAdded = await data.sendIpcEvent(PLAYLIST_PARSE_PLAYLIST_BY_URL, { url, isTemporary: true });
    isShown.set(isAdded);
  };
  // The source's own channels would take its place.
  toObservable(inject(M3uWatchedChannel).isLoading)
    .pipe(
      filter((isLoading) => !isLoading),
      take(1),
    )
    .subscribe(() => void show());
  effect(() => {
    if (isShown() && lock.active())
      untracked(() => store.dispatch(ChannelActions.setChannels({ channels: [] })));
  });
}
