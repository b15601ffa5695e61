import { describe, expect, it } from 'vitest';
import { compactEpgProgram, programsInWindow, upcomingEpgEntries } from './epg-entries';

it('keeps the first description that says something', () => {
  const times = { start: '2026-03-28T18:00Z', stop: '2026-03-28T19:00Z' };
  const program = { title: 'News', ...times, description: ' ', desc: ' The day ', channel: 'a' };
  expect(compactEpgProgram(program)).toEqual({ title: 'News', description: 'The day', ...times });
  expect(compactEpgProgram({ title: 'News', ...times, desc: null })).toEqual({ title: 'News', ...times });
});

describe('programsInWindow', () => {
  const programs = [
    { start: '2026-03-29T01:00Z', stop: '2026-03-29T02:00Z' },
    { start: '2026-03-28T23:00Z', stop: '2026-03-29T01:00Z' },
    { start: '2026-03-29T00:30Z', stop: '2026-03-29T01:30Z' },
    { start: '2026-03-29T00:30Z', stop: '' },
  ];
  const [late, overMidnight, overlapping] = programs;

  it.each([
    ['2026-03-29T00:59Z', '2026-03-29T01:00Z', 0, [overMidnight, overlapping]],
    ['2026-03-29T01:00Z', '2026-03-29T01:01Z', 0, [overlapping, late]],
    ['2026-03-29T02:14Z', '2026-03-29T02:15Z', 45, [overlapping, late]],
    ['2026-03-29T01:00Z', '2026-03-29T01:00Z', 0, []],
    [null, '2026-03-29T01:00Z', 0, []],
    ['2026-03-29T01:00Z', undefined, 0, []],
  ])('from %s to %s with an offset of %i', (from, to, offset, expected) => {
    expect(programsInWindow(programs, from, to, offset)).toEqual(expected);
  });
});

it('finds the next entries of a portal by their timestamps or texts', () => {
  const seconds = (text: string): string => String(Date.parse(text) / 1000);
  const entries = [
    { id: 'later', start: '2026-03-28T20:00Z', end: '2026-03-28T21:00Z' },
    {
      id: 'now',
      start: 'wrong zone',
      start_timestamp: seconds('2026-03-28T18:00Z'),
      stop_timestamp: seconds('2026-03-28T19:00Z'),
    },
    { id: 'past', start: '2026-03-28T17:00Z', stop: '2026-03-28T18:00Z' },
    { id: 'next', start: '2026-03-28T19:00Z', stop: '2026-03-28T20:00Z' },
  ];
  const upcoming = upcomingEpgEntries(entries, 60, 2, Date.parse('2026-03-28T19:00:00.500Z'));
  expect(upcoming.map(({ id }) => id)).toEqual(['now', 'next']);
});
