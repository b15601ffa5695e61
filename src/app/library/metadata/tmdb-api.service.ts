import { computed, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { NoticesService } from '~/core/dialogs/notices.service';
import { getTmdbStandInUrl } from '~/core/environment';
import { SettingsStore } from '~/core/settings/settings.store';

const TIMEOUT_MS = 20_000;
const REFUSED_KEY = 401;
const TOO_MANY_REQUESTS = 429;
const MOST_TRIES = 4;
/** The service names a pause only to browsers of its own pages. */
const USUAL_PAUSE_SECONDS = 2;
const LONGEST_PAUSE_SECONDS = 20;

/** Says nothing about the request: its address may hold the user's key. */
export class TmdbRequestError extends Error {
  override readonly name = 'TmdbRequestError';

  /** The HTTP status; null when there was no readable answer. */
  constructor(readonly status: number | null) {
    super(`The film metadata service ${status ? `answered ${status}` : 'gave no readable answer'}`);
  }
}

/** Asks the film metadata service with the user's own key. */
@Injectable({ providedIn: 'root' })
export class TmdbApiService {
  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  private readonly router = inject(Router);
  private readonly refused = signal<string | null>(null);
  /** The key that the service has not accepted. */
  readonly refusedKey = this.refused.asReadonly();
  /** Whether it is the one that the user has stored. */
  readonly isKeyRefused = computed(() => this.refused() === this.settings.tmdb().apiKey);

  /** Fails with a `TmdbRequestError`. */
  async get<Answer extends object>(
    path: string,
    query: Record<string, string | number> = {},
  ): Promise<Answer> {
    const key = this.settings.tmdb().apiKey;
    try {
      return await request<Answer>(key, path, query);
    } catch (error) {
      if (error instanceof TmdbRequestError && error.status === REFUSED_KEY) this.tellOfRefusal(key);
      throw error;
    }
  }

  async validateApiKey(key: string): Promise<boolean> {
    try {
      await request(key, '/configuration', {});
      return true;
    } catch {
      return false;
    }
  }

  /** Once for each key: films can be watched without. */
  private tellOfRefusal(key: string): void {
    if (this.refused() === key) return;
    this.refused.set(key);
    this.notices.show('SETTINGS.TMDB_KEY_REFUSED', {
      action: 'WORKSPACE.DASHBOARD.METADATA_SETTINGS',
      onAction: () => void this.router.navigate(['/workspace/settings/tmdb']),
      duration: 10_000,
      error: true,
    });
  }
}

async function request<Answer extends object>(
  apiKey: string,
  path: string,
  query: Record<string, string | number>,
): Promise<Answer> {
  const key = apiKey.trim();
  const isToken = /^[\w-]+\.[\w-]+\.[\w-]+$/.test(key);
  const parameters = new URLSearchParams(Object.entries(query).map(([name, value]) => [name, String(value)]));
  if (!isToken) parameters.set('api_key', key);
  const base = getTmdbStandInUrl() || 'https://api.themoviedb.org';
  const ask = (): Promise<Response | null> =>
    fetch(`${base}/3${path}?${parameters}`, {
      headers: { accept: 'application/json', ...(isToken && { authorization: `Bearer ${key}` }) },
      signal: AbortSignal.timeout(TIMEOUT_MS),
    }).catch(() => null);
  let response = await ask();
  for (let tries = 1; response?.status === TOO_MANY_REQUESTS && tries < MOST_TRIES; tries++) {
    const seconds = Number(response.headers.get('retry-after')) || USUAL_PAUSE_SECONDS;
    await new Promise((resolve) => setTimeout(resolve, 1000 * Math.min(seconds, LONGEST_PAUSE_SECONDS)));
    response = await ask();
  }
  if (!response?.ok) throw new TmdbRequestError(response?.status ?? null);
  const answer: unknown = await response.json().catch(() => null);
  if (typeof answer !== 'object' || answer === null) throw new TmdbRequestError(null);
  return answer as Answer;
}
