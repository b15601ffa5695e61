import { isRemoteEpgSource } from '../epg/epg-source-reference.ts';
import { attributeReader } from './m3u-attributes.ts';
import type { M3uChannel, ParsedM3uPlaylist, Playlist } from './playlist.ts';

/** The guide sources of an M3U list: trimmed, none twice. */
export type EpgSourceLists = Required<
  Pick<Playlist, 'epgUrls' | 'detectedEpgUrls' | 'manualEpgUrls' | 'disabledEpgUrls'>
>;

/** Up to so many guides all are enabled; of more, only those of the channels' regions. */
const ALL_ENABLED_UP_TO = 5;
const MOST_ENABLED_BY_REGION = 12;

const GUIDE_ATTRIBUTES = (['x-tvg-url', 'url-tvg', 'tvg-url'] as const).map((name) => ({
  name,
  read: attributeReader(name),
}));
/** Also several in one value, behind a comma, a blank or a semicolon, which may as well belong to an address. */
const ADDRESS = /\bhttps?:\/\/(?:(?!;\s*(?:https?:|$))[^\s,"'])+/gi;
const readCountry = attributeReader('tvg-country', ',');
const readLanguage = attributeReader('tvg-language', ',');

const LANGUAGES: Partial<Record<string, string>> = {
  arabic: 'ar',
  english: 'en',
  french: 'fr',
  german: 'de',
  italian: 'it',
  polish: 'pl',
  portuguese: 'pt',
  russian: 'ru',
  spanish: 'es',
  turkish: 'tr',
  ukrainian: 'uk',
};

/** Finds the guides that the header of a list names, and those of them to begin with. */
export function detectEpgUrls(playlist: ParsedM3uPlaylist): {
  detectedEpgUrls: string[];
  enabledEpgUrls: string[];
} {
  const { attrs, raw } = playlist.header;
  const values = GUIDE_ATTRIBUTES.flatMap(({ name, read }) => [
    attrs[name] ?? '',
    ...raw.split(/[\r\n]+/).map(read),
  ]);
  const detectedEpgUrls = [...new Set(values.flatMap((value) => value.match(ADDRESS) ?? []))];
  if (detectedEpgUrls.length <= ALL_ENABLED_UP_TO) {
    return { detectedEpgUrls, enabledEpgUrls: detectedEpgUrls };
  }
  const ofRegion = urlsOfRegions(detectedEpgUrls, playlist.items);
  const enabledEpgUrls =
    ofRegion.length > 0
      ? ofRegion.slice(0, MOST_ENABLED_BY_REGION)
      : detectedEpgUrls.slice(0, ALL_ENABLED_UP_TO);
  return { detectedEpgUrls, enabledEpgUrls };
}

/** Languages count only where no channel names a country. */
function urlsOfRegions(urls: string[], channels: M3uChannel[]): string[] {
  const countries = new Set<string>();
  const languages = new Set<string>();
  for (const { raw, tvg } of channels) {
    for (const country of readCountry(raw).split(/[;,\s]+/)) addCode(countries, country);
    addCode(countries, /\.([a-z]{2})$/i.exec(tvg.id)?.[1]);
    const language = readLanguage(raw).trim().toLowerCase();
    addCode(languages, LANGUAGES[language] ?? language);
  }
  return urls.filter((url) => {
    const { country, language } = guideRegion(url);
    return countries.size > 0 ? countries.has(country) : languages.has(language);
  });
}

function addCode(codes: Set<string>, text = ''): void {
  if (/^[a-z]{2}$/i.test(text)) codes.add(text.toLowerCase());
}

/** Collections of guides keep them by region: `https://host/guides/uk-en/provider.xml`. */
function guideRegion(url: string): { country: string; language: string } {
  const path = /^https?:\/\/[^/?#]*([^?#]*)/i.exec(url)?.[1] ?? url;
  const segments = path
    .toLowerCase()
    .split('/')
    .filter((segment) => segment !== '');
  const folder = segments.indexOf('guides');
  const [country = '', language = ''] = folder === -1 ? [] : (segments[folder + 1]?.split('-') ?? []);
  return { country, language };
}

/** Brings the four lists of a record into order: enabled is what was enabled or added, and not switched off. */
export function normalizeEpgUrlSelection(selection: {
  manualEpgUrls?: string[];
  detectedEpgUrls?: string[];
  enabledEpgUrls?: string[];
  disabledEpgUrls?: string[];
}): EpgSourceLists {
  const manualEpgUrls = uniqueTrimmed(selection.manualEpgUrls);
  const disabledEpgUrls = uniqueTrimmed(selection.disabledEpgUrls);
  return {
    epgUrls: filterEnabledEpgUrls(
      [...(selection.enabledEpgUrls ?? []), ...manualEpgUrls],
      disabledEpgUrls,
      manualEpgUrls,
    ),
    detectedEpgUrls: uniqueTrimmed(selection.detectedEpgUrls).filter(isRemoteEpgSource),
    manualEpgUrls,
    disabledEpgUrls,
  };
}

/** The candidates that are not excluded. Local files count only when the user added them. */
export function filterEnabledEpgUrls(
  candidates: string[] | undefined,
  excluded: string[] | undefined,
  manual: string[] = [],
): string[] {
  const left = new Set(uniqueTrimmed(excluded));
  const added = new Set(uniqueTrimmed(manual));
  return uniqueTrimmed(candidates).filter(
    (url) => !left.has(url) && (isRemoteEpgSource(url) || added.has(url)),
  );
}

export function uniqueTrimmed(texts: readonly string[] | null | undefined): string[] {
  return [...new Set((texts ?? []).map((text) => text.trim()).filter((text) => text !== ''))];
}
