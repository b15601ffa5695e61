/** The forms under which the same film is found in several sources. */
export interface TitleForms {
  /** Without provider tags, prefixes, accents and quality words. */
  exact: string;
  /** The same without the year that may stand at its end. */
  base: string;
  trailingYear: number | null;
}

const TWO_LETTER_CODES =
  'AF AL AM AR AT AU AZ BE BG BN BR BS CA CH CN CS CY CZ DA DE DK EE EL EN ES ET EU FA FI FR GB GE GR HE HI HR HU ' +
  'HY ID IE IL IN IR IS IT JA JP KA KK KN KO KR KU LT LV MK ML MS MX NL NO PK PL PT RO RS RU SE SI SK SL SQ SR SV ' +
  'SW TA TE TH TR TW UA UK UR US UZ VN ZH';
const THREE_LETTER_CODES =
  'ALB ARA ARB ARG ARM AUS BEL BGR BIH BRA BUL CAN CHI CHN CZE DAN DEU DNK DUT ENG ESP EST FIN FRA FRE GBR GER GRE ' +
  'HEB HIN HRV HUN IDN IND IRN ISR ITA JAP JPN KOR KUR LAT LIT MEX MKD NLD NOR PER POL POR PRT ROM ROU RUM RUS SPA ' +
  'SRB SVK SVN SWE TAM TEL THA TUR UKR URD USA VIE';
const LANGUAGES = new Set(`${TWO_LETTER_CODES} ${THREE_LETTER_CODES}`.split(' '));
const KNOWN_PREFIXES = new Set([...LANGUAGES, ...'LATAM MULTI 4K UHD FHD HD SD VIP'.split(' ')]);
const TRACK_TAGS = new Set('MULTI VOSTFR VF VO SUB DUB'.split(' '));
/** In a title of capitals only, these are more often words: THE LAST OF US, LET IT BE. */
const CODES_LIKE_WORDS = new Set('AM AT BE ES HE HI ID IN IS IT NO US'.split(' '));
const QUALITY_WORDS = new Set(
  (
    '4k uhd fhd hd sd hdr hevc h264 h265 x264 x265 480p 720p 1080p 2160p ' + 'multi multisub vostfr vf dubbed'
  ).split(' '),
);

const BAR = '[|¦│┃]';
/** |EN| Title, ┃4K+┃ Title */
const PROVIDER_TAG = new RegExp(`^\\s*${BAR}\\s*[\\p{Lu}\\d+]{2,5}\\s*${BAR}`, 'u');
const BRACKETED = /\([^()]*\)|\[[^[\]]*\]|\{[^{}]*\}|【[^【】]*】|〔[^〔〕]*〕/g;
/** EN - Title, 4K-DE: Title, D+ | Title */
const PREFIX = new RegExp(
  `^\\s*((?=\\S*?\\p{Lu})[\\p{Lu}\\d+]{2,5}(?:-[\\p{Lu}\\d+]{2,5}){0,2})` +
    `(?:\\s*(?:${BAR}|(:))|\\s+[-–—]|[-–—]\\s)(.+)$`,
  'su',
);
const WORDS = /[\p{L}\p{N}\p{M}]+/gu;
/** Accents, and the vowel signs that Arabic and Hebrew may leave out. */
const OPTIONAL_MARKS = /[\u0300-\u036f\u0591-\u05c7\u0610-\u061a\u0640\u064b-\u065f\u0670]/g;
/** Letters that carry a stroke instead of an accent, and so don't come apart. */
const PLAIN_LETTERS: Record<string, string> = {
  ß: 'ss',
  æ: 'ae',
  œ: 'oe',
  ø: 'o',
  đ: 'd',
  ð: 'd',
  ł: 'l',
  ı: 'i',
};

/** To be raised with each change of this file or of `titleReadings`: what is stored is then made anew. */
export const TITLE_FORMS_VERSION = 2;

/** What two sources must agree on to mean the same film or series. Runs over whole catalogues when they are stored. */
export function normalizeTitle(name: string | null | undefined): TitleForms {
  if (!name) return { exact: '', base: '', trailingYear: null };
  const words = withoutAdditions(name).match(WORDS) ?? [];
  const telling = withoutTrailingTags(words.filter((word) => !QUALITY_WORDS.has(word.toLowerCase())));
  const exact = fold(telling.join(' '));
  const year = /^(.+) ((?:19|20)\d\d)$/s.exec(exact);
  return year
    ? { exact, base: year[1], trailingYear: Number(year[2]) }
    : { exact, base: exact, trailingYear: null };
}

/** A provider's name of a film as one would type it into a search: in its own spelling, with nothing added. */
export function searchableTitle(name: string | null | undefined): string {
  const title = withoutAdditions(name ?? '').trim();
  const words = (/\s/.test(title) ? title : title.replace(/[._]+/g, ' ')).split(/\s+/);
  const lettersOf = (word: string) => (word.match(WORDS) ?? []).join('').toLowerCase();
  const telling = words.filter((word) => lettersOf(word) !== '' && !QUALITY_WORDS.has(lettersOf(word)));
  return withoutTrailingTags(telling).join(' ');
}

function withoutAdditions(name: string): string {
  return withoutPrefix(withoutBrackets(name.normalize('NFKC').replace(PROVIDER_TAG, ' ')));
}

/** Some titles are all brackets: [REC]. */
function withoutBrackets(title: string): string {
  const rest = title.replace(BRACKETED, ' ');
  return /[\p{L}\p{N}]/u.test(rest) ? rest : title;
}

function withoutPrefix(title: string): string {
  const [, prefix, colon, rest] = PREFIX.exec(title) ?? [];
  if (prefix === undefined) return title;
  if (prefix.split('-').some((code) => KNOWN_PREFIXES.has(code))) return rest;
  // CSI: Miami is a title, NF: Dark is not.
  const isName = colon !== undefined && /^\p{Lu}{3,}$/u.test(prefix);
  return !isName && /\p{L}/u.test(rest) ? rest : title;
}

function withoutTrailingTags(words: string[]): string[] {
  const inCapitals = !words.some((word) => word !== word.toUpperCase());
  const isTag = (word: string) =>
    TRACK_TAGS.has(word) || (LANGUAGES.has(word) && !(inCapitals && CODES_LIKE_WORDS.has(word)));
  let length = words.length;
  while (length > 1 && length > words.length - 3 && isTag(words[length - 1])) length--;
  return words.slice(0, length);
}

function fold(text: string): string {
  const lower = text.toLowerCase();
  if (!/[^ -~]/.test(lower)) return lower;
  return lower
    .normalize('NFD')
    .replace(OPTIONAL_MARKS, '')
    .replace(/[ßæœøđðłı]/g, (letter) => PLAIN_LETTERS[letter])
    .normalize('NFC');
}
