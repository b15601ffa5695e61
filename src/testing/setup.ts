// Runs before each test file of the pages.
import 'fake-indexeddb/auto';
import { removeHost } from './desktop-host';

afterEach(removeHost);

// Files that run one after the other share a page. Listeners go with the body.
document.body.replaceWith(document.createElement('body'));
localStorage.clear();
sessionStorage.clear();

// They share this too.
const own = vi as typeof vi & { original?: typeof vi };
const { waitFor, useRealTimers } = (own.original ??= { ...vi });

// Busy machines need their time.
vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });
vi.waitFor = (callback, options = {}) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: 30_000, ...options });

// The page draws by the same timers. It would never draw again after a frame that they have not reached.
vi.useRealTimers = () => {
  if (vi.isFakeTimers()) vi.advanceTimersByTime(17);
  return useRealTimers();
};
