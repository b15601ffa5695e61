/*
 * Checks that a guide file comes out as the right text, however it is encoded, packed or
 * addressed. Each case writes bytes to a temporary file and reads them back through guidePath and
 * readGuide, as one joined text.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { gzipSync } from 'node:zlib';
import { expect, it, onTestFinished } from 'vitest';
import { guidePath, readGuide } from './guide-source-reader.ts';

/**
 * Being async, it turns an error that guidePath throws at once into a rejection, like those from
 * reading.
 */
async function read(source: string): Promise<string> {
  let text = '';
  for await (const piece of readGuide(guidePath(source), new AbortController().signal)) text += piece;
  return text;
}

async function readFile(bytes: Uint8Array, toSource = (path: string) => path): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'tivox-guide-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The space and the umlaut have to be escaped in a file address, so the name also tests that
  // guidePath turns them back.
  const path = join(folder, 'guide with ä.xml');
  writeFileSync(path, bytes);
  return read(toSource(path));
}

/**
 * The letters beyond ASCII differ in their bytes between the encodings, so a wrong guess shows in
 * the text.
 */
const declared = (encoding: string) => `<?xml version="1.0" encoding="${encoding}"?><tv>Größe €</tv>`;
const bigEndian = (text: string) => Buffer.from(text, 'utf16le').swap16();

// In the single-byte cases the euro sign is put in as \x80, its place in Windows-1252. Latin-1
// itself has no euro sign, but TextDecoder reads that label as Windows-1252.
it.each([
  ['UTF-8', Buffer.from(declared('UTF-8'))],
  ['UTF-8 with a mark', Buffer.from(`\ufeff${declared('UTF-8')}`)],
  ['UTF-8 that calls itself UTF-16', Buffer.from(declared('UTF-16'))],
  ['UTF-8 under an unknown name', Buffer.from(declared('UTF-9'))],
  ['UTF-16', Buffer.from(`\ufeff${declared('UTF-16')}`, 'utf16le')],
  ['UTF-16, big end first', bigEndian(`\ufeff${declared('UTF-16')}`)],
  ['UTF-16 without a mark', Buffer.from(declared('UTF-16'), 'utf16le')],
  ['Windows-1252', Buffer.from(declared('windows-1252').replace('€', '\x80'), 'latin1')],
  ['Latin-1', Buffer.from(declared('ISO-8859-1').replace('€', '\x80'), 'latin1')],
  ['Windows-1252 that calls itself UTF-8', Buffer.from(declared('UTF-8').replace('€', '\x80'), 'latin1')],
  ['UTF-8 that calls itself Latin-1', Buffer.from(declared('ISO-8859-1'))],
])('reads %s, also packed', async (_name, bytes) => {
  for (const content of [bytes, gzipSync(bytes)])
    expect(await readFile(content)).toContain('<tv>Größe €</tv>');
});

it('finds out how a guide is written, however late its first letter beyond ASCII comes', async () => {
  // Two million characters, far more than the 2 ** 18 bytes from which the reader judges the
  // encoding.
  const plain = '<title>Plain</title>'.repeat(100_000);
  const content = `${declared('ISO-8859-1')}${plain}`;
  // Takes away the second byte of the last letter. The rest of the guide must stay UTF-8, with one
  // replacement character for the broken letter.
  const cut = Buffer.concat([Buffer.from(`${content}é`).subarray(0, -1), Buffer.from('</tv>')]);
  expect(await readFile(cut)).toBe(`${content}\ufffd</tv>`);

  const russian = Buffer.from([0xab, 0xd0, 0xce, 0xd1, 0xd1, 0xc8, 0xdf, 0xbb]);
  // The bytes are the same both times. Under the false name UTF-8, the reader has to recognise the
  // encoding from the sample.
  for (const encoding of ['windows-1251', 'UTF-8']) {
    const beginning = `<?xml version="1.0" encoding="${encoding}"?>${plain}`;
    const read = await readFile(Buffer.concat([Buffer.from(beginning), russian, Buffer.from(plain)]));
    expect(read.slice(beginning.length, beginning.length + russian.length)).toBe('«РОССИЯ»');
    // Eight bytes make eight characters here, so equal lengths show that nothing was lost or
    // doubled when the sample was joined to the rest.
    expect(read).toHaveLength(beginning.length + russian.length + plain.length);
  }
});

it('finds a file by its address', async () => {
  const text = await readFile(Buffer.from('<tv/>'), (path) => pathToFileURL(path).href);
  expect(text).toBe('<tv/>');
});

// A missing file is named, a folder exists but fails on reading, and a relative path is refused
// before any file is opened.
it.each([
  ['/no/such/guide.xml', 'The file /no/such/guide.xml was not found'],
  [tmpdir(), /can't be read/],
  ['guide.xml', /neither a web address nor/],
])('says what is wrong with %s', async (source, message) => {
  await expect(read(source)).rejects.toThrow(message);
});
