import { gzipSync } from 'node:zlib';
import { describe, expect, it } from 'vitest';
import { findJson, isJson } from './json-text.ts';

const bytes = (text: string) => new TextEncoder().encode(text);

describe('isJson', () => {
  it.each([
    '{"a": [1, -0.5e+3, "é\\u00E9\\n\\"", true, false, null, {}, []], "": {"b": 0}} ',
    ...[
      '0',
      '"text"',
      ' [ ]',
      '',
      ' ',
      '[1,]',
      '[,1]',
      '[1 2]',
      '{"a"}',
      '{"a":}',
      '{"a":1,}',
      '{a:1}',
      '[}',
      '[1]]',
    ],
    ...[
      '01',
      '-',
      '1.',
      '.5',
      '1e',
      '+1',
      'nul',
      'True',
      '"',
      '"\\x"',
      '"\\u00g0"',
      '"a\nb"',
      '["a]',
      "['a']",
      '<html>',
    ],
  ])('judges %j as JSON.parse does', (text) => {
    let isValid = true;
    try {
      JSON.parse(text);
    } catch {
      isValid = false;
    }
    expect(isJson(bytes(text))).toBe(isValid);
  });

  it('refuses more values than there is memory for', () => {
    const list = Buffer.alloc(40_000_000, ',1');
    list.write('[1');
    list.write(']', list.length - 1);
    expect(() => isJson(list)).toThrow(RangeError);
  });

  it('takes no text that is nothing but brackets', () => {
    const levels = (count: number) => bytes('['.repeat(count) + ']'.repeat(count));
    expect([isJson(levels(100)), isJson(levels(1_000_000))]).toEqual([true, false]);
  });
});

describe('findJson', () => {
  const pack = (times: number): Uint8Array => (times === 0 ? bytes('{"a":1}') : gzipSync(pack(times - 1)));

  it.each([
    ['between notices', bytes('<b>Warning</b>: [x] {"a":1}\n<!-- 0.1 s -->'), '{"a":1}'],
    ['with a raw tab', bytes('{"a":"b\tc"}'), '{"a":"b c"}'],
    ['packed twice', pack(2), '{"a":1}'],
    ['packed more often, as a file that holds itself is for ever', pack(3), null],
    ['cut', bytes('{"a":[{"b":1},{"c"'), null],
  ])('looks for JSON %s', (_, answer, expected) => {
    const found = findJson(answer, 1000);
    expect(found && Buffer.from(found).toString()).toBe(expected);
  });
});
