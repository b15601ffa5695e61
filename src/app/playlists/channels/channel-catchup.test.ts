/*
 * Checks what a channel's archive fields lead to: how many days back it goes, whether it can be
 * used, and which address a programme gets. Times are followed from the guide's text or timestamp,
 * through its offset, into the address and back out of it. Where the current time shows in an
 * expected address it is passed in, so the machine's clock plays no part.
 */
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

/**
 * Fields left out become empty strings, except the address, which gets a web one so that the live
 * stream can serve as archive.
 */
const channel = ({ days = '', type = '', source = '', timeshift = '', rec = '', url }: Archive): M3uChannel =>
  ({ url: url ?? 'http://tv/1', catchup: { days, type, source }, timeshift, tvg: { rec } }) as M3uChannel;

describe('archive of a channel', () => {
  // The first field that isn't blank decides, even if its number is no good: '-1' gives 0 days
  // although timeshift holds 3. Days alone don't make an archive usable; a usable address must
  // come with them.
  it.each<[Archive, number, boolean]>([
    [{}, 0, false],
    [{ days: ' ', timeshift: '3' }, 3, true],
    [{ rec: 'abc' }, 0, false],
    [{ days: '-1', timeshift: '3' }, 0, false],
    [{ days: '2', type: 'Shift' }, 2, true],
    [{ days: '2', type: 'append', source: '?utc={utc}' }, 2, false],
    [{ days: '2', type: 'append', source: 'https://tv/archive' }, 2, true],
    [{ days: '2', url: 'rtsp://tv/1' }, 2, false],
    [{ days: '2', source: 'http://tv/${start}/{duration:60}' }, 2, true],
    [{ days: '2', source: 'http://tv/{utc}/{catchup-id}' }, 2, false],
  ])('%j: %d days, usable: %s', (archive, days, usable) => {
    expect(catchupDaysOf(channel(archive))).toBe(days);
    expect(hasCatchup(channel(archive))).toBe(usable);
  });

  // 01:30 at +0100 is 00:30 UTC, so 86400 + 1800 = 88200. An offset of 90 minutes adds 5400 s to
  // 86400, which makes 91800.
  it.each([
    [{ start: '', startTimestamp: 1000 }, 0, 1000],
    [{ start: '1970-01-02T00:00:00.900Z', startTimestamp: null }, 0, 86_400],
    [{ start: '197001020130 +0100', startTimestamp: 0 }, 0, 88_200],
    [{ start: '197001020130-0030', startTimestamp: 0 }, 0, 93_600],
    [{ start: '1970-01-02T00:00:00Z', startTimestamp: null }, 90, 91_800],
    [{ start: '1970-01-02T00:00:00Z', startTimestamp: null }, -720, 43_200],
  ])('begins with the programme %j, whose guide is moved by %i minutes', (program, offset, start) => {
    // Both old utc values must give way to a single new one.
    const archive = channel({ days: '1', url: 'http://tv/1?a=b&utc=5&utc=6' });
    const url = buildCatchupUrl(archive, program, offset, { now: 90_000.5 });
    expect(url).toBe(`http://tv/1?a=b&utc=${start}&lutc=90000`);
    expect(readCatchupNowParam(url, offset)).toBe(90_000 - offset * 60);
  });

  // The start is 1800 + 30 * 60 = 3600, the end 9000. The offset is now minus start, 90000 - 3600
  // = 86400; its dash belongs to the template. The duration of 5400 s divided by 60 is 90.
  it.each([
    ['?begin=${start}&end=${end}&now=${timestamp}', '?begin=3600&end=9000&now=90000'],
    ['?utc={utc}&utcend={utcend}&lutc={lutc}', '?utc=3600&utcend=9000&lutc=90000'],
    ['-${offset}-{duration}-{duration:60}.m3u8', '-86400-5400-90.m3u8'],
  ])('fills the times into %s', (template, filled) => {
    const archive = channel({ days: '1', source: `http://tv/a${template}` });
    const program = { start: '', startTimestamp: 1800, stopTimestamp: 7200 };
    expect(buildCatchupUrl(archive, program, 30, { now: 90_000 })).toBe(`http://tv/a${filled}`);
    // Guides don't always say when a programme ends.
    expect(buildCatchupUrl(archive, { ...program, stopTimestamp: null }, 30, { now: 90_000 })).toBeNull();
  });

  it('fills in dates as the user reads them', () => {
    const archive = channel({ days: '1', source: 'http://tv/{Y}/{m}/{d}/{H}-{M}-{S}?to=${end:YmdHM}' });
    const secondsAt = (hour: number): number => new Date(2027, 0, 2, hour, 5).getTime() / 1000;
    const program = { start: '', startTimestamp: secondsAt(3), stopTimestamp: secondsAt(14) };
    expect(buildCatchupUrl(archive, program)).toBe('http://tv/2027/01/02/03-05-00?to=202701021405');
  });

  it('fills in dates as the server reads them, where its time zone is known', () => {
    const archive = channel({ days: '1', source: 'http://tv/{Y}-{m}-{d}:{H}-{M}/1.ts' });
    // Kolkata is 5:30 ahead of UTC, so this is 05:00 on the next day there.
    const program = { start: '2027-01-01T23:30:00Z', startTimestamp: null };
    const url = buildCatchupUrl(archive, program, 0, { timeZone: 'Asia/Kolkata' });
    expect(url).toBe('http://tv/2027-01-02:05-00/1.ts');
  });

  it('has no address without a time', () => {
    expect(buildCatchupUrl(channel({ days: '1' }), { start: 'soon', startTimestamp: null })).toBeNull();
    expect(readCatchupNowParam('http://tv/1')).toBeNull();
  });
});
