import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { StalkerWatchdog } from './stalker-watchdog';

const SOURCE: PlaylistMeta = {
  _id: 'a',
  portalUrl: 'http://tv.example/server/load.php',
  macAddress: '00:1A:79:00:00:01',
};

describe('StalkerWatchdog', () => {
  const stored = new Map<string, PlaylistMeta>();
  const sendRequest = vi.fn<(playlist: PlaylistMeta, params: Record<string, string>) => Promise<unknown>>();
  const showEvent = vi.fn<(playlist: PlaylistMeta, event: unknown) => string | undefined>();
  const logger = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn() };
  let watchdog: StalkerWatchdog;
  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    sendRequest.mockResolvedValue({});
    stored.clear();
    watchdog = new StalkerWatchdog({
      sendRequest,
      readPersistedPlaylist: async (id) => stored.get(id),
      showEvent,
      logger,
    });
  });
  afterEach(() => {
    watchdog.setActivePlaylist(undefined);
    expect(vi.getTimerCount()).toBe(0);
    vi.useRealTimers();
  });

  const pass = (seconds: number): Promise<unknown> => vi.advanceTimersByTimeAsync(seconds * 1000);
  const reports = (): string[] => sendRequest.mock.calls.map(([, params]) => params['init']);

  it.each([
    ['no wishes', {}, 120],
    ['its own rhythm', { watchdogTimeoutSeconds: 60.9, timeslotSeconds: 5 }, 65],
    ['a hurry', { watchdogTimeoutSeconds: 10, timeslotSeconds: 50 }, 59],
    ['two hours', { watchdogTimeoutSeconds: 7200 }, 3600],
  ])('reports at once, and again as a portal with %s wants it', async (_, timing, secondReport) => {
    watchdog.applyProfileTiming('a', timing);
    watchdog.setActivePlaylist(SOURCE);
    await pass(secondReport - 1);
    expect(reports()).toEqual(['1']);
    await pass(1);
    expect(reports()).toEqual(['1', '0']);
  });

  it('follows a changed rhythm without beginning anew', async () => {
    watchdog.setActivePlaylist(SOURCE);
    await pass(100);
    watchdog.applyProfileTiming('a', { watchdogTimeoutSeconds: 120 });
    await pass(20);
    watchdog.applyProfileTiming('a', { watchdogTimeoutSeconds: 30 });
    await pass(30);
    expect(reports()).toEqual(['1', '0', '0']);
  });

  it('reports to the open portal only, and to none that is simple by now', async () => {
    watchdog.setActivePlaylist(SOURCE);
    await pass(0);
    watchdog.setActivePlaylist({ ...SOURCE, _id: 'b' });
    await pass(120);
    expect(sendRequest.mock.calls.map(([{ _id }]) => _id)).toEqual(['a', 'b', 'b']);
    stored.set('b', { ...SOURCE, _id: 'b', isFullStalkerPortal: false });
    await pass(500);
    expect(sendRequest).toHaveBeenCalledTimes(3);
  });

  it('tells the portal what was seen of its messages', async () => {
    const event = { event: 'send_msg', id: '7' };
    sendRequest.mockResolvedValueOnce({ js: { data: event } });
    showEvent.mockReturnValueOnce('7');
    watchdog.setActivePlaylist(SOURCE);
    await pass(0);
    expect(showEvent).toHaveBeenCalledWith(SOURCE, event);
    expect(sendRequest.mock.lastCall?.[1]).toMatchObject({ action: 'confirm_event', event_active_id: '7' });
  });

  it('waits for a slow answer, and goes on after a failure', async () => {
    sendRequest.mockImplementationOnce(
      () => new Promise((_, reject) => setTimeout(reject, 300_000, 'offline')),
    );
    watchdog.setActivePlaylist(SOURCE);
    await pass(299);
    expect(sendRequest).toHaveBeenCalledOnce();
    await pass(61);
    expect(sendRequest).toHaveBeenCalledTimes(2);
    expect(logger.warn).toHaveBeenCalledExactlyOnceWith('Watchdog ping failed:', 'offline');
  });
});
