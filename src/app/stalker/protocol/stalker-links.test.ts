import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { connectivityGuardSkipMessage } from '~common/portals/portal-requests';
import type { DataService } from '~/core/data/data.service';
import { fetchStalkerMovieFileId, needsStalkerMovieFileLookup, resolveStalkerLink } from './stalker-links';
import { stalkerStreamRequest } from './stalker-stream-headers';

const SOURCE: PlaylistMeta = {
  _id: 'a',
  portalUrl: 'http://tv.example/stalker_portal/server/load.php',
  macAddress: '00:1A:79:00:00:01',
  stalkerSerialNumber: 'AB12',
};
const DIRECT = { use_http_tmp_link: 0 };

describe('a link', () => {
  const makeAuthenticatedRequest = vi.fn();
  const ensureToken = vi.fn();
  const deps = {
    dataService: {} as DataService,
    stalkerSession: { makeAuthenticatedRequest, ensureToken },
  };
  beforeEach(() => {
    vi.resetAllMocks();
    makeAuthenticatedRequest.mockResolvedValue({ js: { cmd: 'ffmpeg /ch/7.ts', error: '' } });
    ensureToken.mockResolvedValue({ token: 'secret' });
  });

  it('is made by the portal', async () => {
    const link = resolveStalkerLink(deps, {
      playlist: SOURCE,
      selectedContentType: 'series',
      cmd: 'x',
      series: 3,
    });
    expect(await link).toBe('http://tv.example/stalker_portal/ch/7.ts');
    expect(makeAuthenticatedRequest.mock.calls[0][1]).toMatchObject({
      action: 'create_link',
      type: 'vod',
      series: '3',
    });
  });

  it('is the command itself where the portal says so, on its own host only with a session', async () => {
    const ask = (cmd: string): Promise<string> =>
      resolveStalkerLink(deps, { playlist: SOURCE, selectedContentType: 'itv', cmd, linkFlags: DIRECT });
    ensureToken.mockRejectedValueOnce(new Error('offline'));
    expect(await ask('http://tv.example/1.ts')).toBe('http://tv.example/stalker_portal/ch/7.ts');
    expect(await ask('http://tv.example/1.ts')).toBe('http://tv.example/1.ts');
    expect(await ask('http://cdn.example/1.ts')).toBe('http://cdn.example/1.ts');
    expect(makeAuthenticatedRequest).toHaveBeenCalledOnce();
    expect(ensureToken).toHaveBeenCalledTimes(2);
  });

  it.each([false, 0, '0'])('is good beside the error %j', async (error) => {
    makeAuthenticatedRequest.mockResolvedValue({ js: { cmd: 'ffmpeg /ch/7.ts', error } });
    const link = resolveStalkerLink(deps, { playlist: SOURCE, selectedContentType: 'itv', cmd: 'x' });
    expect(await link).toContain('/ch/7.ts');
  });

  it('is asked for at once when the portal is back, though its requests are paused', async () => {
    const sendIpcEvent = vi.fn().mockResolvedValue({ reset: true });
    const dataService = { sendIpcEvent } as unknown as DataService;
    makeAuthenticatedRequest.mockRejectedValueOnce(new Error(connectivityGuardSkipMessage('tv.example')));
    const request = { playlist: SOURCE, selectedContentType: 'vod', cmd: 'x' } as const;
    expect(await resolveStalkerLink({ ...deps, dataService }, request)).toContain('/ch/7.ts');
    expect(sendIpcEvent).toHaveBeenCalledExactlyOnceWith('CONNECTIVITY_GUARD_RESET', {
      url: SOURCE.portalUrl,
    });
  });

  it.each([
    [{ error: 'limit' }, 'limit'],
    [{ cmd: ' ' }, 'nothing_to_play'],
    [false, 'nothing_to_play'],
  ])('fails when the portal answers %j', async (js, message) => {
    makeAuthenticatedRequest.mockResolvedValue({ js });
    await expect(
      resolveStalkerLink(deps, { playlist: SOURCE, selectedContentType: 'itv', cmd: 'x' }),
    ).rejects.toThrow(message);
  });

  it('is asked for again while the portal may only count the stream before', async () => {
    const waitForRoom = vi.fn().mockResolvedValueOnce(true).mockResolvedValue(false);
    const before = 'http://tv.example/6.ts';
    const patient = {
      ...deps,
      connections: { notePortal: vi.fn(), streamOfPortal: () => before },
      streams: { beginAddress: () => ({ waitForRoom, end: vi.fn() }) },
    };
    const ask = (): Promise<string> =>
      resolveStalkerLink(patient, { playlist: SOURCE, selectedContentType: 'itv', cmd: 'x' });
    makeAuthenticatedRequest.mockResolvedValueOnce({ js: { error: 'limit' } });
    expect(await ask()).toContain('/ch/7.ts');
    expect(waitForRoom).toHaveBeenCalledWith(before);
    makeAuthenticatedRequest.mockResolvedValue({ js: { error: 'limit' } });
    await expect(ask()).rejects.toThrow('limit');
    makeAuthenticatedRequest.mockResolvedValue({ js: { error: 'link_fault' } });
    await expect(ask()).rejects.toThrow('link_fault');
    expect(waitForRoom).toHaveBeenCalledTimes(2);
  });

  it('leads to the first file of a movie that names a folder', async () => {
    expect(needsStalkerMovieFileLookup({ has_files: null }, '/media/12.mpg')).toBe(true);
    expect(needsStalkerMovieFileLookup({ has_files: 1 }, '/media/file_12.mpg')).toBe(false);
    makeAuthenticatedRequest.mockResolvedValue({ js: { data: { 0: { id: 5 }, 1: { id: 6 } } } });
    expect(await fetchStalkerMovieFileId(deps, SOURCE, '12')).toBe('5');
  });
});

it('shows box and token to the host of the portal only', () => {
  const own = stalkerStreamRequest(SOURCE, 'secret', 'http://tv.example:8080/1.ts');
  expect(own).toMatchObject({ referer: 'http://tv.example', origin: 'http://tv.example' });
  expect(own.headers).toMatchObject({ Authorization: 'Bearer secret', SN: 'AB12' });
  const foreign = stalkerStreamRequest(
    { ...SOURCE, referrer: 'http://me.example' },
    'secret',
    'http://cdn.example/1.ts',
  );
  expect(JSON.stringify(foreign)).not.toMatch(/secret|00:1A|AB12|example/);
  // Some let only boxes in.
  expect(foreign.userAgent).toContain('MAG250');
});
