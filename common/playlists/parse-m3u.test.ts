import { describe, expect, it } from 'vitest';
import { parseM3u } from './parse-m3u.ts';

const read = (...lines: string[]) => parseM3u(lines.join('\n')).items;
const readLine = (line: string) => read(line, 'http://host/1.ts')[0];

describe('attributes and name', () => {
  it.each([
    ['#EXTINF:-1,One, Two', 'One, Two', {}],
    [
      '#EXTINF:-1 tvg-id="one.uk" group-title="News, Sport",One',
      'One',
      { id: 'one.uk', group: 'News, Sport' },
    ],
    ['#EXTINF:0 TVG-ID=one.uk group-title=News,One', 'One', { id: 'one.uk', group: 'News' }],
    ["#EXTINF:-1 tvg-id='one.uk' tvg-name='L'Un', One", 'One', { id: 'one.uk', name: "L'Un" }],
    ['#EXTINF:-1 tvg-id= tvg-name= group-title=News ,One', 'One', { group: 'News' }],
    ['#EXTINF:-1 tvg-id = "one.uk" x="y" group-title = "News" , One', 'One', { id: 'one.uk', group: 'News' }],
    ['#EXTINF:-1,tvg-id="one.uk", group-title="News",One', 'One', { id: 'one.uk', group: 'News' }],
    [
      '#EXTINF:-1 tvg-name="The "Office"" group-title="TV",The "Office"',
      'The "Office"',
      { name: 'The "Office"', group: 'TV' },
    ],
    [
      '#EXTINF:-1 tvg-name="Film "Up", 2009" group-title="TV",Up, 2009',
      'Up, 2009',
      { name: 'Film "Up", 2009', group: 'TV' },
    ],
    [
      '#EXTINF:-1 tvg-logo="http://host/?a=" group-title="TV",E=mc2',
      'E=mc2',
      { logo: 'http://host/?a=', group: 'TV' },
    ],
    ['#EXTINF:-1 group-title="News,One', 'One', { group: 'News' }],
    ['#EXTINF:-1 tvg-id="one.uk" One HD', 'One HD', { id: 'one.uk' }],
    ['#EXTINF:-1 tvg-name="One",', 'One', { name: 'One' }],
    ['#EXTINF:-1 tvg-name="R&amp;B",Tom &amp; Jerry&#039;s', "Tom & Jerry's", { name: 'R&B' }],
    ['#EXTINF:-1', '1.ts', {}],
  ])('reads %s', (line, name, expected) => {
    const { tvg, group, ...channel } = readLine(line);
    expect(channel.name).toBe(name);
    expect({ ...tvg, group: group.title }).toEqual({
      id: '',
      name: '',
      url: '',
      logo: '',
      rec: '',
      group: '',
      ...expected,
    });
  });

  it('reads catch-up and radio', () => {
    const line = '#EXTINF:-1 catchup-type="shift" catchup-days="7" timeshift="3" tvg-rec="2" radio="1",One';
    expect(readLine(line)).toMatchObject({
      catchup: { type: 'shift', days: '7', source: '' },
      timeshift: '3',
      tvg: { rec: '2' },
      radio: 'true',
    });
  });
});

describe('entries', () => {
  it('finds every channel, whatever the lines between them are', () => {
    const text = [
      '\ufeff#extm3u x-tvg-url="http://guide/a.xml,http://guide/b.xml"',
      '# a comment',
      '#EXTINF:-1,One',
      '  http://host/1  ',
      '',
      '#EXTINF:-1,One',
      'http://host/1',
      '#EXTM3U url-tvg="http://other/"',
      '#EXTINF:-1,Without an address',
      '#EXTINF:-1,Relative',
      'live/2.ts',
      'http://host/Channel%20Three?token=1',
      'stray text',
      '#EXTINF:-1,Last',
      'udp://@239.0.0.1:1234',
    ];
    for (const lineBreak of ['\n', '\r\n', '\r']) {
      const { header, items } = parseM3u(text.join(lineBreak));
      expect(header.attrs).toEqual({ 'x-tvg-url': 'http://guide/a.xml,http://guide/b.xml' });
      expect(items.map(({ name, url }) => [name, url])).toEqual([
        ['One', 'http://host/1'],
        ['One', 'http://host/1'],
        ['Relative', 'live/2.ts'],
        ['Channel Three', 'http://host/Channel%20Three?token=1'],
        ['Last', 'udp://@239.0.0.1:1234'],
      ]);
    }
  });

  it('gives a channel the option lines before and after its first line, and the next one none of them', () => {
    const entry = [
      '#KODIPROP:inputstream.adaptive.license_type=clearkey',
      '#EXTVLCOPT:http-user-agent=Box',
      '#EXTINF:-1,One',
      '#EXTGRP:News',
      '#EXT-OTHER:kept',
      'http://host/1',
    ];
    const [one, two] = read(...entry, '#EXTINF:-1,Two', 'http://host/2');
    expect(one.raw).toBe(entry.join('\r\n'));
    expect(one).toMatchObject({ group: { title: 'News' }, http: { 'user-agent': 'Box' } });
    expect(two).toMatchObject({ raw: '#EXTINF:-1,Two\r\nhttp://host/2', group: { title: '' } });
    expect(two.http).toEqual({ 'user-agent': '', referrer: '', origin: '' });
  });

  it('prefers the headers of the address to those of the lines, and these to the attributes', () => {
    const [channel] = read(
      '#EXTINF:-1 user-agent="A" http-referrer="http://a/" http-origin="http://a",One',
      '#EXTVLCOPT:http-user-agent=B',
      '#EXTVLCOPT:http-referrer=http://b/?x=1',
      'http://host/a|b.m3u8?x=1|User-Agent=C%2F1 (X; 100%25)&verifypeer=false',
    );
    expect(channel.url).toBe('http://host/a|b.m3u8?x=1');
    expect(channel.http).toEqual({
      'user-agent': 'C/1 (X; 100%)',
      referrer: 'http://b/?x=1',
      origin: 'http://a',
    });
  });

  it('names a channel by its address, however long what follows is', () => {
    expect(read(`http://host/1${'?'.repeat(100_000)}\u2028`)[0].name).toBe('1');
  });

  it.each([
    ['nothing', ''],
    ['a page', '<!doctype html>\n<p>Not found</p>'],
    ['a list without channels', '#EXTM3U\n#EXTINF:-1,One'],
    ['a stream', '#EXTM3U\n#EXT-X-TARGETDURATION:4\n#EXTINF:4,\nhttp://host/1.ts'],
    ['the variants of a stream', '#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1\nhttp://host/1.m3u8'],
  ])('refuses %s', (_, text) => {
    expect(() => parseM3u(text)).toThrow(
      expect.objectContaining({ message: 'Playlist is not valid', status: 422 }),
    );
  });
});
