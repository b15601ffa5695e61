// Draws the PNG icons from the SVG mark: `npm run icons`, after a change of public/assets/icons/tivox.svg.
import { readFile, writeFile } from 'node:fs/promises';
import { chromium } from '@playwright/test';
import { findBrowser } from '../host/setup/find-browser.mjs';

const folder = new URL('../public/assets/icons/', import.meta.url);
const mark = await readFile(new URL('tivox.svg', folder), 'utf8');
// A maskable icon fills its square; the system cuts it to a shape of its own.
const fullBleed = mark
  .replace('rx="116"', 'rx="0"')
  .replace('viewBox="0 0 512 512"', 'viewBox="-26 -26 564 564"')
  .replace('<rect width="512" height="512"', '<rect x="-26" y="-26" width="564" height="564"');

const browser = await chromium.launch({ executablePath: findBrowser() });
for (const size of [192, 512]) {
  for (const [name, svg] of [
    ['icon', mark],
    ['icon-maskable', fullBleed],
  ]) {
    const page = await browser.newPage({ viewport: { width: size, height: size } });
    await page.setContent(`<style>body{margin:0}svg{display:block;width:100vw;height:100vh}</style>${svg}`);
    await writeFile(new URL(`${name}-${size}.png`, folder), await page.screenshot({ omitBackground: true }));
    await page.close();
  }
}
await browser.close();
