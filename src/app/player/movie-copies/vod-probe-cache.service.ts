import { Injectable } from '@angular/core';
import type { StreamProbeResult } from './vod-source';

const VOD_PROBE_CACHE_TTL_MS = 600_000;

/** Remembers for a while what was found out about streams. */
export class ProbeCache {
  private readonly results = new Map<string, StreamProbeResult>();

  constructor(private readonly lifetimeMs: number) {}

  /** Keeps nothing that says neither yes nor no. */
  store(key: string, result: StreamProbeResult): void {
    if (result.status !== 'unknown' && result.probedAt) this.results.set(key, result);
  }

  get(key: string): StreamProbeResult | null {
    const result = this.results.get(key);
    const ageMs = Date.now() - Date.parse(result?.probedAt ?? '');
    if (result && ageMs >= 0 && ageMs <= this.lifetimeMs) return result;
    this.results.delete(key);
    return null;
  }
}

/** Whether the copies of films answered lately, by their ids: who opens a film again sees it at once. */
@Injectable({ providedIn: 'root' })
export class VodProbeCacheService extends ProbeCache {
  constructor() {
    super(VOD_PROBE_CACHE_TTL_MS);
  }
}
