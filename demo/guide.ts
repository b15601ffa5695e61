/*
 * Builds an XMLTV guide from the catalogue's channels and streams it while it is being made. The
 * plain or gzipped guide.xml is open to anyone, whereas xmltv.php first wants an active account
 * and may turn it away or break off. Both paths end in sendGuide, which turns the query into a
 * shelf of channels and a time span and hands a lazy generator to sendTexts. Which quirks a
 * programme shows follows from its own number and its channel's station. Only the map of next
 * permitted times outlives a request.
 */
import { createGzip } from 'node:zlib';
import { findAccount } from './accounts.ts';
import type { Account } from './accounts.ts';
import type { Catalogue } from './catalogue/catalogue.ts';
import { createChannels } from './catalogue/channels.ts';
import type { Channel } from './catalogue/channels.ts';
import { programmesOf } from './catalogue/programmes.ts';
import type { Programme } from './catalogue/programmes.ts';
import type { Shelf } from './catalogue/shelf.ts';
import { failWith } from './failures.ts';
import { send, sendTexts } from './http.ts';
import type { Exchange, Route } from './http.ts';
import { escapeMarkup } from './markup.ts';

const DAY = 86_400;
const CATEGORIES = ['News', 'Documentary', 'Children', 'Show', 'Sports', 'Movie'];
/** Each channel writes its times in one of these ways; the last names no offset and means UTC. */
const OFFSETS = [0, 120, -300, 330, null];

function timeText(seconds: number, offset: number | null): string {
  // Shifting the clock by the offset before formatting as UTC yields local digits, so 12:00 UTC at
  // -300 becomes 07:00 followed by "-0500".
  const digits = new Date((seconds + (offset ?? 0) * 60) * 1000)
    .toISOString()
    .replace(/\D/g, '')
    .slice(0, 14);
  if (offset === null) return digits;
  // Hours and minutes are taken from the absolute value and the sign is added later; 330 gives
  // "+0530".
  const minutes = Math.abs(offset);
  const hours = String(Math.floor(minutes / 60)).padStart(2, '0');
  return `${digits} ${offset < 0 ? '-' : '+'}${hours}${String(minutes % 60).padStart(2, '0')}`;
}

function programmeElement(channel: Channel, programme: Programme, origin: string): string {
  const { number, start, stop, title, description, season, episode } = programme;
  const { guideId, station, country } = channel;
  const offset = OFFSETS[station % OFFSETS.length];
  // Guides are not tidy: an end may be missing, or lie within the next programme.
  const isOpen = station % 7 === 3 && number % 5 === 0;
  const end = station % 7 === 5 && number % 6 === 0 ? stop + 600 : stop;
  // The remainder of a negative number is negative in JavaScript and would miss every category,
  // hence the absolute value. An even kind numbers episodes from zero, so season 2 episode 5 reads
  // "1.4."; an odd one reads "S2 E5".
  const kind = Math.abs(number + station);
  return [
    `<programme start="${timeText(start, offset)}"${isOpen ? '' : ` stop="${timeText(end, offset)}"`} channel="${guideId}">`,
    `<title lang="${country.language}">${escapeMarkup(title)}</title>`,
    kind % 3 === 0 ? `<sub-title lang="${country.language}">${episode}</sub-title>` : '',
    kind % 11 === 0 ? '' : `<desc lang="${country.language}">${escapeMarkup(description)}</desc>`,
    `<category lang="en">${CATEGORIES[kind % CATEGORIES.length]}</category>`,
    kind % 4 === 0 ? `<icon src="${origin}/pictures/stills/tv-${kind % 100}"/>` : '',
    kind % 2 === 0 ? `<episode-num system="xmltv_ns">${season - 1}.${episode - 1}.</episode-num>` : '',
    kind % 2 === 1 ? `<episode-num system="onscreen">S${season} E${episode}</episode-num>` : '',
    kind % 5 === 0 ? '<rating system="FSK"><value>12</value></rating>' : '',
    kind % 6 === 0 ? `<star-rating><value>${4 + (kind % 6)}/10</value></star-rating>` : '',
    '</programme>\n',
  ].join('');
}

/** The channels that have a place of their own; those that repeat another one share its place. */
function* stations(channels: Shelf<Channel>): Iterable<Channel> {
  for (const channel of channels.items()) {
    if (channel.guideId !== '' && channel.id === channel.station) yield channel;
  }
}

function* guide(channels: Shelf<Channel>, from: number, to: number, origin: string): Iterable<string> {
  yield '<?xml version="1.0" encoding="UTF-8"?>\n<!DOCTYPE tv SYSTEM "xmltv.dtd">\n<tv generator-info-name="Tivox demo">\n';
  for (const { guideId, name, id } of stations(channels)) {
    yield `<channel id="${guideId}"><display-name>${escapeMarkup(name.trim())}</display-name><icon src="${origin}/pictures/logos/${id}.svg"/></channel>\n`;
  }
  // A second pass, because all channel elements come before the first programme; items() must
  // therefore be able to start afresh.
  for (const channel of stations(channels)) {
    for (const programme of programmesOf(channel, from, to))
      yield programmeElement(channel, programme, origin);
  }
  yield '</tv>\n';
}

/** From yesterday on, for `?days=N`; `?past=N` begins earlier, `?channels=N` matches a list of that size. */
function sendGuide(
  exchange: Exchange,
  catalogue: Catalogue,
  guideDays: number,
  isPacked: boolean,
): Promise<void> {
  const { query, origin } = exchange;
  // An absent parameter takes the default, but one that is present and negative or not a number
  // counts as 0.
  const count = (name: string, otherwise: number) =>
    query.has(name) ? Math.max(0, Number(query.get(name)) || 0) : otherwise;
  const shelf = query.has('channels') ? createChannels(Math.floor(count('channels', 0))) : catalogue.channels;
  const now = Math.floor(Date.now() / 1000);
  const texts = guide(shelf, now - count('past', 1) * DAY, now + count('days', guideDays) * DAY, origin);
  // Packing is a filter between texts and response, so the guide is never held whole; level 1
  // favours speed over size.
  return isPacked
    ? sendTexts(exchange, 'application/gzip', texts, createGzip({ level: 1 }))
    : sendTexts(exchange, 'application/xml; charset=utf-8', texts);
}

export const guideRoutes = (
  catalogue: Catalogue,
  accounts: readonly Account[],
  guideDays: number,
  /** When the accounts that get the guide once an hour may ask again. */
  nextGuides = new Map<Account, number>(),
): Route[] => [
  [/^\/guide\.xml(\.gz)?$/, (exchange, packed) => sendGuide(exchange, catalogue, guideDays, packed !== '')],
  [
    /^\/xmltv\.php$/,
    async (exchange) => {
      const { query } = exchange;
      const account = findAccount(accounts, query.get('username'), query.get('password'));
      if (account?.status !== 'Active') return send(exchange, 'text/html', '', 403);
      if (account.habits.includes('hourly-guide')) {
        // An account without an entry compares with 0, so its first request passes.
        if (Date.now() < (nextGuides.get(account) ?? 0)) return send(exchange, 'text/html', '', 403);
        // Noted before anything is sent, so a download that breaks off still uses up the hour.
        nextGuides.set(account, Date.now() + 3_600_000);
        // This replaces the response's write and end, so it must come before sendGuide. With
        // pieces of 65,600 bytes, three pass (196,800) and the fourth is sent by half before the
        // connection breaks.
        await failWith('cut', exchange, { whole: 200_000 });
      }
      return sendGuide(exchange, catalogue, guideDays, false);
    },
  ],
];
