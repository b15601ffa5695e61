import { effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { removeHistoryStateKeys } from '~/library/links/history-state';
import { LastWatchedChannelService } from '~/navigation/start-page/last-watched-channel.service';
import { XtreamStore } from '../store/xtream.store';
import { XtreamChannelSwitch } from './channel-switch';
import { XtreamWatchedChannel } from './watched-channel';
import { XtreamLiveChannels } from './live-channels';

const KEYS = [
  ...['openXtreamLiveItemId', 'openXtreamLivePlaylistId'],
  ...['openXtreamLiveTitle', 'openXtreamLivePoster'],
];

/** Plays the channel with which another page has sent the user here, or the program has started, once it is there. */
export function openHandedOverChannel(): void {
  const store = inject(XtreamStore);
  const channels = inject(XtreamLiveChannels);
  const switcher = inject(XtreamChannelSwitch);
  const live = inject(XtreamWatchedChannel);
  const lastWatched = inject(LastWatchedChannelService);
  const router = inject(Router);
  effect(() => {
    // What was handed over lies in the browser's history once the navigation has ended.
    if (store.selectedContentType() !== 'live' || router.currentNavigation()) return;
    // Whoever has chosen one already wants no other.
    if (live.channel()) lastWatched.endResume();
    const [handedId, playlistId] = handedOver();
    const id = handedId > 0 ? handedId : Number(lastWatched.channelToResume(store.playlistId()));
    if (!(id > 0) || (playlistId && playlistId !== store.playlistId())) return;
    const channel = channels.accessible().get(id);
    const isOver = store.contentLoadStateByType().live === 'ready' && !store.isImporting();
    if (!channel && !isOver) return;
    removeHistoryStateKeys(KEYS);
    lastWatched.endResume();
    if (!channel) return;
    untracked(() => {
      store.setSelectedCategory(channel.category_id);
      switcher.play(channel, undefined, true);
    });
  });
}

function handedOver(): [id: number, playlistId: string] {
  const state = (history.state ?? {}) as Record<string, unknown>;
  const { openXtreamLiveItemId: id, openXtreamLivePlaylistId: playlistId } = state;
  return [Number(id), typeof playlistId === 'string' ? playlistId.trim() : ''];
}
