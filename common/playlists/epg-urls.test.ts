/*
 * Checks how guide addresses are found in the header of a list, which of them are enabled at
 * first, and how the stored choice is later put in order. Detection runs on lists that `parseM3u`
 * has really read, so these tests also depend on the parser.
 */
import { describe, expect, it } from 'vitest';
import { detectEpgUrls, filterEnabledEpgUrls, normalizeEpgUrlSelection } from './epg-urls.ts';
import { parseM3u } from './parse-m3u.ts';

const detect = (header: string, channel = '#EXTINF:-1,One') =>
  detectEpgUrls(parseM3u(`#EXTM3U ${header}\n${channel}\nhttp://host/1`));

describe('detectEpgUrls', () => {
  it('finds each guide once, in whatever attribute it stands', () => {
    const urls = ['http://a/1.xml', 'https://b/2.xml.gz', 'http://c/3'];
    const header = `x-tvg-url="${urls[0]}, ${urls[1]}" url-tvg=${urls[0]} tvg-url='${urls[2]}'`;
    expect(detect(header).detectedEpgUrls).toEqual(urls.slice(0, 2));
    expect(detect(`tvg-url='${urls[2]}' x-tvg-url=""`)).toEqual({
      detectedEpgUrls: [urls[2]],
      enabledEpgUrls: [urls[2]],
    });
    // A semicolon ends an address only before another address or at the end of the value;
    // elsewhere it belongs to it, as in `1;2.xml`.
    expect(detect(`x-tvg-url="http://a/1;2.xml;http://b/2.xml; http://c/3;"`).detectedEpgUrls).toEqual([
      'http://a/1;2.xml',
      'http://b/2.xml',
      'http://c/3',
    ]);
    // A second header line counts too, as the raw header is read line by line.
    expect(detect(`x-tvg-url="${urls[0]}"\n#EXTM3U url-tvg="${urls[1]}"`).detectedEpgUrls).toEqual(
      urls.slice(0, 2),
    );
  });

  const guides = (region: string, count: number) =>
    Array.from({ length: count }, (_, number) => `http://host/guides/${region}/${number}.xml`);
  // 19 guides, more than the five up to which all are enabled. The last has no `guides` folder and
  // so no region.
  const many = [...guides('de', 4), ...guides('uk-en', 14), 'http://host/all.xml'];

  // `one.UK` gives the country uk, which matches the first half of `uk-en`, and 12 of its 14
  // guides are taken. With DE and AT named, English is ignored. Without any code the first five
  // remain: four of `de` and one of `uk-en`.
  it.each([
    ['of the country in the id', 'tvg-id="one.UK"', guides('uk-en', 12)],
    ['of the countries given', 'tvg-country="DE;AT" tvg-language="English"', guides('de', 4)],
    ['of the language', 'tvg-language=English', guides('uk-en', 12)],
    ['that come first, without a region', 'tvg-id="one"', many.slice(0, 5)],
  ])('enables of many guides those %s', (_, attributes, expected) => {
    const { detectedEpgUrls, enabledEpgUrls } = detect(
      `x-tvg-url="${many.join(',')}"`,
      `#EXTINF:-1 ${attributes},One`,
    );
    expect(detectedEpgUrls).toEqual(many);
    expect(enabledEpgUrls).toEqual(expected);
  });
});

it('enables what was chosen or added and not switched off; files only when added', () => {
  expect(
    normalizeEpgUrlSelection({
      manualEpgUrls: [' /guide.xml ', 'http://own/'],
      detectedEpgUrls: ['http://a/', 'http://a/', 'file:///etc/passwd', 'http://b/'],
      enabledEpgUrls: ['http://a/', 'file:///etc/passwd', 'http://b/'],
      disabledEpgUrls: ['http://b/', ''],
    }),
  ).toEqual({
    epgUrls: ['http://a/', '/guide.xml', 'http://own/'],
    detectedEpgUrls: ['http://a/', 'http://b/'],
    manualEpgUrls: ['/guide.xml', 'http://own/'],
    disabledEpgUrls: ['http://b/'],
  });
  // Of the two paths only `/y` is in the third list, that of the added ones.
  expect(filterEnabledEpgUrls(['http://a/', 'http://b/', '/x', '/y'], ['http://a/'], ['/y'])).toEqual([
    'http://b/',
    '/y',
  ]);
});
