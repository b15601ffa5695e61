// Fails when the pages use a translation key that the English table lacks.
import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

const root = join(import.meta.dirname, '..');
const table = JSON.parse(readFileSync(join(root, 'public/assets/i18n/en.json'), 'utf8'));
const textOf = (key) => key.split('.').reduce((place, name) => place?.[name], table);

function isBeginning(key) {
  if (!key.endsWith('_')) return false;
  const at = key.lastIndexOf('.');
  return Object.keys(textOf(key.slice(0, at)) ?? {}).some((name) => name.startsWith(key.slice(at + 1)));
}

// A dotted key anywhere in quotes, and a single word where it is handed to the translation.
const KEYS = [
  /(['"`])([A-Z][A-Z0-9_]*(?:\.[A-Z][A-Z0-9_]*)+)\1/g,
  /(['"])([A-Z][A-Z0-9_]+)\1\s*\|\s*translate\b/g,
  /\b(?:instant|translate|translateText)\((['"])([A-Z][A-Z0-9_]+)\1/g,
];

const files = readdirSync(join(root, 'src'), { recursive: true }).filter(
  (file) => /\.(ts|html)$/.test(file) && !file.endsWith('.test.ts'),
);
const missing = [];
let used = 0;
for (const file of files) {
  const content = readFileSync(join(root, 'src', file), 'utf8');
  for (const pattern of KEYS) {
    for (const match of content.matchAll(pattern)) {
      used++;
      // Code may complete a group of keys or the beginning of one.
      if (textOf(match[2]) !== undefined || isBeginning(match[2])) continue;
      const line = content.slice(0, match.index).split('\n').length;
      missing.push(`src/${file}:${line}  ${match[2]}`);
    }
  }
}
if (missing.length > 0) {
  console.error(`Not in public/assets/i18n/en.json:\n${missing.join('\n')}`);
  process.exit(1);
}
console.log(`${used} uses of translation keys, all in the English table`);
