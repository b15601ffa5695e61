import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { GENRES, httpError, PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { stalkerConfigurationFingerprint } from './stalker-fingerprints';
import { StalkerSession } from './stalker-session';

const SOURCE: PlaylistMeta = {
  _id: 'a',
  portalUrl: PORTAL,
  macAddress: '00:1A:79:00:00:01',
  username: 'me',
  password: 'old',
};

describe('StalkerSession', () => {
  let client: ReturnType<typeof setUpStalkerClient>;
  let session: StalkerSession;
  beforeEach(() => {
    client = setUpStalkerClient(SOURCE);
    session = TestBed.inject(StalkerSession);
  });

  it('logs in once for all who ask at the same time, and keeps the session with the source', async () => {
    const requests = Array.from({ length: 10 }, () => session.makeAuthenticatedRequest(SOURCE, GENRES));
    expect(await Promise.all(requests)).toHaveLength(10);
    const actions = client.portal.takeActions();
    expect(actions.slice(0, 2)).toEqual(['handshake', 'get_profile']);
    expect(actions.filter((action) => action === 'get_genres')).toHaveLength(10);
    expect(actions).toHaveLength(12);
    expect(client.stored.get('a')).toEqual({
      ...SOURCE,
      stalkerToken: 'token-1',
      stalkerSessionIdentity: stalkerConfigurationFingerprint(SOURCE),
      stalkerWatchdogTimeout: 60,
      stalkerTimeslot: 5,
    });
  });

  it('takes up a stored session, but not with another password', async () => {
    client.portal.tokens.add('kept');
    const stored = {
      ...SOURCE,
      stalkerToken: 'kept',
      stalkerSessionIdentity: stalkerConfigurationFingerprint(SOURCE),
      stalkerWatchdogTimeout: 60,
    };
    expect(await session.ensureToken(stored)).toMatchObject({ token: 'kept' });
    expect(client.portal.takeActions()).toEqual(['handshake']);
    expect(client.stored.get('a')).toBe(SOURCE);

    expect(await session.ensureToken({ ...stored, password: 'new' })).toMatchObject({ token: 'token-2' });
    expect(client.portal.requests[0].params['token']).toBe('');
  });

  it('replaces a token that the portal gives back and still refuses', async () => {
    await session.ensureToken(SOURCE);
    client.portal.takeActions();
    client.portal.interrupt = ({ token }) => (token === 'token-1' ? 'Authorization failed.' : undefined);
    expect(await session.makeAuthenticatedRequest(SOURCE, GENRES)).toHaveProperty('js');
    expect(client.portal.takeActions()).toEqual(['get_genres', 'handshake', 'get_profile', 'get_genres']);
    expect(session.getCachedToken('a')).toBe('token-2');
  });

  it.each([
    [
      'a refusal',
      'Access denied.',
      { name: 'StalkerPortalError', kind: 'auth-failed', portalText: 'Access denied.' },
    ],
    ['HTTP 401', httpError(401), { status: 401 }],
  ])('gives up after the second answer of %s', async (_, answer, failure) => {
    client.portal.interrupt = ({ params }) => (params['action'] === 'get_genres' ? answer : undefined);
    await expect(session.makeAuthenticatedRequest(SOURCE, GENRES)).rejects.toMatchObject(failure);
    expect(client.portal.takeActions().filter((action) => action === 'get_genres')).toHaveLength(2);
  });

  it.each(['', { js: false }, '<html>Portal</html>', 'Invalid token'])(
    'logs in anew when the portal has dropped the session and says %j',
    async (refusal) => {
      await session.ensureToken(SOURCE);
      client.portal.takeActions();
      client.portal.interrupt = ({ token }) => (token === 'token-1' ? refusal : undefined);
      expect(await session.makeAuthenticatedRequest(SOURCE, GENRES)).toMatchObject({ js: [{}] });
      expect(client.portal.takeActions().slice(-3)).toEqual(['handshake', 'get_profile', 'get_genres']);
    },
  );

  it('takes an answer without content for what it is while the session stands', async () => {
    client.portal.interrupt = ({ params }) =>
      params['action'] === 'get_short_epg' ? { js: false } : undefined;
    const guide = { type: 'itv', action: 'get_short_epg' };
    const answers = Array.from({ length: 5 }, () => session.makeAuthenticatedRequest(SOURCE, guide));
    expect(await Promise.all(answers)).toEqual(Array(5).fill({ js: false }));
    const actions = client.portal.takeActions();
    expect(actions.filter((action) => action === 'handshake')).toHaveLength(1);
    // With the login, and to look after the session once for all.
    expect(actions.filter((action) => action === 'get_profile')).toHaveLength(2);
  });

  it('offers no token again that was ever refused', async () => {
    const kept = { ...SOURCE, stalkerSessionIdentity: stalkerConfigurationFingerprint(SOURCE) };
    const lost = new Set<unknown>();
    client.portal.interrupt = ({ token }) => (lost.has(token) ? 'Authorization failed.' : undefined);
    for (const token of ['token-1', 'token-2']) {
      await session.makeAuthenticatedRequest({ ...kept, stalkerToken: 'token-1' }, GENRES);
      lost.add(token);
    }
    await session.makeAuthenticatedRequest({ ...kept, stalkerToken: 'token-1' }, GENRES);
    const handshakes = client.portal.requests.filter(({ params }) => params['action'] === 'handshake');
    expect(handshakes.slice(1).map(({ params }) => params['token'])).toEqual(['', '']);
  });

  it('stops throwing out another device that logs in again and again', async () => {
    let isTaken = false;
    client.portal.interrupt = ({ params }) => {
      if (params['action'] === 'handshake') isTaken = false;
      return isTaken ? 'Authorization failed.' : undefined;
    };
    const ask = async (options?: object): Promise<unknown> => {
      const answer = await session.makeAuthenticatedRequest(SOURCE, GENRES, options);
      isTaken = true;
      return answer;
    };
    for (let visit = 0; visit < 3; visit++) await ask();
    await expect(ask()).rejects.toMatchObject({ kind: 'in-use' });
    client.portal.takeActions();
    await expect(ask({ background: true })).rejects.toMatchObject({ kind: 'in-use' });
    expect(client.portal.takeActions()).toEqual([]);
    // The user may try again.
    expect(await ask()).toHaveProperty('js');
  });

  it('asks again after a failed login', async () => {
    client.portal.interrupt = () => new Error('offline');
    await expect(session.ensureToken(SOURCE)).rejects.toThrow('offline');
    client.portal.interrupt = () => undefined;
    expect(await session.ensureToken(SOURCE)).toMatchObject({ token: 'token-1' });
  });
});
