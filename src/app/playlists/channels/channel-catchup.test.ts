import { describe, expect, it } from 'vitest';
import type { M3uChannel } from '~common/playlists/playlist';
import { buildCatchupUrl, catchupDaysOf, hasCatchup, readCatchupNowParam } from './channel-catchup';

interface Archive {
  days?: string;
  type?: string;
  source?: string;
  timeshift?: string;
  rec?: string;
  url?: string;
}

const channel = ({ days = '', type = '', source = '', timeshift = '', rec = '', url }: Archive): M3uChannel =>
  ({ url: url ?? 'http://tv/1', catchup: { days, type, source }, timeshift, tvg: { rec } }) as M3uChannel;

describe('archive of a channel', () => {
  it.each<[Archive, number, boolean]>([
    [{}, 0, false],
    [{ days: ' ', timeshift: '3' }, 3, true],
    [{ rec: 'abc' }, 0, false],
    [{ days: '-1', timeshift: '3' }, 0, false],
    [{ days: '2', type: 'Shift' }, 2, true],
    [{ days: '2', type: 'append', source: '?utc={utc}' }, 2, false],
    [{ days: '2', type: 'append', source: 'https://tv/archive' }, 2, true],
    [{ days: '2', url: 'rtsp://tv/1' }, 2, false],
  ])('%j: %d days, usable: %s', (archive, days, usable) => {
    expect(catchupDaysOf(channel(archive))).toBe(days);
    expect(hasCatchup(channel(archive))).toBe(usable);
  });

  it.each([
    [{ start: '', startTimestamp: 1000 }, 0, 1000],
    [{ start: '1970-01-02T00:00:00.900Z', startTimestamp: null }, 0, 86_400],
    [{ start: '197001020130 +0100', startTimestamp: 0 }, 0, 88_200],
    [{ start: '197001020130-0030', startTimestamp: 0 }, 0, 93_600],
    [{ start: '1970-01-02T00:00:00Z', startTimestamp: null }, 90, 91_800],
    [{ start: '1970-01-02T00:00:00Z', startTimestamp: null }, -720, 43_200],
  ])('begins with the programme %j, whose guide is moved by %i minutes', (program, offset, start) => {
    const archive = channel({ days: '1', url: 'http://tv/1?a=b&utc=5&utc=6' });
    const url = buildCatchupUrl(archive, program, offset, 90_000.5);
    expect(url).toBe(`http://tv/1?a=b&utc=${start}&lutc=90000`);
    expect(readCatchupNowParam(url, offset)).toBe(90_000 - offset * 60);
  });

  it('has no address without a time', () => {
    expect(buildCatchupUrl(channel({ days: '1' }), { start: 'soon', startTimestamp: null })).toBeNull();
    expect(readCatchupNowParam('http://tv/1')).toBeNull();
  });
});
