/*
 * Feeds XMLTV text to an XmltvReader and checks the channels and programmes that reach its
 * receiver. One helper collects them along with whether the text came to its end; the stricter one
 * builds on it and fails when it did not. Several tests share a full guide, which they cut into
 * pieces, put under a prefix or break off early. The others write small guides of their own, with
 * odd titles, faults or no end.
 */
import { describe, expect, it } from 'vitest';
import { XmltvReader } from './xmltv-reader.ts';
import type { XmltvChannel, XmltvProgram } from './xmltv-reader.ts';

interface Read {
  channels: XmltvChannel[];
  programs: XmltvProgram[];
}

function read(...pieces: string[]): Read {
  const { isComplete, ...content } = readAsFarAsItGoes(...pieces);
  expect(isComplete).toBe(true);
  return content;
}

/**
 * The pieces go in by order and end() comes last, as only it can tell that the text broke off.
 * What the reader throws passes through to the caller, which the refusals below rely on.
 */
function readAsFarAsItGoes(...pieces: string[]): Read & { isComplete: boolean } {
  const channels: XmltvChannel[] = [];
  const programs: XmltvProgram[] = [];
  const reader = new XmltvReader({
    addChannel: (channel) => channels.push(channel),
    addProgram: (program) => programs.push(program),
  });
  for (const piece of pieces) reader.read(piece);
  const isComplete = reader.end();
  return { channels, programs, isComplete };
}

/**
 * Date.UTC counts months from 0, so this is 31 January 2026, 20:00, in epoch seconds.
 */
const START = Date.UTC(2026, 0, 31, 20) / 1000;

/**
 * The usual attributes give no stop, but both a channel and a start: without either, the reader
 * drops the programme.
 */
const programme = (content: string, attributes = 'start="20260131200000" channel="a"') =>
  `<tv><programme ${attributes}>${content}</programme></tv>`;
const textsOf = (content: string) => read(programme(content)).programs[0].texts;

describe('XmltvReader', () => {
  // Holds many special cases at once: blanks around an id, a bare ampersand, references, CDATA,
  // translations of which the first counts, and an icon inside the rating that must not replace
  // the programme's own.
  const guide = `<?xml version="1.0" encoding="UTF-8"?>
    <!DOCTYPE tv SYSTEM "xmltv.dtd">
    <tv generator-info-name="test">
      <channel id=" one.uk ">
        <display-name lang="en">One &amp; Only</display-name><display-name>1</display-name>
        <icon src="http://logos.test/1.png?a=1&amp;b=2"/>
      </channel>
      <programme start="20260131200000 +0000" stop="20260131213000 +0000" channel="one.uk">
        <title lang="en">Tom & Jerry &#x2013; a &lt;classic&gt;</title><title lang="de">Katz und Maus</title>
        <desc><![CDATA[Cat & mouse <again> &amp; again]]></desc>
        <credits><actor>Nobody</actor></credits>
        <category lang="en">Children</category><category lang="de">Kinder</category>
        <icon src="http://stills.test/1.jpg"/>
        <episode-num system="dd_progid">EP0123</episode-num><episode-num system="xmltv_ns">1.4/10.0/2</episode-num>
        <rating system="FSK"><value>12</value><icon src="http://ratings.test/12.png"/></rating>
        <star-rating><value>7/10</value></star-rating>
      </programme>
    </tv>`;
  // 20:00 to 21:30 is 5400 seconds. The episode "1.4/10.0/2" counts from 0, so season 1 and
  // episode 4 become S2 E5.
  const expected = {
    channels: [{ id: 'one.uk', names: ['One & Only', '1'], iconUrl: 'http://logos.test/1.png?a=1&b=2' }],
    programs: [
      {
        channel: 'one.uk',
        start: START,
        stop: START + 5400,
        texts: {
          title: 'Tom & Jerry – a <classic>',
          desc: 'Cat & mouse <again> & again',
          category: 'Children',
          iconUrl: 'http://stills.test/1.jpg',
          episodeNum: 'S2 E5',
          rating: '12',
        },
      },
    ],
  };

  it('reads the same however the text is cut into pieces', () => {
    expect(read(guide)).toEqual(expected);
    // Spreading the string makes every character a piece, so each reference is cut and must be
    // held back until its semicolon comes.
    expect(read(...guide)).toEqual(expected);
    for (let at = 0; at < guide.length; at += 7) {
      expect(read(guide.slice(0, at), guide.slice(at))).toEqual(expected);
    }
  });

  it('reads elements under a prefix', () => {
    // The pattern also changes the "<again>" within CDATA, which is text and not an element; the
    // last replacement puts it back.
    const prefixed = guide
      .replace('<tv ', '<tv xmlns:x="urn:x" ')
      .replaceAll(/(<\/?)(?=[a-z])/g, '$1x:')
      .replace('<![CDATA[Cat & mouse <x:again>', '<![CDATA[Cat & mouse <again>');
    expect(read(prefixed)).toEqual(expected);
  });

  it.each([
    ['Caf&eacute; &ndash; Fr&uuml;hst&uuml;ck&nbsp;&hellip;', 'Café – Frühstück\u00a0…'],
    ['R&D, AT&T; &unknown; &', 'R&D, AT&T; &unknown; &'],
    ['1 &lt; 2 &#38; 3', '1 < 2 & 3'],
    ['Some <b>bold</b> words', 'Some bold words'],
    ['\n  Over\n  lines ', 'Over\n  lines'],
  ])('takes the title %j', (written, title) => {
    expect(textsOf(`<title>${written}</title>`).title).toBe(title);
  });

  // The second programme is never closed, so the beginning of the third one finishes it.
  it('loses no more to a fault than the element that has it', () => {
    const faults = [
      '<programme start="20260131200000" channel="a"><title>1</title><desc>never closed</programme>',
      '<programme start="20260131210000" channel="a"><title>2</title>',
      '<programme start="20260131220000" channel="a"><title>3</title></strange></programme>',
      '<programme start="20260131230000" channel="a"><title>4</title><icon src=x></programme>',
      '<programme start="soon" channel="a"><title>when?</title></programme>',
      '<programme start="20260131230000"><title>where?</title></programme>',
      '<programme start="20260201000000" stop="20260131000000" channel="a"/>',
    ];
    const { programs } = read(`<tv>${faults.join('\n')}</tv>`);
    // Seven go in and five come out: "soon" is no time and "where?" has no channel. The last one
    // stops before it starts, so it stays, but without its stop and with an empty title.
    expect(programs.map(({ texts, stop }) => [texts.title, stop])).toEqual([
      ['1', undefined],
      ['2', undefined],
      ['3', undefined],
      ['4', undefined],
      ['', undefined],
    ]);
  });

  // The web page fails at its first tag, the short texts only at the end, for want of a root. The
  // last two exceed the 2 ** 20 characters allowed without a channel or programme: 2 ** 19 times
  // "<a>" is one and a half times that.
  it.each([
    ['a web page', '<!doctype html><html><body>Please log in</body></html>', /no programme guide/],
    ['a text', 'Not found', /no programme guide/],
    ['nothing', '', /no programme guide/],
    ['a text without an end', 'x'.repeat(2 ** 21), /no programme guide/],
    ['elements within elements without an end', `<tv>${'<a>'.repeat(2 ** 19)}`, /no programme guide/],
  ])('refuses %s', (_name, text, message) => {
    expect(() => read(text)).toThrow(message);
  });

  // An entry is handed over when it closes or another begins, so the programme cut within its
  // title counts 0. An end of -1 drops just the final ">".
  it.each([
    ['between two elements', guide.indexOf('<programme'), 0],
    ['in an element', guide.indexOf('Jerry'), 0],
    ['before its last tag', guide.indexOf('</tv>'), 1],
    ['before its last letter', -1, 1],
  ])('reads a guide that ends %s as far as it goes', (_name, end, count) => {
    const { channels, programs, isComplete } = readAsFarAsItGoes(guide.slice(0, end));
    expect([isComplete, channels.length, programs.length]).toEqual([false, 1, count]);
  });

  // The root is a proper one, so end() would not refuse this text; the limit on an entry's length
  // has to.
  it('does not wait for the end of an endless title', () => {
    expect(() => read('<tv><channel id="a"><display-name>', 'x'.repeat(2 ** 21))).toThrow(
      /no programme guide/,
    );
  });
});
