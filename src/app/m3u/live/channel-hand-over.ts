import { effect, inject, signal, type Signal, untracked } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { filter, take } from 'rxjs';
import { DataService, PLAYLIST_PARSE_PLAYLIST_BY_URL } from '~/core/data/data.service';
import { removeHistoryStateKeys } from '~/library/links/history-state';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { LastWatchedChannelService } from '~/navigation/start-page/last-watched-channel.service';
import { ChannelActions } from '~/playlists/store/playlist.actions';
import type { ChannelListView } from '../channels/channel-list-view';
import { M3uWatchedChannel } from './watched-channel';

const CHANNEL_KEY = 'openM3uChannelUrl';

/** Chooses the channel with which another page has sent the user here, or the program has started. */
export function openHandedOverChannel(view: Signal<ChannelListView>): void {
  const live = inject(M3uWatchedChannel);
  const router = inject(Router);
  const lastWatched = inject(LastWatchedChannelService);
  effect(() => {
    // What was handed over lies in the browser's history once the navigation has ended.
    if (view() !== 'all' || router.currentNavigation()) return;
    const url = (history.state as Record<string, unknown> | null)?.[CHANNEL_KEY];
    // Whoever has chosen one already wants no other.
    if (live.channel()) lastWatched.endResume();
    const id = lastWatched.channelToResume(live.playlistId());
    if (typeof url !== 'string' && id === null) return;
    const channel = live
      .channels()
      .find((one) => (typeof url === 'string' ? one.url === url.trim() : one.id === id));
    if (!channel) return;
    removeHistoryStateKeys([CHANNEL_KEY]);
    lastWatched.endResume();
    untracked(() => void live.play(channel, true));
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
