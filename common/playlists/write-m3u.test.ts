import { expect, it } from 'vitest';
import { parseM3u } from './parse-m3u.ts';
import { buildM3uText } from './write-m3u.ts';

const text = `#EXTM3U x-tvg-url="http://guide/1"
#KODIPROP:inputstream.adaptive.manifest_type=mpd
#EXTINF:-1 tvg-id="one.uk" tvg-country="UK" group-title="News" catchup="shift" radio="true",One, 'Two'
#EXTVLCOPT:http-user-agent=Box
http://host/1.mpd|Referer=http%3A%2F%2Fhost%2F
http://host/2.ts
`;

it('writes a list as it was read', () => {
  expect(buildM3uText(parseM3u(text.replaceAll('\n', '\r\n')))).toBe(text);
});

it('writes channels without their lines so that they are read the same', () => {
  const { header, items } = parseM3u(text);
  const written = buildM3uText({ header, items: items.map((item) => ({ ...item, raw: '' })) });
  expect(parseM3u(written).items.map((item) => ({ ...item, raw: '' }))).toEqual(
    items.map((item) => ({ ...item, raw: '' })),
  );
});
