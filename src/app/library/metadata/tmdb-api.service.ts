import { inject, Injectable } from '@angular/core';
import { getTmdbStandInUrl } from '~/core/environment';
import { SettingsStore } from '~/core/settings/settings.store';

const TIMEOUT_MS = 20_000;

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

  /** Fails with a `TmdbRequestError`. */
  get<Answer extends object>(path: string, query: Record<string, string | number> = {}): Promise<Answer> {
    return request<Answer>(this.settings.tmdb().apiKey, path, query);
  }

  async validateApiKey(key: string): Promise<boolean> {
    try {
      await request(key, '/configuration', {});
      return true;
    } catch {
      return false;
    }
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
  const response = await fetch(`${base}/3${path}?${parameters}`, {
    headers: { accept: 'application/json', ...(isToken && { authorization: `Bearer ${key}` }) },
    signal: AbortSignal.timeout(TIMEOUT_MS),
  }).catch(() => null);
  if (!response?.ok) throw new TmdbRequestError(response?.status ?? null);
  const answer: unknown = await response.json().catch(() => null);
  if (typeof answer !== 'object' || answer === null) throw new TmdbRequestError(null);
  return answer as Answer;
}
