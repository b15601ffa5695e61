/*
 * Feeds `parseKodiDrm` small list entries built by `properties`. The first table writes one id and
 * key in several notations that must end as the same hexadecimal pair, beside cases without usable
 * keys; the second damages the keys and expects none.
 */
import { expect, it } from 'vitest';
import { parseKodiDrm } from './kodi-drm.ts';

const ID = '00112233445566778899aabbccddeeff';
const KEY = 'ffeeddccbbaa99887766554433221100';
const ID_WITH_DASHES = '00112233-4455-6677-8899-AABBCCDDEEFF';
/**
 * The 16 bytes of `ID` as 22 characters without padding, while the key below ends in `==`: both
 * forms must be read.
 */
const ID_AS_BASE64 = 'ABEiM0RVZneImaq7zN3u_w';
const KEY_AS_BASE64 = '_-7dzLuqmYh3ZlVEMyIRAA==';

const properties = (lines: Record<string, string>) =>
  Object.entries(lines)
    .map(([name, value]) => `#KODIPROP:inputstream.adaptive.${name}=${value}`)
    .concat('#EXTINF:-1,One', 'http://host/1.mpd')
    .join('\r\n');
const clearkey = { licenseType: 'clearkey', supported: true, clearKeys: { [ID]: KEY } };

it.each([
  ['a pair', { license_type: 'ClearKey', license_key: `${ID_WITH_DASHES}:${KEY}` }, clearkey],
  ['a key without a type', { license_key: `${ID}:${KEY}` }, clearkey],
  ['base64', { license_type: 'clearkey', license_key: `${ID_AS_BASE64}:${KEY_AS_BASE64}` }, clearkey],
  ['a map', { license_type: 'clearkey', license_key: `{"${ID}":"${KEY}"}` }, clearkey],
  [
    'a key set',
    { license_key: JSON.stringify({ keys: [{ kty: 'oct', kid: ID_AS_BASE64, k: KEY_AS_BASE64 }] }) },
    clearkey,
  ],
  [
    'the old property',
    { drm_legacy: `org.w3.clearkey|${ID}:${KEY}` },
    { ...clearkey, licenseType: 'org.w3.clearkey' },
  ],
  [
    'another key system',
    { license_type: 'com.widevine.alpha', license_key: `${ID}:${KEY}` },
    { licenseType: 'com.widevine.alpha', supported: false },
  ],
  ['other properties only', { manifest_type: 'mpd' }, undefined],
])('reads %s', (_, lines, expected) => {
  expect(parseKodiDrm(properties(lines))).toEqual(expected);
});

// One bad pair discards the good ones too: the trailing comma of the first text adds an empty
// pair, which has one part instead of two. The type is still reported, with `supported` false.
it.each([
  `${ID}:${KEY},`,
  `${ID}:${KEY},${ID}`,
  `${ID}:${KEY}:${KEY}`,
  `{"keys":[{"kid":"${ID}"},null]}`,
  '{',
  '{}',
  '',
])('takes no keys at all from the damaged %s', (key) => {
  const raw = properties({ license_type: 'clearkey', license_key: key });
  expect(parseKodiDrm(raw)).toEqual({ licenseType: 'clearkey', supported: false });
});
