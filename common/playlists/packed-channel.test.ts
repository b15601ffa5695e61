/*
 * Packs a bare, a full and an encrypted channel and checks that unpacking restores them.
 */
import { expect, it } from 'vitest';
import { packChannel, unpackChannel } from './packed-channel.ts';
import { parseM3u } from './parse-m3u.ts';

const [plain, full] = parseM3u(`#EXTINF:-1,One
http://tv/1
#EXTINF:-1 tvg-id="two" tvg-rec="3" group-title="News" catchup="shift" radio="true",Two
#EXTVLCOPT:http-user-agent=TV
http://tv/2`).items;
/**
 * The empty `licenseType` must survive, since `drm` is packed without dropping empty texts.
 */
const locked = { ...full, drm: { licenseType: '', supported: false } };

it('gives back what was packed, and the lines only to those who bring them', () => {
  for (const channel of [plain, full, locked]) {
    // Going through JSON drops the fields that packing left undefined.
    const packed = JSON.parse(JSON.stringify(packChannel(channel)));
    expect(unpackChannel(packed, channel.raw)).toEqual(channel);
    expect(unpackChannel(packed)).toEqual({ ...channel, raw: '' });
  }
  expect(JSON.stringify(packChannel(plain))).toBe('{"name":"One","url":"http://tv/1"}');
});
