import { effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { type ArrivingChannel, readArrivingChannel } from '~/library/links/history-state';
import { HistoryEntry } from '~/navigation/history-entry';
import { LastWatchedChannelService } from '~/navigation/start-page/last-watched-channel.service';
import { WatchedChannel } from './watched-channel';

interface LivePage<Channel> {
  /** Null while it shows something else than live channels. */
  sourceId(): string | null | undefined;
  find(id: string): Channel | undefined;
  /** Whether all channels are there. */
  isComplete(): boolean;
  /** Another value says that the user has gone on meanwhile. */
  place(): string;
  open(channel: Channel): void;
  onMissing?(wanted: ArrivingChannel): void;
}

/** Plays the channel with which another page has sent the user here, or the program has started, once it is there. */
export function openOnArrival<Channel>(page: LivePage<Channel>): void {
  const [entry, router] = [inject(HistoryEntry), inject(Router)];
  const lastWatched = inject(LastWatchedChannelService);
  const watched = inject(WatchedChannel);
  let place: string | undefined;

  effect(() => {
    const playlistId = page.sourceId();
    // What was handed over lies in the browser's history once the navigation has ended.
    if (!playlistId || router.currentNavigation()) return;
    const handedOver = readArrivingChannel(entry.state());
    const resumed = lastWatched.channelToResume(playlistId);
    const itemId = handedOver?.itemId ?? (resumed === null ? '' : String(resumed));
    if (itemId === '' || (handedOver && handedOver.playlistId !== playlistId)) return;

    const here = JSON.stringify([watched.sessionKey(), page.place()]);
    place ??= here;
    const isLeft = place !== here;
    const found = page.find(itemId);
    if (!isLeft && !found && !page.isComplete()) return;
    place = undefined;
    untracked(() => {
      // Else it would play again after a reload.
      entry.replace({ openChannel: undefined });
      lastWatched.endResume();
      if (isLeft) return;
      if (found) page.open(found);
      else if (handedOver) page.onMissing?.(handedOver);
    });
  });
}
