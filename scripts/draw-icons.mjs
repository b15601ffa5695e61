// Draws the PNG icons and the blank poster from their SVG files below public/assets: `npm run icons`, after a change.
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '../host/setup/find-browser.ts';

const assets = join(import.meta.dirname, '../public/assets');
const icon = (name) => join(assets, 'icons', name);
const mark = await readFile(icon('tivox.svg'), 'utf8');
// A maskable icon fills its square; the system cuts it to a shape of its own.
const fullBleed = mark
  .replace('rx="116"', 'rx="0"')
  .replace('viewBox="0 0 512 512"', 'viewBox="-26 -26 564 564"')
  .replace('<rect width="512" height="512"', '<rect x="-26" y="-26" width="564" height="564"');

const browser = await chromium.launch({ executablePath: findBrowser() });

async function draw(svg, file, width, height) {
  const page = await browser.newPage({ viewport: { width, height } });
  await page.setContent(`<style>body{margin:0}svg{display:block;width:100vw;height:100vh}</style>${svg}`);
  await writeFile(file, await page.screenshot({ omitBackground: true }));
  await page.close();
}

for (const size of [192, 512]) {
  await draw(mark, icon(`icon-${size}.png`), size, size);
  await draw(fullBleed, icon(`icon-maskable-${size}.png`), size, size);
}
await draw(mark, icon('icon-tv-256.png'), 256, 256);
const poster = join(assets, 'images/default-poster');
await draw(await readFile(`${poster}.svg`, 'utf8'), `${poster}.png`, 400, 600);
await browser.close();
