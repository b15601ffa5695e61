/*
 * Checks what reaches the console through a logger: the name in brackets, values with secrets
 * replaced, and no debug lines in production.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { APP_ENVIRONMENT } from '~/core/environment';
import { createLogger } from './logger';

describe('createLogger', () => {
  // The logger reads this shared object at each call, so a test can switch `production` and must
  // have it put back.
  const environment = APP_ENVIRONMENT as { production: boolean };
  const { production } = environment;
  afterEach(() => {
    environment.production = production;
    vi.restoreAllMocks();
  });

  it('names the writer and drops secrets', () => {
    const lines = vi.spyOn(console, 'warn').mockReturnValue();
    createLogger('PlaylistsService').warn('failed:', { title: 'Home', password: 'hunter2' });
    expect(lines).toHaveBeenCalledExactlyOnceWith('[PlaylistsService]', 'failed:', {
      title: 'Home',
      password: '[Redacted]',
    });
  });

  it('leaves the values of debug lines alone in a production build', () => {
    environment.production = true;
    const lines = vi.spyOn(console, 'debug').mockReturnValue();
    const read = vi.fn(() => 'title');
    // The getter is a trap: a silent console alone would not show that the catalogue was left
    // unread.
    const catalogue = Object.defineProperty({}, 'title', { enumerable: true, get: read });
    createLogger('XtreamStore').debug(catalogue);
    expect(lines).not.toHaveBeenCalled();
    expect(read).not.toHaveBeenCalled();
  });
});
