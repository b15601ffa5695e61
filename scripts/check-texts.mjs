// Fails when the pages use a text that the English table lacks, when it has one that nothing uses, and when the table
// of another language has other keys or placeholders.
import { existsSync, readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { AppLanguage } from '../common/settings/app-settings.ts';

const root = join(import.meta.dirname, '..');
const tables = join(root, 'public/assets/i18n');

function readTexts(language) {
  const texts = new Map();
  const add = (group, path) => {
    for (const [name, value] of Object.entries(group)) {
      if (typeof value === 'object') add(value, `${path}${name}.`);
      else texts.set(path + name, value);
    }
  };
  add(JSON.parse(readFileSync(join(tables, `${language}.json`), 'utf8')), '');
  return texts;
}

const english = readTexts('en');
const files = ['src', 'common', 'host']
  .flatMap((folder) => readdirSync(join(root, folder), { recursive: true }).map((file) => join(folder, file)))
  .filter((file) => /\.(ts|html)$/.test(file) && !file.endsWith('.test.ts'))
  .map((path) => ({ path, content: readFileSync(join(root, path), 'utf8') }));

/** A dotted key anywhere in quotes, and a single word where it is handed to the translation. */
const KEYS = [
  /(['"`])([A-Z][A-Z0-9_]*(?:\.[A-Z][A-Z0-9_]*)+)\1/g,
  /(['"])([A-Z][A-Z0-9_]+)\1\s*\|\s*translate\b/g,
  /\b(?:instant|translate|translateText)\((['"])([A-Z][A-Z0-9_]+)\1/g,
];

function missingTexts() {
  const keys = [...english.keys()];
  // Code may complete a group of keys or the beginning of one.
  const isKnown = (key) =>
    english.has(key) || keys.some((other) => other.startsWith(key.endsWith('_') ? key : `${key}.`));
  return files.flatMap(({ path, content }) =>
    KEYS.flatMap((pattern) => [...content.matchAll(pattern)])
      .filter((match) => !isKnown(match[2]))
      .map((match) => `${path}:${content.slice(0, match.index).split('\n').length}  ${match[2]}`),
  );
}

/**
 * Code may put keys together: `GROUP.${name}_TITLE`, a quoted beginning as 'GROUP.TITLE_' and a name, or a quoted group
 * and a name. A key is used when one of these fits and each of its names stands in the code too, as 'channel-list' for
 * CHANNEL_LIST.
 */
function unusedTexts() {
  const code = files.map(({ content }) => content).join('\n');
  const find = (pattern) => [...code.matchAll(pattern)].map((match) => match[1] ?? match[0]);
  const quotedTexts = find(/(?<=['"`])[\w.-]+(?=['"`])/g);
  const groups = new Set([
    ...quotedTexts.filter((text) => text === text.toUpperCase()),
    // The page for phones is filled by the host, from a group that it takes out of the table.
    ...find(/\{ ([A-Z_]+) \} =/g),
  ]);
  const names = new Set(
    [...quotedTexts, ...find(/(?<![\w.$-])\w+(?=\??:)/g), ...find(/\{\{ ([A-Z_]+) \}\}/g)].map((name) =>
      name.toUpperCase().replaceAll('-', '_'),
    ),
  );
  const shapes = [
    ...find(/`((?:[\w.]|\$\{[^}]*\})+)`/g).map((text) => text.split(/\$\{[^}]*\}/)),
    ...find(/'([A-Z][A-Z0-9_.]*[._])'/g).map((beginning) => [beginning, '']),
    ...find(/\+\s*'([._][A-Z][A-Z0-9_.]*)'/g).map((end) => ['', end]),
  ]
    .filter((parts) => parts.length > 1 && /[A-Z]{2}/.test(parts.join('')))
    .map((parts) => new RegExp(`^${parts.map(RegExp.escape).join('(.+)')}$`));

  const isWritten = (text) =>
    names.has(text) || shapes.some((shape) => shape.exec(text)?.slice(1).every(isWritten) ?? false);
  const isInGroup = (key) =>
    [...key.matchAll(/\./g)].some(
      ({ index }) =>
        groups.has(key.slice(0, index)) &&
        key
          .slice(index + 1)
          .split('.')
          .every(isWritten),
    );
  return [...english.keys()].filter((key) => !isWritten(key) && !isInGroup(key));
}

const placeholders = (text) =>
  (text.match(/\{\{.*?\}\}/g) ?? [])
    .map((placeholder) => placeholder.replaceAll(' ', ''))
    .sort()
    .join(' ');

function differences(language) {
  const texts = readTexts(language);
  return [
    ...[...english.keys()].filter((key) => !texts.has(key)).map((key) => `${language}  lacks ${key}`),
    ...[...texts].flatMap(([key, text]) => {
      if (!english.has(key)) return `${language}  has ${key}, which English lacks`;
      const [expected, actual] = [english.get(key), text].map(placeholders);
      return expected === actual ? [] : `${language}  ${key} has "${actual}" in place of "${expected}"`;
    }),
  ];
}

const languages = Object.values(AppLanguage);
const translated = languages.filter((language) => existsSync(join(tables, `${language}.json`)));
const faults = [
  ['Not in the English table', missingTexts()],
  ['Used by nothing', unusedTexts()],
  ['Languages without a table', languages.filter((language) => !translated.includes(language))],
  ['Different from the English table', translated.flatMap(differences)],
].filter(([, lines]) => lines.length > 0);

for (const [title, lines] of faults) console.error(`${title}:\n${lines.join('\n')}\n`);
if (faults.length > 0) process.exit(1);
console.log(`${english.size} texts in ${translated.length} languages`);
