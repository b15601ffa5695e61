import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { UNREACHABLE_KEY } from '~/core/portals/provider-reach';
import type { PlaylistPatch } from '~/playlists/records/playlist-patch';
import { GENRES, PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerSession } from '../session/stalker-session';
import { AppStalkerPlaylistConnectionEditorService } from './stalker-connection-editor.service';
import { LazyStalkerConnectionEditorService } from './lazy-stalker-connection-editor.service';
import { StalkerPortalRepair } from './stalker-portal-repair';

const SOURCE: PlaylistMeta = { _id: 'a', title: 'TV', portalUrl: PORTAL, macAddress: '00:1A:79:00:00:01' };
const EDITED: PlaylistMeta = {
  ...SOURCE,
  title: 'My TV',
  portalUrl: 'http://tv.example/stalker_portal/c',
  macAddress: '00:1A:79:00:00:02',
  stalkerSerialNumber: '7c2e90f13a5b8',
};

describe('the connection editor', () => {
  let client: ReturnType<typeof setUpStalkerClient>;
  let editor: AppStalkerPlaylistConnectionEditorService;
  let session: StalkerSession;
  beforeEach(() => {
    client = setUpStalkerClient(SOURCE);
    editor = TestBed.inject(AppStalkerPlaylistConnectionEditorService);
    session = TestBed.inject(StalkerSession);
  });

  const ask = (source: PlaylistMeta): Promise<unknown> => session.makeAuthenticatedRequest(source, GENRES);
  const stored = (): PlaylistMeta | undefined => client.stored.get('a');
  async function resolve(): Promise<PlaylistPatch> {
    const resolution = await editor.resolveConnection(EDITED, SOURCE);
    if (resolution.status !== 'resolved') throw new Error(resolution.message);
    return resolution.playlist;
  }

  it('stores a connection that works, with its session', async () => {
    const resolved = await resolve();
    await expect(ask(SOURCE)).rejects.toThrow('Stale Stalker playlist configuration');
    // What another window changed meanwhile.
    const changes = { favorites: [{ id: 1 }], userAgent: 'Box/1' };
    client.stored.set('a', { ...SOURCE, ...changes });

    const persisted = await editor.applyResolvedConnection(resolved);
    expect(persisted).toBe(stored());
    expect(persisted).toMatchObject({
      title: 'My TV',
      portalUrl: PORTAL,
      isFullStalkerPortal: true,
      macAddress: '00:1A:79:00:00:02',
      stalkerSerialNumber: '',
      stalkerToken: 'token-1',
      stalkerWatchdogTimeout: 60,
      ...changes,
    });
    client.portal.takeActions();
    await ask(persisted);
    expect(client.portal.takeActions()).toEqual(['get_genres']);
    await expect(ask(SOURCE)).rejects.toThrow('Stale Stalker playlist configuration');
  });

  it('stores the connection and nothing else for a dialog that is gone', async () => {
    client.portal.portals.set('http://tv.example/stalker_portal/portal.php', 'simple');
    client.stored.set('a', { ...SOURCE, stalkerToken: 'old', stalkerTimeslot: 5 });
    const persisted = await editor.applyResolvedConnection(await resolve(), {
      preserveCurrentMetadata: true,
    });
    expect(persisted).toMatchObject({
      title: 'TV',
      macAddress: '00:1A:79:00:00:02',
      isFullStalkerPortal: false,
    });
    expect(persisted).not.toHaveProperty('stalkerToken');
    expect(persisted).not.toHaveProperty('stalkerTimeslot');
  });

  it.each<[string, () => void, object]>([
    [
      'cannot be reached',
      () => client.portal.portals.clear(),
      { status: 'unreachable', message: UNREACHABLE_KEY },
    ],
    [
      'refuses the box',
      () => (client.portal.profile = { status: 1 }),
      { status: 'auth-rejected', message: 'HOME.STALKER_PORTAL.PORTAL_REFUSED' },
    ],
  ])('leaves a source alone whose new portal %s', async (_, spoil, resolution) => {
    const { portals, profile } = client.portal;
    const before = [...portals];
    spoil();
    expect(await editor.resolveConnection(EDITED, SOURCE)).toEqual(resolution);
    expect(stored()).toBe(SOURCE);
    for (const [url, kind] of before) portals.set(url, kind);
    client.portal.profile = profile;
    expect(await ask(SOURCE)).toHaveProperty('js');
  });

  it('takes one edit at a time, and none of a record that has changed', async () => {
    const first = resolve();
    await expect(resolve()).rejects.toThrow('HOME.STALKER_PORTAL.EDIT_ELSEWHERE');
    const resolved = await first;
    client.stored.set('a', { ...SOURCE, password: 'other' });
    await expect(editor.applyResolvedConnection(resolved)).rejects.toThrow('could not be persisted');
    await expect(resolve()).rejects.toThrow('HOME.STALKER_PORTAL.EDIT_OUTDATED');
    client.stored.set('a', SOURCE);
    expect(await editor.applyResolvedConnection(await resolve())).toMatchObject({ title: 'My TV' });
  });

  it('shows the open portal with its new connection; a failure of that is none of the edit', async () => {
    const store = TestBed.inject(StalkerStore);
    store.setCurrentPlaylist(SOURCE);
    const resolved = await resolve();
    vi.spyOn(session, 'setActiveWatchdogPlaylist').mockImplementationOnce(() => {
      throw new Error('watchdog');
    });
    const persisted = await editor.applyResolvedConnection(resolved);
    expect(persisted).toBe(stored());

    // The edit has ended once: a moved portal can be searched for, and the next edit begins.
    client.portal.portals.clear();
    client.portal.portals.set('http://tv.example/stalker_portal/portal.php', 'simple');
    expect(await TestBed.inject(StalkerPortalRepair).repairPortal(persisted)).toMatchObject({
      isFullStalkerPortal: false,
    });
    const current = stored() ?? SOURCE;
    const next = await editor.resolveConnection(current);
    if (next.status === 'resolved') await editor.applyResolvedConnection(next.playlist);
    expect(store.currentPlaylist()).toEqual(stored());
  });
});

it('loads the editor again after a failure', async () => {
  const { stored } = setUpStalkerClient(SOURCE);
  const lazy = TestBed.inject(LazyStalkerConnectionEditorService);
  vi.spyOn(lazy as unknown as { load(): Promise<unknown> }, 'load').mockRejectedValueOnce(
    new Error('offline'),
  );
  await expect(lazy.resolveConnection(SOURCE)).rejects.toThrow('offline');
  const resolution = await lazy.resolveConnection(SOURCE);
  expect(resolution.status).toBe('resolved');
  expect(stored.get('a')).toBe(SOURCE);
});
