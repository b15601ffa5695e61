/*
 * Puts the store together from features, one instance for the whole app. Their order matters: a
 * feature can use the state and methods of those before it, as the content does with the portal's
 * requests and the selection, so moving one up may leave it without what it needs.
 */
import { signalStore } from '@ngrx/signals';
import { withPlaybackPositions } from '~/portal/positions/playback-positions.feature';
import { withStalkerContent } from './with-stalker-content';
import { withStalkerEpg } from './with-stalker-epg';
import { withStalkerFavorites } from './with-stalker-favorites';
import { withStalkerLiveList } from './with-stalker-live-list';
import { withStalkerPlayer } from './with-stalker-player';
import { withStalkerPortal } from './with-stalker-portal';
import { withStalkerSelection } from './with-stalker-selection';
import { withStalkerSnapshotRefresh } from './with-stalker-snapshot-refresh';
import { withStalkerSeries } from './with-stalker-series';

/** The open Stalker portal: what the user looks at in it, its lists, and its streams. */
export const StalkerStore = signalStore(
  { providedIn: 'root' },
  withStalkerPortal(),
  withStalkerSelection(),
  withStalkerLiveList(),
  withStalkerContent(),
  withStalkerSnapshotRefresh(),
  withStalkerSeries(),
  withStalkerPlayer(),
  withStalkerFavorites(),
  withStalkerEpg(),
  withPlaybackPositions(),
);
/**
 * Shares the name of the constant, so `StalkerStore` also serves as the type of the injected
 * instance.
 */
export type StalkerStore = InstanceType<typeof StalkerStore>;
