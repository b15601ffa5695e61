import { inject, Injectable } from '@angular/core';
import { Actions, createEffect, ofType } from '@ngrx/effects';
import { Store } from '@ngrx/store';
import {
  debounceTime,
  distinctUntilChanged,
  EMPTY,
  filter,
  interval,
  map,
  merge,
  mergeMap,
  startWith,
  switchMap,
} from 'rxjs';
import { filterEnabledEpgUrls } from '~common/playlists/epg-urls';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { EpgService } from '~/core/epg/epg.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { ChannelActions } from './playlist.actions';
import { selectActivePlaylist } from './playlist.selectors';

/** As long as a list stays open, its guide is asked for again. */
const NEXT_TIME_MS = 6 * 3_600_000;

/** Imports the guide sources that the active M3U list brings along; the host passes over those that are fresh. */
@Injectable()
export class PlaylistGuideEffects {
  private readonly logger = createLogger('PlaylistGuideEffects');
  private readonly actions = inject(Actions);
  private readonly store = inject(Store);
  private readonly settings = inject(SettingsStore);
  private readonly epg = inject(EpgService);

  readonly importGuide = createEffect(
    () => {
      const opened = this.actions.pipe(
        ofType(ChannelActions.setChannelsLoading),
        filter(({ loading }) => loading),
      );
      return this.store.select(selectActivePlaylist).pipe(
        map((playlist) => (playlist && sourceTypeOf(playlist) === 'm3u' ? playlist : null)),
        distinctUntilChanged((a, b) => guidesOf(a) === guidesOf(b)),
        switchMap((playlist) =>
          playlist
            ? merge(opened, interval(NEXT_TIME_MS)).pipe(
                startWith(null),
                debounceTime(0),
                map(() => playlist),
              )
            : EMPTY,
        ),
        mergeMap((playlist) => this.importGuideOf(playlist)),
      );
    },
    { dispatch: false },
  );

  private async importGuideOf({
    epgUrls = [],
    manualEpgUrls = [],
    disabledEpgUrls = [],
  }: PlaylistMeta): Promise<void> {
    if (epgUrls.length === 0) return;
    await this.settings.loadSettings();
    // Those of the settings are imported for all lists.
    const excluded = [...this.settings.epgUrl(), ...disabledEpgUrls];
    const urls = filterEnabledEpgUrls(epgUrls, excluded, manualEpgUrls);
    if (urls.length === 0) return;
    await this.epg
      .fetchEpg(urls)
      .catch((error: unknown) => this.logger.error('Failed to import the guide of a playlist:', error));
  }
}

/** Tells whether a list, or what it says of its guides, is another one. */
function guidesOf(playlist: PlaylistMeta | null): string {
  return JSON.stringify([
    playlist?._id,
    playlist?.epgUrls,
    playlist?.manualEpgUrls,
    playlist?.disabledEpgUrls,
  ]);
}
