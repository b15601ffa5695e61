/*
 * Keeps the guides of the active M3U list imported: once when the list becomes active or its
 * guides change, again whenever its channels start loading, and at a fixed interval in between.
 * Another kind of source, or none, stops the timer.
 */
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
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { guidesOf, NEXT_GUIDE_MS, PlaylistGuides } from '../guides/playlist-guides.service';
import { ChannelActions } from './playlist.actions';
import { selectActivePlaylist } from './playlist.selectors';

/** Imports the guides of the active M3U list. */
@Injectable()
export class PlaylistGuideEffects {
  private readonly actions = inject(Actions);
  private readonly store = inject(Store);
  private readonly guides = inject(PlaylistGuides);

  readonly importGuide = createEffect(
    () => {
      // Only the start of loading counts; the action that ends it carries false and is dropped.
      const opened = this.actions.pipe(
        ofType(ChannelActions.setChannelsLoading),
        filter(({ loading }) => loading),
      );
      // Other changes to the record do not restart the timer, as long as guidesOf returns the
      // identical value. The debounce merges the immediate start with a loading action of the same
      // moment into one import.
      return this.store.select(selectActivePlaylist).pipe(
        map((playlist) => (playlist && sourceTypeOf(playlist) === 'm3u' ? playlist : null)),
        distinctUntilChanged((a, b) => guidesOf(a) === guidesOf(b)),
        switchMap((playlist) =>
          playlist
            ? merge(opened, interval(NEXT_GUIDE_MS)).pipe(
                startWith(null),
                debounceTime(0),
                map(() => playlist),
              )
            : EMPTY,
        ),
        mergeMap((playlist) => this.guides.import(playlist)),
      );
    },
    { dispatch: false },
  );
}
