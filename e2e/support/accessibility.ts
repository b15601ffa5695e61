import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { waitForAnimations } from './pace.ts';

/** What axe finds wrong inside these places. Animations are off from then on: half shown text has half the contrast. */
export async function accessibilityFaults(page: Page, ...places: string[]): Promise<string[]> {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await waitForAnimations(page);
  // Until their font has come, the names of icons count as text.
  await page.evaluate(() => document.fonts.ready);
  const scan = places.reduce((builder, place) => builder.include(place), new AxeBuilder({ page }));
  const { violations } = await scan.analyze();
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
