import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { DataService } from '~/core/data/data.service';
import { GENRES, httpError, PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { sendStalkerPortalRequest } from '../protocol/stalker-request';
import { StalkerSession } from '../session/stalker-session';
import { StalkerPortalRepair } from './stalker-portal-repair';

const SOURCE: PlaylistMeta = {
  // Tests of the editor may leave theirs locked for all that run after them.
  _id: 'moved',
  title: 'TV',
  portalUrl: 'http://tv.example/stalker_portal/portal.php',
  macAddress: '00:1A:79:00:00:01',
  isFullStalkerPortal: false,
};

describe('a request to a portal that has moved', () => {
  let client: ReturnType<typeof setUpStalkerClient>;
  let repair: StalkerPortalRepair;
  let ask: (source: PlaylistMeta) => Promise<unknown>;
  beforeEach(() => {
    client = setUpStalkerClient(SOURCE);
    repair = TestBed.inject(StalkerPortalRepair);
    const dataService = TestBed.inject(DataService);
    const deps = { dataService, stalkerSession: TestBed.inject(StalkerSession), portalRepair: repair };
    ask = (source) => sendStalkerPortalRequest(deps, source, GENRES);
  });

  const searches = (): number =>
    client.portal.requests.filter(({ skipConnectionGuard }) => skipConnectionGuard).length;

  it('is answered where the portal is now, after one search for all', async () => {
    expect(await Promise.all([ask(SOURCE), ask(SOURCE)])).toMatchObject([{ js: [{}] }, { js: [{}] }]);
    expect(client.portal.takeActions()).toEqual([
      ...['get_genres', 'get_genres'],
      ...['get_genres', 'get_genres', 'handshake', 'get_profile'],
      ...['get_genres', 'get_genres'],
    ]);
    const stored = client.stored.get('moved');
    expect(stored).toMatchObject({
      title: 'TV',
      portalUrl: PORTAL,
      isFullStalkerPortal: true,
      stalkerToken: 'token-1',
    });

    // Pages may hold the old record for long.
    await ask(SOURCE);
    expect(client.portal.requests.map(({ url }) => url)).toEqual([PORTAL]);
  });

  it('fails as it did when there is no other address, and is not searched for again', async () => {
    client.portal.portals.clear();
    await expect(ask(SOURCE)).rejects.toThrow('404');
    expect(searches()).toBe(2);
    await expect(ask(SOURCE)).rejects.toThrow('404');
    expect(searches()).toBe(2);
    expect(client.stored.get('moved')).toBe(SOURCE);
  });

  it.each([
    ['a failure of the server', httpError(500)],
    ['no connection', new Error('No connection')],
  ])('is not searched for after %s', async (_, error) => {
    client.portal.interrupt = () => error;
    await expect(ask(SOURCE)).rejects.toBe(error);
    expect(client.portal.requests).toHaveLength(1);
  });

  it('changes nothing that the user edits meanwhile', async () => {
    let fence: Promise<void> | undefined;
    client.portal.interrupt = ({ skipConnectionGuard }) => {
      if (skipConnectionGuard) fence ??= repair.fenceForPlaylistEdit('moved');
      return undefined;
    };
    await expect(ask(SOURCE)).rejects.toThrow('404');
    await fence;
    expect(client.stored.get('moved')).toBe(SOURCE);
    expect(await repair.repairPortal(SOURCE)).toBeUndefined();

    // The edit was cancelled, so the search counts for nothing and is repeated.
    repair.releasePlaylistEdit('moved');
    client.portal.interrupt = () => undefined;
    await ask(SOURCE);
    expect(client.stored.get('moved')).toMatchObject({ portalUrl: PORTAL });
  });

  it('goes to the address that a later edit has stored', async () => {
    await ask(SOURCE);
    const edited = { ...SOURCE, password: 'new' };
    expect(repair.applyOverride(edited)).toBe(edited);
    expect(repair.applyOverride(SOURCE).portalUrl).toBe(PORTAL);
    client.stored.set('moved', edited);
    repair.applyOverride(edited);
    await vi.waitFor(() => expect(repair.applyOverride(SOURCE)).toBe(SOURCE));
  });
});
