/*
 * Checks where the end of a subscription is taken from and when an entry appears or goes. The
 * services that would ask a server, check a source or read a record are mocks, so their call
 * counts show what was asked again and what was remembered. The later cases are about order:
 * answers that come after a newer refresh, and an effect that must not be set off by the answers
 * it asked for.
 */
import { effect } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { PlaylistsService } from '../records/playlists.service';
import { PortalStatusService } from '../xtream/portal-status.service';
import { SourceExpiryService } from './source-expiry.service';
import { SourceHealthService } from './source-health.service';

const xtream = { _id: 'x', serverUrl: 'http://tv.example.org', username: 'me', password: 'secret' };
const stalker = {
  _id: 's',
  portalUrl: 'http://tv.example.org/c/',
  macAddress: '00:1A:79:00:00:00',
  updateDate: 1,
};
const m3u = { _id: 'm', url: 'http://tv.example.org/list.m3u' };
const END = 4102444800;

/**
 * The service reads this flag at each load, so a test can still change it after the service was
 * created.
 */
const runtime = { supportsSourceHealth: false };
const checkPortalStatusDetails = vi.fn();
const check = vi.fn();
const getPlaylistById = vi.fn<(id: string) => unknown>();
let expiry: SourceExpiryService;
beforeEach(() => {
  // This also drops the mocks' results, so the defaults below have to be set again after it.
  vi.resetAllMocks();
  runtime.supportsSourceHealth = false;
  checkPortalStatusDetails.mockResolvedValue({ status: 'active', expiresAtSeconds: END });
  getPlaylistById.mockResolvedValue({ ...stalker, stalkerAccountInfo: { expireDate: END } });
  TestBed.configureTestingModule({
    providers: [
      { provide: RuntimeService, useValue: runtime },
      { provide: PortalStatusService, useValue: { checkPortalStatusDetails } },
      { provide: SourceHealthService, useValue: { check } },
      { provide: PlaylistsService, useValue: { getPlaylistById } },
    ],
  });
  expiry = TestBed.inject(SourceExpiryService);
});

const facts = (): unknown => Object.fromEntries(expiry.facts());

it('asks Xtream servers and reads the records of Stalker portals where no source can be checked', async () => {
  // The M3U list and the account without a password end up without an entry.
  await expiry.refresh([xtream, stalker, m3u, { ...xtream, _id: 'incomplete', password: '' }]);
  const known = { expiresAtSeconds: END, reportedExpired: false };
  expect(facts()).toEqual({ x: known, s: known });

  checkPortalStatusDetails.mockResolvedValue({ status: 'unavailable', expiresAtSeconds: null });
  // An unavailable server takes back the entry that x had. The portal's update date is still 1, so
  // its facts come from memory and the record isn't read a second time.
  await expiry.refresh([xtream, stalker]);
  expect(facts()).toEqual({ s: known });
  expect(getPlaylistById).toHaveBeenCalledOnce();
  // A new update date makes the remembered facts stale.
  await expiry.refresh([{ ...stalker, updateDate: 2 }]);
  expect(getPlaylistById).toHaveBeenCalledTimes(2);
});

it('goes by the check of the source, and by the record when that tells no date', async () => {
  runtime.supportsSourceHealth = true;
  // Neither answer has a date. 'expired' is enough by itself for x, while 'active' says nothing of
  // an end and sends s on to its record.
  check.mockImplementation(async ({ _id }: PlaylistMeta) => ({ state: _id === 'x' ? 'expired' : 'active' }));
  await expiry.refresh([xtream, stalker]);
  expect(facts()).toEqual({
    x: { expiresAtSeconds: null, reportedExpired: true },
    s: { expiresAtSeconds: END, reportedExpired: false },
  });
});

it('ignores late answers for sources that are no longer shown', async () => {
  let answer: (details: unknown) => void = () => undefined;
  checkPortalStatusDetails.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  // Not awaited: this answer stays open until the next refresh is through.
  const first = expiry.refresh([xtream]);
  await expiry.refresh([stalker]);
  answer({ status: 'expired', expiresAtSeconds: null });
  await first;
  expect(Object.keys(facts() as object)).toEqual(['s']);
});

it('can be called by an effect, which does not run again for the answers', async () => {
  checkPortalStatusDetails.mockImplementation(async () => ({ status: 'active', expiresAtSeconds: END }));
  // Each answer makes a new facts object and so a new map. If the effect followed that map, every
  // round would ask the server once more.
  TestBed.runInInjectionContext(() => effect(() => void expiry.refresh([xtream])));
  for (let round = 0; round < 3; round++) {
    TestBed.tick();
    // A real timer lets the pending promises settle before the next tick.
    await new Promise((resolve) => setTimeout(resolve));
  }
  expect(Object.keys(facts() as object)).toEqual(['x']);
  expect(checkPortalStatusDetails).toHaveBeenCalledOnce();
});
