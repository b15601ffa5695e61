/*
 * Finds out whether a stream answers by letting the desktop host ask for it. A question is looked
 * up among the kept results, then among the requests still running, and goes to the host after
 * that. The HTTP status is reduced to ok, fail or unknown. Unknown is not kept, so the next call
 * asks anew.
 */
import { inject, Injectable } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';
import { AccountStreams } from '../external/account-streams.service';
import { ProbeCache } from './vod-probe-cache.service';
import type { StreamProbeResult } from './vod-source';

const STREAM_PROBE_CACHE_TTL_MS = 30_000;

type StreamHeaders = Pick<ResolvedPlayback, 'userAgent' | 'referer' | 'origin'>;

function probeStatusFromHttp(status: number): StreamProbeResult['status'] {
  // No HTTP status came back, which says nothing about the stream. Otherwise 302 is ok and 404 is
  // a failure.
  if (status === 0) return 'unknown';
  return status >= 200 && status < 400 ? 'ok' : 'fail';
}

/** Some servers refuse to be asked for the headers alone. */
function shouldRetryProbeWithGet(status: number): boolean {
  return [400, 403, 405, 501].includes(status);
}

/** Asks whether a stream answers, with the headers that a player would send. Only the desktop version can. */
@Injectable({ providedIn: 'root' })
export class StreamProbeService {
  private readonly logger = createLogger('StreamProbeService');
  private readonly streams = inject(AccountStreams);
  private readonly cache = new ProbeCache(STREAM_PROBE_CACHE_TTL_MS);
  private readonly running = new Map<string, Promise<StreamProbeResult>>();

  /** Never rejects. Who asks the same within half a minute gets the same answer. */
  async probe(url: string, { userAgent, referer, origin }: StreamHeaders = {}): Promise<StreamProbeResult> {
    if (url === '' || !desktopBridge()) return { status: 'unknown' };
    // The headers belong to the key, since a server may answer differently to others. One that is
    // not set still holds its place in the array, so a referer can't pass for an origin.
    const key = JSON.stringify([url, userAgent, referer, origin]);
    const known = this.cache.get(key) ?? this.running.get(key);
    if (known) return known;

    const probe = this.ask(url, { userAgent, referer, origin });
    // Nothing is awaited between the lookup and this line, so calls at the same time share one
    // request.
    this.running.set(key, probe);
    const result = await probe;
    // Always reached, because asking turns its failures into a result. Otherwise a failed request
    // would stay here and answer all later calls.
    this.running.delete(key);
    this.cache.store(key, result);
    return result;
  }

  private async ask(url: string, headers: StreamHeaders): Promise<StreamProbeResult> {
    const askHost = (method: 'HEAD' | 'GET') => askDesktopHost('probeStreamUrl', url, method, headers);
    try {
      const answer = await this.streams.tryOut(url, async () => {
        const first = await askHost('HEAD');
        return shouldRetryProbeWithGet(first.status) ? askHost('GET') : first;
      });
      // Without an answer there is no time of probing either, and the cache keeps nothing without
      // it.
      if (!answer) return { status: 'unknown' };
      const { status: httpStatus, latencyMs } = answer;
      const status = probeStatusFromHttp(httpStatus);
      return { status, httpStatus, latencyMs, probedAt: new Date().toISOString() };
    } catch (error) {
      this.logger.warn('Stream probe failed:', error);
      return { status: 'unknown' };
    }
  }
}
