/*
 * Asks the desktop bridge for a compressed guide twice, first without consent to its private
 * address and then with it. The refusal has to come first, since its check expects that no
 * programmes are stored yet.
 */
import { expect, test } from '../support/desktop.ts';

test('imports a guide and tells the page of it before the answer', async ({ desktop, demo }) => {
  const source = `${demo}/guide.xml.gz?channels=100`;
  const importGuide = (trusted: string[]) =>
    desktop.page.evaluate(
      async ([url, trustedUrls]) => {
        const bridge = window.tivoxDesktop;
        const events: unknown[] = [];
        const unsubscribe = bridge.onEpgProgress((event) => events.push([event.status, event.errorCode]));
        const trust = { trustedPrivateNetworkEpgUrls: trustedUrls, trustedInsecureTlsHosts: [] };
        const { success } = await bridge.fetchEpg([url], trust);
        // Listening stops as soon as the answer is there, so the last event noted is one that came
        // before it.
        unsubscribe();
        const channels = await bridge.searchEpgChannels('demo');
        const programs = await bridge.getCurrentProgramsBatch(channels.map(({ id }) => id));
        return { success, lastEvent: events.at(-1), running: Object.values(programs).filter(Boolean).length };
      },
      [source, trusted] as const,
    );

  expect(await importGuide([])).toEqual({
    success: false,
    lastEvent: ['error', 'epg-private-network-blocked'],
    running: 0,
  });
  const imported = await importGuide([source]);
  expect(imported).toMatchObject({ success: true, lastEvent: ['complete', undefined] });
  expect(imported.running).toBeGreaterThan(30);
});
