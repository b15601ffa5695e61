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
    expect(portal.requests.every(({ silent, skipConnectionGuard }) => silent && skipConnectionGuard)).toBe(
      true,
    );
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
    // Whoever searches shows the outcome; failures on the way are none of the user's.
    expect(portal.requests.every(({ silent }) => silent)).toBe(true);
  });

  it('keeps the first refusal while it goes on', async () => {
    portal.portals.set(FIRST, 'full');
    portal.profile = { status: 1, msg: 'Call us' };
    portal.interrupt = ({ url }) => (url === SECOND ? new Error('The portal request timed out') : undefined);
    const result = await discovery.discover(SOURCE);
    expect(result).toMatchObject({ status: 'auth-rejected', portalUrl: FIRST, error: { kind: 'blocked' } });
    expect(portal.requests.at(-1)?.url).toBe(THIRD);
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
