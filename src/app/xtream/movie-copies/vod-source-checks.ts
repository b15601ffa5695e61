/*
 * Probes the streams of a film's copies, at most four at a time, and writes the outcome into the
 * controller that the caller passes in. A check marks the copy as probing, waits for a free slot,
 * resolves the copy to a stream address and then probes that stream. Results are also cached by
 * copy id, so that a later recall can fill in copies that are still idle.
 */
import { inject } from '@angular/core';
import { createConcurrencyLimit } from '~/core/async/concurrency-limit';
import type { MultiSourceController } from '~/player/movie-copies/multi-source-controller';
import { StreamProbeService } from '~/player/movie-copies/stream-probe.service';
import { VodProbeCacheService } from '~/player/movie-copies/vod-probe-cache.service';
import type { StreamProbeResult } from '~/player/movie-copies/vod-source';
import { VodSourceResolver } from './vod-source-resolver.service';

const CHECKS_AT_ONCE = 4;

/** Finds out whether copies answer, and what their providers say about the files. */
export class VodSourceChecks {
  private readonly resolver = inject(VodSourceResolver);
  private readonly streams = inject(StreamProbeService);
  private readonly known = inject(VodProbeCacheService);
  private readonly limit = createConcurrencyLimit(CHECKS_AT_ONCE);

  /** Nothing is asked any more once `isWanted` answers false. */
  async check(controller: MultiSourceController, sourceId: string, isWanted: () => boolean): Promise<void> {
    const copy = controller.sources().find(({ id }) => id === sourceId);
    // The copy is marked as probing before the first await, so a second call for it stops here.
    if (!copy || copy.probe.status === 'probing') return;
    controller.setProbe(sourceId, { status: 'probing' });
    controller.setProbe(sourceId, await this.limit(() => this.probe(controller, sourceId, isWanted)));
  }

  /** Puts in what was found out lately. */
  recall(controller: MultiSourceController): void {
    for (const { id, probe } of controller.sources()) {
      const known = probe.status === 'idle' && this.known.get(id);
      if (known) controller.setProbe(id, known);
    }
  }

  private async probe(
    controller: MultiSourceController,
    sourceId: string,
    isWanted: () => boolean,
  ): Promise<StreamProbeResult> {
    const copy = controller.findSource(sourceId);
    const resolved = copy && isWanted() ? await this.resolver.resolve(copy) : null;
    // Asked again because interest can end during resolving. Unknown takes the copy out of
    // probing, and the early return keeps that answer out of the cache.
    if (!resolved || !isWanted()) return { status: 'unknown' };
    controller.updateSource(resolved.candidate);
    const result = await this.streams.probe(resolved.playback.streamUrl, resolved.playback);
    this.known.store(sourceId, result);
    return result;
  }
}
