/*
 * Checks that the service worker is enabled only when every condition holds.
 */
import { describe, expect, it } from 'vitest';
import { shouldEnableServiceWorker } from './service-worker-choice';

describe('shouldEnableServiceWorker', () => {
  // An empty object is enough, because only the presence of the key is tested.
  const capable = { serviceWorker: {} as ServiceWorkerContainer };
  const web = { hasBridge: false, protocol: 'https:' };

  // The first row meets all conditions; each of the others breaks exactly one, so a failing row
  // names the condition at fault.
  it.each([
    ['a page of the web version', true, capable, web, true],
    ['a development build', false, capable, web, false],
    ['a browser without service workers', true, {}, web, false],
    ['the desktop window', true, capable, { ...web, hasBridge: true }, false],
    ['a page opened as a file', true, capable, { ...web, protocol: 'file:' }, false],
  ])('%s', (_, production, navigator, runtime, expected) => {
    expect(shouldEnableServiceWorker(production, navigator, runtime)).toBe(expected);
  });
});
