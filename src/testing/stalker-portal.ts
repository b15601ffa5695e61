/*
 * Lets tests run the Stalker client without network or database. `setUpStalkerClient` registers a
 * fake portal as the `DataService` and a map as the playlist storage, and returns both for the
 * test to change and inspect. Requests arrive through `sendIpcEvent` and end in `answer`, which
 * records them, gives `interrupt` the first word, and then plays the handshake and the token
 * check.
 */
import { TestBed } from '@angular/core/testing';
import { provideStore } from '@ngrx/store';
import { provideTranslateService } from '@ngx-translate/core';
import { onTestFinished, vi } from 'vitest';
import type { Playlist, PlaylistMeta } from '~common/playlists/playlist';
import type { StalkerRequest } from '~common/portals/portal-requests';
import {
  type DataRequests,
  type DataRequestType,
  DataService,
  STALKER_REQUEST,
} from '~/core/data/data.service';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import { PlaylistStorage } from '~/playlists/storage/playlist-storage';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';

export const PORTAL = 'http://tv.example/stalker_portal/server/load.php';
export const GENRES = { type: 'itv', action: 'get_genres' };

/** What a portal answers over HTTP in place of JSON. */
export function httpError(status: number): Error {
  return Object.assign(new Error(`HTTP Error ${status}: No`), { status });
}

/** Portals by address. A full one gives nothing without a token of its own. */
export class FakeStalkerPortal extends DataService {
  readonly portals = new Map<string, 'simple' | 'full'>([[PORTAL, 'full']]);
  readonly tokens = new Set<string>();
  profile: Record<string, unknown> = { id: 1, watchdog_timeout: '60', timeslot: 5 };
  /** Answers in place of the portal when it gives something. An error is thrown. */
  interrupt: (request: StalkerRequest) => unknown = () => undefined;
  readonly requests: StalkerRequest[] = [];

  /** The actions asked for since the last call. */
  takeActions(): string[] {
    // `splice(0)` empties the list as it returns it, so each call covers only the requests since
    // the one before.
    return this.requests.splice(0).map(({ params }) => params['action']);
  }

  override async sendIpcEvent<Type extends DataRequestType>(
    type: Type,
    payload: DataRequests[Type]['payload'],
  ): Promise<DataRequests[Type]['answer']> {
    // Requests of other types are not recorded and get undefined.
    const answer = type === STALKER_REQUEST ? await this.answer(payload as StalkerRequest) : undefined;
    return answer as DataRequests[Type]['answer'];
  }

  override fetchPlaylistFromUrl(): Promise<Playlist> {
    return Promise.reject(new Error('No list'));
  }

  private async answer(request: StalkerRequest): Promise<unknown> {
    // Recorded before anything can fail, so that requests which end in an error are counted too.
    this.requests.push(request);
    const interruption = await this.interrupt(request);
    if (interruption instanceof Error) throw interruption;
    // Only undefined lets the portal answer; null or an empty string from `interrupt` counts as an
    // answer.
    if (interruption !== undefined) return interruption;
    const kind = this.portals.get(request.url);
    if (!kind) throw httpError(404);
    const { action, token: offered = '' } = request.params;
    if (action === 'handshake') {
      // A token that is already known is kept; otherwise a new one is numbered by the size of the
      // set, so the first is `token-1`. `not_valid` is `1` only if a token was offered and
      // refused: offering none gives `0`.
      const token = this.tokens.has(offered) ? offered : `token-${this.tokens.size + 1}`;
      this.tokens.add(token);
      return { js: { token, not_valid: offered && token !== offered ? '1' : '0' } };
    }
    // The refusal is a plain text in a successful answer, not an error. A `simple` portal skips
    // this check.
    if (kind === 'full' && !this.tokens.has(request.token ?? '')) return 'Authorization failed.';
    // Apart from the profile, every action gets the same one-entry list.
    return { js: action === 'get_profile' ? this.profile : [{ id: '1', title: 'News' }] };
  }
}

/** Keeps records as long as a test runs. */
class MemoryStorage implements Partial<PlaylistStorage> {
  readonly records = new Map<string, PlaylistMeta>();

  async read(id: string): Promise<PlaylistMeta | undefined> {
    return this.records.get(id);
  }

  async add(playlist: PlaylistMeta): Promise<void> {
    this.records.set(playlist._id, playlist);
  }

  async change(
    id: string,
    transform: (stored: PlaylistMeta) => PlaylistMeta | null,
  ): Promise<PlaylistMeta | null> {
    const stored = this.records.get(id);
    // An unknown id, or a `transform` that returns null, leaves the records untouched and gives
    // null.
    const changed = stored ? transform(stored) : null;
    if (changed) this.records.set(id, changed);
    return changed;
  }
}

/** The Stalker client as it is, over a portal and stored sources that the test can look into. */
export function setUpStalkerClient(...sources: PlaylistMeta[]): {
  portal: FakeStalkerPortal;
  stored: Map<string, PlaylistMeta>;
} {
  const portal = new FakeStalkerPortal();
  const storage = new MemoryStorage();
  for (const source of sources) storage.records.set(source._id, source);
  for (const method of ['debug', 'info', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  // Registered with the running test, so this function has to be called inside one. It brings the
  // console back and removes globals that the test stubbed.
  onTestFinished(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: portal },
      { provide: PlaylistStorage, useValue: storage },
      { provide: XtreamDataSource, useValue: {} },
      {
        provide: PORTAL_PLAYBACK_POSITIONS,
        useValue: { getAllPlaybackPositions: () => Promise.resolve([]) },
      },
      provideStore({ playlistState: playlistReducer }),
      provideTranslateService(),
    ],
  });
  // The live map and not a copy: the test sees each change the client stores.
  return { portal, stored: storage.records };
}
