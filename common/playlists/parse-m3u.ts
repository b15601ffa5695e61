import type { M3uChannel, ParsedM3uPlaylist } from './playlist.ts';
import {
  attributeReader,
  emptyChannel,
  isBlank,
  readExtinf,
  setHttpOption,
  startsWithName,
} from './m3u-attributes.ts';
import { safeDecodeUriComponent } from '../text/loose-values.ts';

/** What has been read of the next channel since the last address. */
interface Draft {
  /** From the `#EXTINF` line. */
  channel: M3uChannel | undefined;
  raw: string;
  /** Those lines of `raw` that stay when their `#EXTINF` line turns out to have no address. */
  optionLines: string;
  group: string;
  httpOptions: string[];
}

const HASH = 35;
const COLON = 58;
const readXTvgUrl = attributeReader('x-tvg-url');
const readUrlTvg = attributeReader('url-tvg');

/**
 * Reads a channel list. Fails with the status 422 when the text holds no channel, and with a `RangeError` when it
 * holds more than `most`.
 *
 * The texts of the channels share the memory of `text`; a copy made for a thread or a database does not.
 */
export function parseM3u(text: string, most = Infinity): ParsedM3uPlaylist {
  let header: ParsedM3uPlaylist['header'] | undefined;
  const items: M3uChannel[] = [];
  let draft = newDraft();
  let hasExtinf = false;
  let hasVariants = false;
  let lineFeed = -1;
  let carriageReturn = -1;

  for (let at = 0; at < text.length;) {
    if (lineFeed < at) lineFeed = indexOrEnd(text, '\n', at);
    if (carriageReturn < at) carriageReturn = indexOrEnd(text, '\r', at);
    let start = at;
    let end = Math.min(lineFeed, carriageReturn);
    at = end + 1;
    while (start < end && isBlank(text.charCodeAt(start))) start++;
    while (start < end && isBlank(text.charCodeAt(end - 1))) end--;
    if (start === end) continue;

    if (text.charCodeAt(start) !== HASH) {
      const line = text.slice(start, end);
      if (!draft.channel && !isAbsoluteAddress(line)) continue;
      if (items.length >= most) throw new RangeError('The playlist holds too many channels');
      items.push(finishChannel(draft, line));
      draft = newDraft();
    } else if (startsWithName(text, start + 1, 'extinf')) {
      hasExtinf = true;
      const colon = start + '#extinf'.length;
      draft.channel = readExtinf(text, text.charCodeAt(colon) === COLON ? colon + 1 : colon, end);
      draft.raw = joinLines(draft.optionLines, text.slice(start, end));
    } else {
      const line = text.slice(start, end);
      if (line.startsWith('#EXT-X-TARGETDURATION')) throw notAPlaylist();
      hasVariants ||= line.startsWith('#EXT-X-STREAM-INF');
      if (startsWithName(line, 1, 'extm3u')) {
        // Lists put together from several have a line for each, which may name other guides.
        if (!header) header = readHeader(line);
        else if (line.includes('=')) header.raw = joinLines(header.raw, line);
      } else if (readOptionLine(line, draft)) {
        draft.optionLines = joinLines(draft.optionLines, line);
        draft.raw = joinLines(draft.raw, line);
      } else if (draft.channel) {
        draft.raw = joinLines(draft.raw, line);
      }
    }
  }
  if (items.length === 0 || (hasVariants && !hasExtinf)) throw notAPlaylist();
  return { header: header ?? { attrs: {}, raw: '' }, items };
}

function newDraft(): Draft {
  return { channel: undefined, raw: '', optionLines: '', group: '', httpOptions: [] };
}

/** The address line may carry options: `http://host/stream|User-Agent=name&Referer=address`. */
function finishChannel(draft: Draft, addressLine: string): M3uChannel {
  const channel = draft.channel ?? emptyChannel();
  const options = addressLine.includes('|') ? addressLine.search(/\|\s*[\w-]+\s*=/) : -1;
  channel.url = options === -1 ? addressLine : addressLine.slice(0, options).trim();
  channel.raw = joinLines(draft.raw, addressLine);
  channel.name ||= channel.tvg.name.trim() || nameFromAddress(channel.url);
  channel.group.title ||= draft.group;
  for (const option of draft.httpOptions) readHttpOption(channel, option);
  if (options !== -1) {
    for (const option of addressLine.slice(options + 1).split(/[&|]/)) {
      readHttpOption(channel, option, safeDecodeUriComponent);
    }
  }
  return channel;
}

function readHttpOption(channel: M3uChannel, option: string, decode = (value: string) => value): void {
  const [, name, value] = /^[\s:-]*(\w[\w-]*)\s*=(.*)$/.exec(option) ?? [];
  if (name) setHttpOption(channel, name.toLowerCase(), decode(value.trim()));
}

/** Takes in a line that describes the next channel wherever it stands before the address. */
function readOptionLine(line: string, draft: Draft): boolean {
  if (startsWithName(line, 1, 'extgrp:')) draft.group = line.slice('#extgrp:'.length).trim();
  else if (startsWithName(line, 1, 'extvlcopt:')) draft.httpOptions.push(line.slice('#extvlcopt:'.length));
  else return startsWithName(line, 1, 'kodiprop:');
  return true;
}

function isAbsoluteAddress(line: string): boolean {
  return /^[a-z][a-z\d+.-]*:\/\//i.test(line);
}

function nameFromAddress(url: string): string {
  const path = url.split(/[?#]/, 1)[0].replace(/^[^/]*\/\/[^/]*/, '');
  return safeDecodeUriComponent(path.split('/').findLast(Boolean) ?? '').trim() || url;
}

function readHeader(line: string): ParsedM3uPlaylist['header'] {
  const attrs: ParsedM3uPlaylist['header']['attrs'] = {};
  const guides = readXTvgUrl(line);
  const moreGuides = readUrlTvg(line);
  if (guides) attrs['x-tvg-url'] = guides;
  if (moreGuides) attrs['url-tvg'] = moreGuides;
  return { attrs, raw: line };
}

function joinLines(lines: string, line: string): string {
  return lines === '' ? line : `${lines}\r\n${line}`;
}

function indexOrEnd(text: string, character: string, from: number): number {
  const index = text.indexOf(character, from);
  return index === -1 ? text.length : index;
}

function notAPlaylist(): Error {
  return Object.assign(new Error('Playlist is not valid'), { status: 422 });
}
