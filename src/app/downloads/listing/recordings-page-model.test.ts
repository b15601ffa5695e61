/*
 * Checks the lists of recordings under several filters, and the texts for durations and for the
 * running clock. Start times follow the ids, so a higher id is a newer recording.
 */
import type { RecordingItem } from '~common/downloads/recording';
import { formatElapsedClock, formatRecordingDuration } from './recording-duration';
import { buildRecordingsPageModel } from './recordings-page-model';

const recording = (id: number, fields: Partial<RecordingItem>): RecordingItem => ({
  id,
  channelName: 'One',
  startedAt: new Date(id * 1000).toISOString(),
  status: 'completed',
  fileAvailability: 'available',
  filePath: '/r.ts',
  ...fields,
});

it.each([
  ['all', [[1], [4, 2], [5, 3]]],
  ['in-progress', [[1], [], []]],
  ['movie', [[], [], []]],
])('shows running, lost and finished recordings under %j, the newest first', (filter, expected) => {
  // One for each case: 1 runs, 2 failed, 3 broke off but can be watched, 4 lost its file, 5 is
  // complete.
  const recordings = [
    recording(1, { status: 'recording' }),
    recording(2, { status: 'failed' }),
    recording(3, { status: 'interrupted' }),
    recording(4, { fileAvailability: 'missing' }),
    recording(5, {}),
  ];
  const { active, attention, library, count } = buildRecordingsPageModel({ recordings, filter });
  expect([active, attention, library].map((rows) => rows.map(({ item }) => item.id))).toEqual(expected);
  // Stays 5 even where the filter empties all lists.
  expect(count).toBe(5);
});

// 20 seconds round to 0 minutes and are raised to 1. 3570 are 59.5 minutes, which round to 60 and
// so drop the minutes.
it.each([
  [0, ''],
  [20, '1 min'],
  [90, '2 min'],
  [3570, '1 h'],
  [5400, '1 h 30 min'],
])('%i seconds are %j', (seconds, text) => expect(formatRecordingDuration(seconds)).toBe(text));

it.each([
  [65, '01:05'],
  [3725, '1:02:05'],
  [-30, '00:00'],
])('the clock shows %i seconds as %j', (seconds, text) => {
  const start = '2027-01-01T00:00:00.000Z';
  expect(formatElapsedClock(start, Date.parse(start) + seconds * 1000)).toBe(text);
});
