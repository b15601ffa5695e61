/*
 * Checks how entered or pasted source details become a record, an account or a MAC address, and
 * which texts are turned down with null.
 */
import { describe, expect, it } from 'vitest';
import { newPortalRecord, normalizeMacAddress, readXtreamLink } from './new-source-record';

describe('new portal', () => {
  it('is named after its host and has no blank fields', () => {
    const record = newPortalRecord({
      title: ' ',
      serverUrl: 'http://tv.example.org:8080',
      username: ' me ',
      password: 'secret',
      userAgent: '',
    });
    // The blank title is dropped before it can cover the default, which is the host with its port.
    expect(record).toMatchObject({ title: 'tv.example.org:8080', username: 'me', autoRefresh: false });
    expect(record).not.toHaveProperty('userAgent');
  });

  it.each([
    [
      ' http://tv.example.org/get.php?username=me&password=a%20b&type=m3u ',
      { serverUrl: 'http://tv.example.org', username: 'me', password: 'a b' },
    ],
    ['http://tv.example.org/get.php?username=me', null],
    ['rtsp://tv.example.org/?username=me&password=b', null],
    ['tv.example.org', null],
  ])('reads the account out of %s', (link, account) => {
    // The query is decoded on reading, so a%20b becomes "a b". A missing password or a text that
    // is no URL gives null.
    expect(readXtreamLink(link)).toEqual(account);
  });

  it.each([
    [' 00-1a-79-00-00-0f', '00:1A:79:00:00:0F'],
    ['001A7900000F', '00:1A:79:00:00:0F'],
    ['00:1A:79:00:00', null],
    ['00:1A:79:00:00:0G', null],
  ])('writes the MAC address %s as %s', (text, expected) => {
    expect(normalizeMacAddress(text)).toBe(expected);
  });
});
