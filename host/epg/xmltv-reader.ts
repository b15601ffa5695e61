import { SaxesParser } from 'saxes';
import type { SaxesTagPlain } from 'saxes';
import type { EpgProgram } from '../../common/guide-records.ts';
import { hostText } from '../../common/text/host-texts.ts';
import { HTML_ENTITIES } from '../../common/text/html-entities.ts';
import { readEpisodeNumber, readXmltvTime } from './xmltv-values.ts';

export interface XmltvChannel {
  id: string;
  names: string[];
  iconUrl?: string;
}

/** Times in epoch seconds. */
export interface XmltvProgram {
  channel: string;
  start: number;
  /** Absent when the guide gives none, or none after the start. */
  stop?: number;
  texts: ProgramTexts;
}

export type ProgramTexts = Pick<
  EpgProgram,
  'title' | 'desc' | 'category' | 'iconUrl' | 'rating' | 'episodeNum'
>;

export interface XmltvReceiver {
  addChannel(channel: XmltvChannel): void;
  addProgram(program: XmltvProgram): void;
}

/** In guides that are put together as plain text, it may stand for itself. */
const LONE_AMPERSAND = /&(?!(?:#\d+|#x[\da-f]+|[a-z]\w*);)/gi;
const LONGEST_REFERENCE = 12;
/** What goes on for so long without another channel or programme is something else, and may never end. */
const LONGEST_ENTRY = 2 ** 20;

/** Reads XMLTV of any length in pieces. A fault costs the element that has it; reading goes on. */
export class XmltvReader {
  readonly #receiver: XmltvReceiver;
  readonly #parser = new SaxesParser({ xmlns: false, position: false });
  /** The end of the last piece, when it may be the beginning of a reference. */
  #rest = '';
  #lengthOfEntry = 0;
  #hasRoot = false;
  #depth = 0;

  /** The entry being read, and how deep it lies. What counts of it lies one below. */
  #entry: XmltvChannel | XmltvProgram | undefined;
  #entryDepth = 0;
  #element: SaxesTagPlain | undefined;
  #text = '';

  constructor(receiver: XmltvReceiver) {
    this.#receiver = receiver;
    Object.assign(this.#parser.ENTITIES, HTML_ENTITIES);
    this.#parser.on('error', () => undefined);
    this.#parser.on('opentag', (tag) => this.#open(tag));
    this.#parser.on('closetag', () => this.#close());
    this.#parser.on('text', (text) => this.#addText(text));
    // Nothing is written in references there, nor should it be.
    this.#parser.on('cdata', (text) => this.#addText(text.replaceAll('&amp;', '&')));
  }

  /** Throws when it is no XMLTV. */
  read(piece: string): void {
    const text = this.#rest + piece;
    const reference = text.lastIndexOf('&');
    const isCut = reference >= Math.max(0, text.length - LONGEST_REFERENCE) && !text.includes(';', reference);
    const end = isCut ? reference : text.length;
    this.#rest = text.slice(end);
    this.#lengthOfEntry += end;
    this.#parser.write(text.slice(0, end).replace(LONE_AMPERSAND, '&amp;'));
    if (this.#lengthOfEntry > LONGEST_ENTRY) throw noGuide();
  }

  /** Answers false when the text broke off. */
  end(): boolean {
    let isComplete = this.#rest === '';
    this.#parser.on('error', () => (isComplete = false));
    this.#parser.close();
    if (!this.#hasRoot) throw noGuide();
    return isComplete;
  }

  #open(tag: SaxesTagPlain): void {
    const name = localName(tag);
    this.#depth++;
    if (!this.#hasRoot && name !== 'tv') throw noGuide();
    this.#hasRoot = true;
    if (name === 'programme' || name === 'channel') {
      this.#finishEntry();
      this.#lengthOfEntry = 0;
      this.#entry = name === 'channel' ? beginChannel(tag) : beginProgram(tag);
      this.#entryDepth = this.#depth;
    } else if (this.#entry && this.#depth === this.#entryDepth + 1) {
      this.#element = tag;
      this.#text = '';
    }
  }

  #addText(text: string): void {
    if (this.#element) this.#text += text;
  }

  #close(): void {
    if (this.#element && this.#depth === this.#entryDepth + 1) {
      if (this.#entry) addElement(this.#entry, this.#element, this.#text.trim());
      this.#element = undefined;
    } else if (this.#depth === this.#entryDepth) {
      this.#finishEntry();
    }
    this.#depth--;
  }

  #finishEntry(): void {
    if (this.#entry && 'names' in this.#entry) this.#receiver.addChannel(this.#entry);
    else if (this.#entry) this.#receiver.addProgram(this.#entry);
    this.#entry = undefined;
    this.#element = undefined;
  }
}

function noGuide(): Error {
  return new Error(hostText('This is no programme guide in the XMLTV format'));
}

function beginChannel({ attributes }: SaxesTagPlain): XmltvChannel | undefined {
  const id = attributes['id']?.trim();
  return id ? { id, names: [] } : undefined;
}

function beginProgram({ attributes }: SaxesTagPlain): XmltvProgram | undefined {
  const channel = attributes['channel']?.trim();
  const start = readXmltvTime(attributes['start']);
  if (!channel || start === undefined) return undefined;
  const stop = readXmltvTime(attributes['stop']);
  return {
    channel,
    start,
    stop: stop !== undefined && stop > start ? stop : undefined,
    texts: { title: '', desc: null, category: null },
  };
}

/** Of several texts, which mostly are translations, the first counts. */
function addElement(entry: XmltvChannel | XmltvProgram, tag: SaxesTagPlain, text: string): void {
  const name = localName(tag);
  if (name === 'icon') {
    const target = 'names' in entry ? entry : entry.texts;
    target.iconUrl ||= tag.attributes['src']?.trim() || undefined;
  } else if (text === '') {
    return;
  } else if ('names' in entry) {
    if (name === 'display-name') entry.names.push(text);
  } else {
    addProgramText(entry.texts, name, text, tag.attributes['system']);
  }
}

function addProgramText(texts: ProgramTexts, name: string, text: string, system: string | undefined): void {
  switch (name) {
    case 'title':
      texts.title ||= text;
      break;
    case 'desc':
    case 'category':
    case 'rating':
      texts[name] ??= text;
      break;
    case 'episode-num':
      texts.episodeNum ??= readEpisodeNumber(text, system);
  }
}

/** Some guides put their elements under a prefix. */
function localName({ name }: SaxesTagPlain): string {
  return name.slice(name.indexOf(':') + 1);
}
