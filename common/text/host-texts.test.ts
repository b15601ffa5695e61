/*
 * Fills sentences in and reads them back: values return as text, so 403 becomes '403', and words
 * that fit no sentence give undefined.
 */
import { expect, it } from 'vitest';
import { hostText, readHostText } from './host-texts.ts';

it.each([
  [
    hostText("The folder {{folder}} can't be written to", { folder: '/films (new)' }),
    { key: 'HOST.FOLDER_UNUSABLE', params: { folder: '/films (new)' } },
  ],
  [
    hostText('{{host}} answered with HTTP {{status}}', { host: 'tv.example', status: 403 }),
    { key: 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.HTTP_ERROR', params: { host: 'tv.example', status: '403' } },
  ],
  ['Your subscription was paused', undefined],
])('finds the key and the values of %j', (text, expected) => expect(readHostText(text)).toEqual(expected));
