/** By what channels are narrowed down, in the order in which it is shown. */
export const FACET_KINDS = ['language', 'region', 'genre', 'quality', 'brand'] as const;
export type FacetKind = (typeof FACET_KINDS)[number];

/** One value for each kind: what a channel has, or what the user chose. */
export type FacetSelection = Partial<Record<FacetKind, string>>;

interface FacetEntry {
  /** The value, as it is shown, compared and stored with channels. */
  key: string;
  /** Words that mean it; of a brand, words that must stand next to each other. */
  tokens: readonly string[];
}

/** What languages and regions are called everywhere; the others have names that stay, or texts of their own. */
export const FACET_CODES: Readonly<Partial<Record<string, string>>> = {
  ...{ English: 'en', Spanish: 'es', French: 'fr', German: 'de', Italian: 'it', Portuguese: 'pt' },
  ...{ Arabic: 'ar', Hindi: 'hi', Turkish: 'tr', Russian: 'ru', Polish: 'pl', Dutch: 'nl' },
  ...{ US: 'US', UK: 'GB', Canada: 'CA', Australia: 'AU', France: 'FR', Germany: 'DE', Spain: 'ES' },
  ...{ Italy: 'IT', Brazil: 'BR', Mexico: 'MX', Argentina: 'AR', India: 'IN', 'Latin America': '419' },
};

const entry = (key: string, ...tokens: string[]): FacetEntry => ({ key, tokens });

/** Where a channel matches several entries, the first one counts. */
const FACET_DICTIONARY = {
  languages: [
    entry('English', 'english', 'en'),
    entry('Spanish', 'spanish', 'espanol', 'es'),
    entry('French', 'french', 'francais', 'fr'),
    entry('German', 'german', 'deutsch', 'de'),
    entry('Italian', 'italian', 'italiano', 'it'),
    entry('Portuguese', 'portuguese', 'portugues', 'pt'),
    entry('Arabic', 'arabic', 'ar'),
    entry('Hindi', 'hindi', 'hi'),
    entry('Turkish', 'turkish', 'turk', 'tr'),
    entry('Russian', 'russian', 'ru'),
    entry('Polish', 'polish', 'polski', 'pl'),
    entry('Dutch', 'dutch', 'nederlands', 'nl'),
  ],
  regions: [
    entry('US', 'us', 'usa', 'america'),
    entry('UK', 'uk', 'gb', 'britain', 'british'),
    entry('Canada', 'ca', 'canada', 'canadian'),
    entry('Australia', 'au', 'australia', 'australian'),
    entry('France', 'france'),
    entry('Germany', 'germany', 'deutschland'),
    entry('Spain', 'spain', 'espana'),
    entry('Italy', 'italy', 'italia'),
    entry('Brazil', 'brazil', 'brasil'),
    entry('Mexico', 'mexico'),
    entry('Argentina', 'argentina'),
    entry('India', 'india'),
    entry('Latin America', 'latino', 'latam'),
  ],
  genres: [
    entry('Sports', 'sport', 'sports'),
    entry('News', 'news'),
    entry('Movies', 'movie', 'movies', 'cinema', 'film', 'films'),
    entry('Series', 'series', 'serials'),
    entry('Kids', 'kids', 'children', 'cartoon', 'cartoons'),
    entry('Music', 'music', 'musica'),
    entry('Documentary', 'documentary', 'documentaries', 'docs'),
    entry('Entertainment', 'entertainment', 'general'),
    entry('Religious', 'religion', 'religious'),
    entry('Cooking', 'cooking', 'food', 'kitchen'),
    entry('Travel', 'travel'),
    entry('Weather', 'weather'),
  ],
  qualities: [
    entry('8K', '8k'),
    entry('4K', '4k'),
    entry('UHD', 'uhd'),
    entry('FHD', 'fhd', 'fullhd'),
    entry('HEVC', 'hevc', 'h265', 'x265'),
    entry('HDR', 'hdr'),
    entry('HD', 'hd'),
    entry('SD', 'sd'),
  ],
  brands: [
    entry('A&E', 'a e'),
    entry('HBO', 'hbo'),
    entry('ESPN', 'espn'),
    entry('BBC', 'bbc'),
    entry('CNN', 'cnn'),
    entry('FOX', 'fox'),
    entry('MTV', 'mtv'),
    entry('NBC', 'nbc'),
    entry('ABC', 'abc'),
    entry('CBS', 'cbs'),
    entry('TNT', 'tnt'),
    entry('Discovery', 'discovery'),
    entry('Nat Geo', 'nat geo'),
    entry('Sky', 'sky'),
    entry('DAZN', 'dazn'),
    entry('beIN', 'bein'),
    entry('Disney', 'disney'),
    entry('Nickelodeon', 'nickelodeon', 'nick'),
  ],
} as const satisfies Record<string, readonly FacetEntry[]>;

/** Lower-case ASCII words without accents; letters of other scripts separate them. */
function tokenizeFacetText(text: string): string[] {
  const plain = text.normalize('NFKD').replace(/[\u0300-\u036f]/g, '');
  return plain.toLowerCase().match(/[a-z\d]+/g) ?? [];
}

/** From a token to its entry and the entry's place; whole playlists are looked up in it. */
type FacetIndex = ReadonlyMap<string, { key: string; place: number }>;

const indexOf = (entries: readonly FacetEntry[]): FacetIndex =>
  new Map(
    entries.flatMap(({ key, tokens }, place) => tokens.map((token) => [token, { key, place }] as const)),
  );

const LANGUAGES = indexOf(FACET_DICTIONARY.languages);
const REGIONS = indexOf(FACET_DICTIONARY.regions);
const GENRES = indexOf(FACET_DICTIONARY.genres);
const QUALITIES = indexOf(FACET_DICTIONARY.qualities);
const BRANDS = indexOf(FACET_DICTIONARY.brands);

/** The facets of a channel: the genre tells only its group, the brand only its name. */
export function extractFacets(groupTitle: string, name: string): FacetSelection {
  const nameTokens = tokenizeFacetText(name);
  const pairs = nameTokens.slice(1).map((token, index) => `${nameTokens[index]} ${token}`);
  // Single letters mean a brand at most.
  const groupWords = tokenizeFacetText(groupTitle).filter((token) => token.length > 1);
  const words = [...nameTokens.filter((token) => token.length > 1), ...groupWords];
  const found: Record<FacetKind, string | undefined> = {
    language: firstKey(LANGUAGES, words),
    region: firstKey(REGIONS, words),
    genre: firstKey(GENRES, groupWords),
    quality: firstKey(QUALITIES, words),
    brand: firstKey(BRANDS, [...nameTokens, ...pairs]),
  };
  const facets: FacetSelection = {};
  for (const kind of FACET_KINDS) if (found[kind]) facets[kind] = found[kind];
  return facets;
}

function firstKey(index: FacetIndex, tokens: readonly string[]): string | undefined {
  let first: { key: string; place: number } | undefined;
  for (const token of tokens) {
    const found = index.get(token);
    if (found && (!first || found.place < first.place)) first = found;
  }
  return first?.key;
}
