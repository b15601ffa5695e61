import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectivityGuardSkipMessage } from '~common/portals/portal-requests';
import { type FakeStalkerPortal, httpError, setUpStalkerClient } from '../../../testing/stalker-portal';
import { StalkerPortalDiscovery } from './stalker-portal-discovery';

const SOURCE = { _id: 'new', portalUrl: 'http://tv.example/c', macAddress: '00:1A:79:00:00:01' };
const [FIRST, SECOND, THIRD] = ['/portal.php', '/server/load.php', '/stalker_portal/server/load.php'].map(
  (path) => `http://tv.example${path}`,
);

describe('StalkerPortalDiscovery', () => {
  let portal: FakeStalkerPortal;
  let discovery: StalkerPortalDiscovery;
  beforeEach(() => {
    ({ portal } = setUpStalkerClient());
    portal.portals.clear();
    discovery = TestBed.inject(StalkerPortalDiscovery);
  });
  afterEach(() => void vi.useRealTimers());

  it('finds a simple portal behind an address that is none', async () => {
    portal.portals.set(SECOND, 'simple');
    expect(await discovery.discover(SOURCE)).toEqual({
      status: 'resolved',
      portalUrl: SECOND,
      isFullStalkerPortal: false,
    });
    expect(portal.requests.every(({ skipConnectionGuard }) => skipConnectionGuard)).toBe(true);
  });

  it.each([
    ['a text', 'Authorization failed.'],
    ['HTTP 403', httpError(403)],
  ])('logs in where %s refuses', async (_, refusal) => {
    portal.portals.set(FIRST, 'full');
    portal.interrupt = ({ params }) => (params['action'] === 'get_genres' ? refusal : undefined);
    expect(await discovery.discover(SOURCE)).toMatchObject({
      portalUrl: FIRST,
      isFullStalkerPortal: true,
      token: 'token-1',
      watchdogTimeoutSeconds: 60,
    });
  });

  it('keeps the first refusal while it goes on', async () => {
    portal.interrupt = ({ url }) =>
      url === SECOND ? new Error('The portal request timed out') : 'Access denied.';
    const result = await discovery.discover(SOURCE);
    expect(result).toMatchObject({
      status: 'auth-rejected',
      portalUrl: FIRST,
      error: { kind: 'auth-failed' },
    });
    expect(portal.requests.at(-1)?.url).toBe(THIRD);
  });

  it('asks no other address after a clear refusal', async () => {
    for (const address of [FIRST, SECOND]) portal.portals.set(address, 'full');
    portal.profile = { status: 1, msg: 'Call us' };
    expect(await discovery.discover(SOURCE)).toMatchObject({ portalUrl: FIRST, error: { kind: 'blocked' } });
    expect(portal.requests.at(-1)?.url).toBe(FIRST);
  });

  const login = { handshake: { js: { token: 'T' } } };
  const lists = { get_genres: { js: [{ id: '7' }] }, get_ordered_list: { js: { data: [{ id: 1 }] } } };
  it.each<[string, Record<string, unknown>, Record<string, unknown>, object]>([
    ['says nothing before a login', { get_genres: '' }, lists, { isFullStalkerPortal: true }],
    ['says false before a login', { get_genres: { js: false } }, lists, { isFullStalkerPortal: true }],
    [
      'shows its groups to everybody',
      { ...lists, get_ordered_list: 'Authorization failed.' },
      lists,
      { isFullStalkerPortal: true },
    ],
    [
      'shows its groups to everybody, and nothing in them',
      { ...lists, get_ordered_list: { js: { total_items: 0, data: [] } } },
      lists,
      { isFullStalkerPortal: true },
    ],
    [
      'has groups without channels, and no login',
      { ...lists, get_ordered_list: { js: { data: [] } }, handshake: 'Access denied.' },
      {},
      { isFullStalkerPortal: false },
    ],
    [
      'has films only',
      { get_genres: { js: [] }, get_categories: { js: [{ id: 1 }] } },
      {},
      { isFullStalkerPortal: false },
    ],
    [
      'has nothing for an unknown box',
      { get_genres: { js: [] }, get_categories: { js: [] }, handshake: { js: [] } },
      {},
      { error: { kind: 'unknown-device' } },
    ],
    [
      'lets an unknown box in, to nothing',
      { get_genres: 'Access denied.', get_profile: { js: { id: null, status: 0 } } },
      { get_genres: { js: [] }, get_categories: { js: [] } },
      { error: { kind: 'unknown-device' } },
    ],
    [
      'has moved',
      { get_genres: { code: 'portal-moved', host: 'new.example' } },
      {},
      { error: { kind: 'moved', portalText: 'new.example' } },
    ],
  ])('recognises a portal that %s', async (_, before, after, result) => {
    const answers = { get_profile: { js: { id: 1, status: 0 } }, ...login, ...before };
    portal.interrupt = ({ url, token, params: { action } }) => {
      if (url !== FIRST) return undefined;
      const answer = { ...answers, ...(token && after) }[action];
      return Object(answer).code ? Object.assign(new Error('Moved'), answer) : answer;
    };
    expect(await discovery.discover(SOURCE)).toMatchObject({ portalUrl: FIRST, ...result });
  });

  it('goes on where a server closes the connection in place of saying that there is no such path', async () => {
    portal.portals.set(THIRD, 'full');
    const closed = Object.assign(new Error('No connection'), { code: 'ECONNRESET' });
    portal.interrupt = ({ url }) => (url === THIRD ? undefined : closed);
    expect(await discovery.discover(SOURCE)).toMatchObject({ portalUrl: THIRD, token: 'token-1' });
  });

  it.each(['No connection', connectivityGuardSkipMessage('timed out')])('stops at "%s"', async (message) => {
    portal.interrupt = () => new Error(message);
    expect(await discovery.discover(SOURCE)).toEqual({ status: 'unreachable' });
    expect(portal.requests).toHaveLength(1);
  });

  it('leaves a login that does not end to itself, and tries no other beside it', async () => {
    vi.useFakeTimers();
    portal.portals.set(FIRST, 'full');
    let answer = (_: unknown): void => undefined;
    let search: Promise<unknown> | undefined;
    await new Promise<void>((sent) => {
      portal.interrupt = ({ params }) => {
        if (params['action'] !== 'handshake') return undefined;
        sent();
        return new Promise((resolve) => (answer = resolve));
      };
      search = discovery.discover(SOURCE);
    });
    await vi.advanceTimersByTimeAsync(80_000);
    const result = await search;
    expect(result).toMatchObject({ error: { message: 'Stalker portal probe timed out' } });
    answer({ js: { token: 'late' } });
    await (result as { abandonedAuthenticationSettled?: Promise<void> }).abandonedAuthenticationSettled;
    expect(portal.takeActions()).toEqual(['get_genres', 'handshake']);
  });
});
