/*
 * Writes M3U playlists of channels, radio, films and series, generated entry by entry while they
 * are sent. The open playlist address and get.php both go through sendPlaylist, which picks the
 * catalogue, works out the matching guide address and streams what playlist yields. A login,
 * present only for get.php with an active account, changes the addresses of channels, films and
 * episodes but not the order of entries. The untidy list takes a path of its own: it is built
 * whole and sent as a buffer in one of two encodings.
 */
import { findAccount } from './accounts.ts';
import type { Account } from './accounts.ts';
import { createCatalogue } from './catalogue/catalogue.ts';
import type { Catalogue } from './catalogue/catalogue.ts';
import { FORMATS } from './catalogue/channels.ts';
import type { Channel } from './catalogue/channels.ts';
import { episodeId } from './catalogue/films.ts';
import { send, sendTexts } from './http.ts';
import type { Exchange, Route } from './http.ts';
import { pictureOf } from './pictures.ts';
import { clearKey } from './streams/clear-key.ts';
import { HABITS } from './streams/habits.ts';
import { untidyList } from './untidy-m3u.ts';

const TYPE = 'application/x-mpegurl; charset=utf-8';

type Attributes = Record<string, string | number>;

/**
 * Double quotes in a value become single ones, since they would end the attribute early. Options
 * stand between the information line and the address, and the empty last item gives the closing
 * line break that lets entries simply follow each other.
 */
const entry = (attributes: Attributes, name: string, url: string, options: string[] = []) =>
  [
    `#EXTINF:-1 ${Object.entries(attributes)
      .map(([key, value]) => `${key}="${String(value).replaceAll('"', "'")}"`)
      .join(' ')},${name}`,
    ...options,
    url,
    '',
  ].join('\n');

/** Providers announce an archive in several ways. */
function archive({ id, archiveDays }: Channel, address: string): Attributes {
  if (archiveDays === 0) return {};
  // The channel's id settles the way: 5 gets tvg-rec, 6 timeshift, 7 a catchup source and 8 the
  // shift kind. In the source, the escaped dollar keeps the start placeholder as literal text for
  // the player to fill in.
  if (id % 4 === 1) return { 'tvg-rec': archiveDays };
  if (id % 4 === 2) return { timeshift: archiveDays };
  return id % 4 === 3
    ? {
        catchup: 'default',
        'catchup-days': archiveDays,
        'catchup-source': `${address}?utc=\${start}&lutc={lutc}`,
      }
    : { catchup: 'shift', 'catchup-days': archiveDays };
}

/** Whose list it is. Anybody's own channels have no login in their addresses. */
interface Login {
  /**
   * User name and password joined by a slash, as they stand in the addresses.
   */
  readonly path: string;
  readonly format: string;
}

function* channelEntries({ channels }: Catalogue, origin: string, login?: Login): Iterable<string> {
  for (const channel of channels.items()) {
    const { id, country, guideId, stream } = channel;
    // Only an explicit false drops the ending; a stream that leaves isNamed undefined keeps it.
    const ending = stream.isNamed === false ? '' : `.${FORMATS[stream.form]}`;
    // The login is looked at first, so with one even a heading gets a live address; without one a
    // heading points at the bare origin.
    const address = login
      ? `${origin}/live/${login.path}/${id}.${login.format}`
      : channel.isHeading
        ? `${origin}/`
        : `${origin}/stream/${id}${ending}`;
    // These lines must come before the entry they belong to, so they are yielded ahead of it.
    if (stream.form === 'protected') {
      yield '#KODIPROP:inputstream.adaptive.license_type=clearkey\n';
      yield `#KODIPROP:inputstream.adaptive.license_key=${clearKey.id}:${clearKey.key}\n`;
    }
    const attributes = {
      'tvg-id': guideId,
      'tvg-name': channel.name.trim(),
      'tvg-logo': id % 19 === 18 ? '' : `${origin}/pictures/logos/${id}.svg`,
      'tvg-country': country.code.toUpperCase(),
      'tvg-language': country.language,
      'group-title': channel.category.name,
      ...archive(channel, address),
    };
    // An unset user agent or referrer leaves undefined here, which the filter removes so that no
    // stray line lands in the entry.
    const options = [
      stream.userAgent && `#EXTVLCOPT:http-user-agent=${stream.userAgent}`,
      stream.referrer && `#EXTVLCOPT:http-referrer=${stream.referrer}`,
    ].filter((option) => option !== undefined);
    yield entry(attributes, channel.name, address, options);
  }
}

/**
 * The fail parameter in an address is read by Failures.next ahead of any rule, so such an entry
 * misbehaves without touching the shared rules.
 */
const TEST_FILMS = [
  ['HLS film with qualities, languages and subtitles', '/stream/film.m3u8'],
  ['MPEG-TS film', '/stream/film.ts'],
  ['MPEG-TS film that can only be read from its start', '/stream/film.ts?fail=no-ranges'],
];
const TEST_RADIO = [
  ['Radio that only its own pages may read', '/radio/1.mp3?fail=no-cors'],
  ['Radio without an ending in its address', '/radio/1'],
  ['Radio that breaks off and comes back', '/radio/1.mp3?fail=cut&after=100000'],
];

/**
 * Without a login the caller passes undefined as path, which brings in the default, so films and
 * episodes still carry a login in their addresses.
 */
function* otherEntries(
  { radio, films, series }: Catalogue,
  origin: string,
  path = 'demo/demo',
): Iterable<string> {
  for (const { id, name, file } of radio.items()) {
    const attributes = {
      'tvg-logo': `${origin}/pictures/logos/${id}.svg`,
      'group-title': 'Radio',
      radio: 'true',
    };
    yield entry(attributes, name, `${origin}/radio/${id}.${file.split('.')[1]}`);
  }
  // Test streams come along only with films; a list asked for with channels alone thus stays at
  // exactly that number.
  if (films.size > 0) {
    const attributes = { 'group-title': 'Test streams' };
    // Inside these two loops path is the test address and hides the login path of the parameter,
    // which the films and series below use again.
    for (const [name, path] of TEST_RADIO) yield entry({ ...attributes, radio: 'true' }, name, origin + path);
    for (const [name, path] of TEST_FILMS) yield entry(attributes, name, origin + path);
    for (const [name, { title, hasTransportStream }] of Object.entries(HABITS)) {
      const address = `${origin}/stream/${name}`;
      yield entry(attributes, title, `${address}.m3u8`);
      if (hasTransportStream) yield entry(attributes, `${title} (MPEG-TS)`, `${address}.ts`);
    }
  }
  for (const { id, name, category, container, work } of films.items()) {
    const attributes = { 'tvg-logo': origin + pictureOf('posters', work), 'group-title': category.name };
    yield entry(attributes, name, `${origin}/movie/${path}/${id}.${container}`);
  }
  for (const item of series.items()) {
    const attributes = {
      'tvg-logo': origin + pictureOf('posters', item.work),
      'group-title': item.category.name,
    };
    for (const { number, episodes } of item.seasons) {
      // A season stores how many episodes it has, not a list, so they are counted from 1; season 2
      // with 3 episodes gives S02E01 to S02E03.
      for (let episode = 1; episode <= episodes; episode++) {
        const code = `S${String(number).padStart(2, '0')}E${String(episode).padStart(2, '0')}`;
        const address = `${origin}/series/${path}/${episodeId(item, number, episode)}.mp4`;
        yield entry(attributes, `${item.name} ${code}`, address);
      }
    }
  }
}

function* playlist(catalogue: Catalogue, origin: string, guide: string, login?: Login): Iterable<string> {
  yield `#EXTM3U url-tvg="${guide}"\n`;
  yield* channelEntries(catalogue, origin, login);
  yield* otherEntries(catalogue, origin, login?.path);
}

/** The provider's own list, or one of exactly `?channels=N` channels, with films and series only where asked for. */
function sendPlaylist(exchange: Exchange, catalogue: Catalogue, login?: Login): Promise<void> {
  const { query, origin } = exchange;
  // Missing, negative and unreadable numbers all become 0, and 2.9 becomes 2.
  const size = (name: string) => Math.max(0, Math.floor(Number(query.get(name))) || 0);
  // A sized catalogue is created anew for each such request, and the shared one stays as it is.
  // Kinds that the query does not name get size 0.
  const own = query.has('channels')
    ? createCatalogue({
        channels: size('channels'),
        radio: size('radio'),
        films: size('films'),
        series: size('series'),
      })
    : catalogue;
  // The guide must cover the same channels as the list, so only these two parameters travel on:
  // "channels=50&films=10&days=3" leads to "guide.xml?channels=50&days=3". Login data is left out
  // this way too.
  const ofGuide = new URLSearchParams([...query].filter(([name]) => name === 'channels' || name === 'days'));
  const guide = `${origin}/guide.xml${ofGuide.size > 0 ? `?${ofGuide}` : ''}`;
  return sendTexts(exchange, TYPE, playlist(own, origin, guide, login));
}

export const m3uRoutes = (catalogue: Catalogue, accounts: readonly Account[]): Route[] => [
  [/^\/playlist\.m3u8?$/, (exchange) => sendPlaylist(exchange, catalogue)],
  [
    /^\/get\.php$/,
    (exchange) => {
      const { query } = exchange;
      const account = findAccount(accounts, query.get('username'), query.get('password'));
      // An unknown login and an account that is not active get the same empty 403.
      if (account?.status !== 'Active') return send(exchange, 'text/html', '', 403);
      // Anything but m3u8, a missing output included, means ts.
      const format = query.get('output') === 'm3u8' ? 'm3u8' : 'ts';
      const { username, password } = account;
      return sendPlaylist(exchange, catalogue, { path: `${username}/${password}`, format });
    },
  ],
  [
    // In UTF-8 with a mark, or in the Western encoding of old systems without one.
    /^\/untidy(-latin1)?\.m3u$/,
    (exchange, old) => {
      const text = untidyList(exchange.origin);
      // The charset is cut off the type, as it would be untrue for the Latin-1 variant; a client
      // has to tell the encoding from the bytes.
      const [type] = TYPE.split(';');
      send(exchange, type, old ? Buffer.from(text, 'latin1') : Buffer.from('\ufeff' + text));
    },
  ],
];
