import { effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { toTrimmedString } from '~common/text/loose-values';
import { removeHistoryStateKeys } from '~/library/links/history-state';
import { LastWatchedChannelService } from '~/navigation/start-page/last-watched-channel.service';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerChannelSwitch } from './channel-switch';
import { StalkerWatchedChannel } from './watched-channel';
import { StalkerLiveChannels } from './live-channels';

const KEYS = [
  ...['openStalkerLiveItemId', 'openStalkerLivePlaylistId', 'openStalkerLiveCategoryId'],
  ...['openStalkerLiveTitle', 'openStalkerLivePoster'],
];

interface WantedChannel {
  id: string;
  playlistId: string;
  categoryId: string;
}

/** Plays the channel with which another page has sent the user here, or the program has started, once it is there. */
export function openHandedOverChannel(): void {
  const store = inject(StalkerStore);
  const channels = inject(StalkerLiveChannels);
  const watched = inject(StalkerWatchedChannel);
  const switcher = inject(StalkerChannelSwitch);
  const lastWatched = inject(LastWatchedChannelService);
  const router = inject(Router);
  /** Where the user was when the search for the channel began. */
  let place: string | undefined;

  effect(() => {
    const playlistId = store.currentPlaylist()?._id;
    // What was handed over lies in the browser's history once the navigation has ended.
    if (!playlistId || store.selectedContentType() !== 'itv' || router.currentNavigation()) return;
    const resumed = toTrimmedString(lastWatched.channelToResume(playlistId));
    const wanted = handedOver() ?? { id: resumed, playlistId, categoryId: '' };
    if (wanted.id === '' || (wanted.playlistId && wanted.playlistId !== playlistId)) return;

    const here = JSON.stringify([watched.channel()?.id, store.selectedCategoryId(), channels.searchTerm()]);
    place ??= here;
    const isLeft = place !== here;
    const found = channels.find(wanted.id);
    if (!isLeft && !found && !store.itvFullListActive() && !store.itvFullListUnsupported()) return;
    place = undefined;
    removeHistoryStateKeys(KEYS);
    lastWatched.endResume();
    if (isLeft) return;
    untracked(() => {
      if (found) switcher.open(found);
      else if (wanted.categoryId) store.setSelectedCategory(wanted.categoryId);
    });
  });
}

function handedOver(): WantedChannel | null {
  const state = (history.state ?? {}) as Record<string, unknown>;
  const [id, playlistId, categoryId] = KEYS.map((key) => toTrimmedString(state[key]));
  return id === '' ? null : { id, playlistId, categoryId };
}
