import { inject, Injectable } from '@angular/core';
import { Actions, createEffect, ofType } from '@ngrx/effects';
import { Store } from '@ngrx/store';
import { filter, mergeMap, tap } from 'rxjs';
import { filterEnabledEpgUrls } from '~common/playlists/epg-urls';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { EpgService } from '~/core/epg/epg.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistActions } from './playlist.actions';
import { selectActivePlaylist } from './playlist.selectors';

/** Imports the guide sources that the active M3U list brings along, each set once while the page lives. */
@Injectable()
export class PlaylistGuideEffects {
  private readonly logger = createLogger('PlaylistGuideEffects');
  private readonly actions = inject(Actions);
  private readonly store = inject(Store);
  private readonly settings = inject(SettingsStore);
  private readonly epg = inject(EpgService);

  /** By playlist, the sets that were asked for. */
  private readonly imported = new Map<string, Set<string>>();

  readonly importGuide = createEffect(
    () =>
      this.store.select(selectActivePlaylist).pipe(
        filter((playlist) => playlist !== null),
        filter((playlist) => sourceTypeOf(playlist) === 'm3u'),
        mergeMap((playlist) => this.importGuideOf(playlist)),
      ),
    { dispatch: false },
  );

  readonly forgetRemoved = createEffect(
    () =>
      this.actions.pipe(
        ofType(PlaylistActions.removePlaylist, PlaylistActions.playlistRemovalCommitted),
        tap(({ playlistId }) => this.imported.delete(playlistId)),
      ),
    { dispatch: false },
  );

  readonly forgetAll = createEffect(
    () =>
      this.actions.pipe(
        ofType(PlaylistActions.removeAllPlaylists),
        tap(() => this.imported.clear()),
      ),
    { dispatch: false },
  );

  private async importGuideOf({
    _id,
    epgUrls = [],
    manualEpgUrls = [],
    disabledEpgUrls = [],
  }: PlaylistMeta): Promise<void> {
    if (epgUrls.length === 0) return;
    await this.settings.loadSettings();
    // Those of the settings are imported for all lists.
    const excluded = [...this.settings.epgUrl(), ...disabledEpgUrls];
    const urls = filterEnabledEpgUrls(epgUrls, excluded, manualEpgUrls);
    const key = JSON.stringify([...urls].sort());
    const imported = this.imported.get(_id) ?? new Set();
    if (urls.length === 0 || imported.has(key)) return;
    this.imported.set(_id, imported.add(key));
    await this.epg
      .fetchEpg(urls)
      .catch((error: unknown) => this.logger.error('Failed to import the guide of a playlist:', error));
  }
}
