import { describe, expect, it } from 'vitest';
import { readXtreamList, xtreamRefusalCode } from './xtream-list.ts';

const [one, two] = [{ stream_id: 1 }, { stream_id: 2 }];

describe('readXtreamList', () => {
  it.each([
    ['a list', [one, null, two], [one, two]],
    ['rows by number, some filtered out', { '0': one, '2': two, '3': null }, [one, two]],
    ['no rows', {}, []],
    ['a section that the account lacks', { user_info: { auth: 1, status: 'Active' } }, []],
  ])('reads %s', (_, answer, rows) => expect(readXtreamList(answer)).toEqual(rows));

  it.each([
    [{ user_info: { auth: 0 } }, 'xtream-inactive', /does not accept/],
    [{ user_info: [] }, 'xtream-inactive', /does not accept/],
    [{ user_info: { auth: 1, status: 'Expired' } }, 'xtream-expired', /has expired/],
    [{ error: 'Too many requests' }, 'xtream-no-list', /^Too many requests$/],
    [null, 'xtream-no-list', /did not send a list/],
    ['', 'xtream-no-list', /did not send a list/],
  ])('takes %j for a refusal, never for an empty list', (answer, code, message) => {
    let failure: unknown;
    try {
      readXtreamList(answer);
    } catch (error) {
      failure = error;
    }
    expect(xtreamRefusalCode(failure)).toBe(code);
    expect((failure as Error).message).toMatch(message);
  });
});
