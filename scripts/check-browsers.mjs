// Fails when the pages use a function or CSS that one of the browsers in `.browserslistrc` lacks.
import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { features } from 'web-features';

const root = join(import.meta.dirname, '..');
const read = (path) => readFileSync(join(root, path), 'utf8');

/** What may be missing, and what only looks as if it were. */
const FINE = new Set(
  `
  only makes it finer:
    accent-color: content-visibility: forced-color-adjust: overflow-anchor: overscroll-behavior: scrollbar-color: scrollbar-width:
    text-wrap: text-wrap-style: word-break:
  has something simpler before it, or is asked for first:
    anchor( anchor-name: position-anchor: position-area: text-align: grid-template-columns:
    .checkVisibility .exitPictureInPicture .showPopover .togglePopover
  gets its prefix from the build:
    backdrop-filter: line-clamp: mask: mask-image: user-select:
  is there, but tells its reason only in newer ones:
    AbortSignal.timeout
  means something else here:
    @mixin :host-context .focusGroup
  `.split(/\s+/),
);

const oldest = [...read('.browserslistrc').matchAll(/^(chrome|firefox|safari) ([\d.]+)/gm)];

/** The browsers that lack whatever goes by a name, as `URL.parse`, `.toSorted`, `light-dark(`, `lh`, `:dir` or `@scope`. */
const lacking = new Map();

function note(name, support) {
  const without = oldest
    .filter(([, browser, version]) => !(parseFloat(support[browser]?.replace('≤', '')) <= Number(version)))
    .map(([text]) => text);
  const others = lacking.get(name);
  // The same name may belong to several things.
  if (!others || without.length < others.length) lacking.set(name, without);
}

/** Whose functions are told by their name alone. Newer ones of JavaScript itself are unknown to the compiler (`lib`). */
const OWNERS = /^(Array|String|Document|Element|HTMLElement|Node)$/;
for (const { status } of Object.values(features)) {
  for (const [key, { support }] of Object.entries(status?.by_compat_key ?? {})) {
    const [area, kind, ...path] = key.split('.');
    const name = path.at(-1)?.replace(/_static$/, '');
    if (area === 'css') {
      if (kind === 'types') note(path[0] === 'length' ? name : `${name}(`, support);
      if (kind === 'selectors') note(`:${name}`, support);
      if (kind === 'at-rules' && path.length === 1) note(`@${name}`, support);
      if (kind === 'properties') note(path.length === 1 ? `${name}:` : `${path[0]}: ${name}`, support);
    } else if (path.length === (kind === 'builtins' ? 2 : 1)) {
      const owner = kind === 'builtins' ? path[0] : kind;
      note(`${owner}.${name}`, support);
      if (OWNERS.test(owner)) note(`.${name}`, support);
    }
  }
}

const CSS = [
  /(?<![\w$@-])[a-z-]+:(?= )/g,
  /(?<![\w$-])[a-z-]+: [a-z-]+(?=;)/g,
  /(?<![\w$.-])[a-z-]+\(/g,
  /[:@][a-z-]+/g,
  /(?<=[\s(-]\d*\.?\d+)[a-z]+\b/g,
];
const CODE = [/\b[A-Z]\w+\.\w+/g, /(?<=\w|\)|\])\??(\.\w+)(?=(\?\.)?\()/g];

/** Comments are left out, what a browser is asked for, and of pages all but their styles. */
function namesIn(path) {
  const text = read(path)
    .replace(/\/\*.*?\*\/|@supports[^{]*/gs, '')
    .replace(/(?<!:)\/\/.*/g, '');
  const styles = path.endsWith('.html') ? (text.match(/<style>.*<\/style>/s)?.[0] ?? '') : text;
  const names = path.endsWith('.ts')
    ? CODE.flatMap((one) => text.match(one) ?? [])
    : CSS.flatMap((one) => styles.match(one) ?? []);
  return new Set(names.map((name) => name.replace('?', '')));
}

const added = read('src/app/shell/start/older-browsers.ts');
const isFine = (name) =>
  FINE.has(name.replace(/(?<=:) .*/, '')) ||
  (/\.\w+$/.test(name) && new RegExp(`\\b${name.split('.').at(-1)}[(:<]`).test(added));

const faults = ['src', 'common', 'host/desktop/remote-control']
  .flatMap((folder) => readdirSync(join(root, folder), { recursive: true }).map((file) => join(folder, file)))
  .filter((path) => /\.(ts|css|scss|html)$/.test(path) && !path.endsWith('.test.ts'))
  .flatMap((path) =>
    [...namesIn(path)]
      .filter((name) => lacking.get(name)?.length > 0 && !isFine(name))
      .map((name) => `${path}: ${name} is missing in ${lacking.get(name).join(', ')}`),
  );
if (faults.length > 0) console.error(faults.join('\n'));
process.exitCode = faults.length > 0 ? 1 : 0;
