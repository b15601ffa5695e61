import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';

/** What axe finds wrong inside these places. Have animations off: half shown text has half the contrast. */
export async function accessibilityFaults(page: Page, ...places: string[]): Promise<string[]> {
  // Until their font has come, the names of icons count as text.
  await page.evaluate(() => document.fonts.ready);
  const scan = places.reduce((builder, place) => builder.include(place), new AxeBuilder({ page }));
  const { violations } = await scan.analyze();
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
