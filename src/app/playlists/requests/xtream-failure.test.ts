/*
 * Checks what readXtreamFailure finds in errors of different shapes, and when it marks a failure
 * as one to keep from the user.
 */
import { expect, it } from 'vitest';
import { readXtreamFailure } from './xtream-failure';

const UNKNOWN = 'Failed to connect to Xtream server';

// Without a numeric status 500 is expected. A message with '[object Object]' in it is passed over
// for the text in `error`, and UNKNOWN remains if that has none.
it.each<[unknown, number, string]>([
  [{ message: 'Forbidden', status: 403 }, 403, 'Forbidden'],
  [{ message: 'Error: [object Object]', error: 'No connection' }, 500, 'No connection'],
  [{ message: '[object Object]', error: { message: 'Timed out' } }, 500, 'Timed out'],
  [{ message: '[object Object]', error: {} }, 500, UNKNOWN],
  [{ statusText: 'Bad Gateway' }, 500, 'Bad Gateway'],
  ['offline', 500, 'offline'],
  [undefined, 500, UNKNOWN],
])('reads %j', (error, status, message) => {
  expect(readXtreamFailure(error, { url: '', params: {} })).toMatchObject({ status, message });
});

// Only the first case is shown to the user. An abort, the silent mark or a background action is
// each enough to hide the failure.
it.each([
  [{ params: { action: 'get_live_streams' } }, 'Error', false],
  [{ params: { action: 'get_live_streams' } }, 'AbortError', true],
  [{ params: { action: 'get_live_streams' }, silent: true }, 'Error', true],
  [{ params: { action: 'get_short_epg' } }, 'Error', true],
])('spares the user the failure of %j with an %s: %s', (request, name, isBackground) => {
  const error = Object.assign(new Error('failed'), { name });
  expect(readXtreamFailure(error, { url: '', ...request }).isBackground).toBe(isBackground);
});
