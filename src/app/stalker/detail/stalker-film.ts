/*
 * Turns the item of a film into what the shared film page works with: a session key, the identity
 * of its stored position, the shown details and a playback. Nearly everything is derived from the
 * `item` signal and follows it. The exception is `file`, which the page may set and which
 * `getPlayback` reads at each request.
 */
import { computed, inject, linkedSignal, resource, type Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackContentInfo } from '~common/players/player-records';
import { viewPortalTitle } from '~/library/metadata/vod-details';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import type { ShownTitle } from '~/portal/details/title-view.component';
import type { PlaybackUse, ShownFilm } from '~/portal/film/shown-film';
import { StalkerStore } from '../catalog/stalker.store';
import { stalkerNumericId } from '../items/stalker-ids';
import type { StalkerCatalogItem } from '../items/stalker-records';

/** A film of the open portal. */
export class StalkerFilm implements ShownFilm {
  private readonly store = inject(StalkerStore);
  private readonly playlistId = computed(() => this.store.playlistId() ?? '');

  /**
   * An item with an empty id is told apart by its `cmd`. Details that are added to the item later
   * don't enter the key.
   */
  readonly sessionKey = computed(() => {
    const { id, cmd } = this.item();
    return buildPlaybackSessionKey({ kind: 'vod', sourceId: this.playlistId(), contentId: id || cmd });
  });
  /**
   * Null when the id yields no number, since positions are stored by number.
   */
  readonly contentInfo = computed((): PlaybackContentInfo | null => {
    const contentXtreamId = stalkerNumericId(this.item().id);
    if (contentXtreamId === null) return null;
    return { playlistId: this.playlistId(), contentXtreamId, contentType: 'vod' };
  });
  readonly view = computed((): ShownTitle => ({
    ...viewPortalTitle(this.item().info),
    source: { portal: 'stalker', playlistId: this.playlistId() },
  }));

  /**
   * Loads again when the session key changes. The loader's own reading of `item()` isn't tracked,
   * so added details alone cause no new request.
   */
  private readonly loadedFiles = resource({
    params: this.sessionKey,
    loader: () => this.store.loadMovieFiles(this.item()),
  });
  /** The forms in which the portal has the film: languages, qualities. */
  readonly files = computed(() => (this.loadedFiles.hasValue() ? this.loadedFiles.value() : []));
  /** The chosen one. */
  readonly file = linkedSignal(() => this.files().at(0));

  constructor(private readonly item: Signal<StalkerCatalogItem>) {}

  /** At a new address each time, since portals give some that are good once. */
  getPlayback(use?: PlaybackUse): Promise<ResolvedPlayback> {
    // `fileId` is undefined until the files have loaded, and stays so when the portal lists none.
    return this.store.resolveVodPlayback({ item: this.item(), fileId: this.file()?.id, use });
  }
}
