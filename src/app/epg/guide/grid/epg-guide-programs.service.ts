import { computed, effect, inject, Injectable, linkedSignal, untracked } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { subtractEpgOffset } from '~/core/epg/epg-clock';
import { EpgService } from '~/core/epg/epg.service';
import { createDebugLogger } from '~/core/logging/logger';
import type { TimelineBlockItem } from '../../timeline/timeline-blocks';
import {
  EPG_GUIDE_SOURCE,
  type EpgGuideChannel,
  type EpgGuideProgramsRequest,
  hasEpgKey,
} from '../epg-guide-source';
import { layoutGuideBlocks } from './guide-day-axis';
import { EpgGuideViewState } from './epg-guide-view-state';

const PROGRAM_CHUNK_SIZE = 100;
const COVERAGE_CHUNK_SIZE = 1000;

const debug = createDebugLogger('EpgGuideProgramsService');

/** What is loaded belongs to one day and one list of channels, and to the guides that the host had then. */
interface Scope extends EpgGuideProgramsRequest {
  readonly askedIds: Set<string>;
}

/** Loads the programmes of the rows on screen, and which channels have any. */
@Injectable()
export class EpgGuideProgramsService {
  private readonly source = inject(EPG_GUIDE_SOURCE);
  private readonly view = inject(EpgGuideViewState);
  private readonly epg = inject(EpgService);

  private readonly window = computed(
    () => {
      const { startMs, endMs } = this.view.axis();
      const [fromMs, toMs] = [startMs, endMs].map((ms) => subtractEpgOffset(ms, this.view.offsetMinutes()));
      return { fromMs, toMs };
    },
    { equal: (a, b) => a.fromMs === b.fromMs && a.toMs === b.toMs },
  );
  /** Another object after every change: late answers to requests of before are told by it, and dropped. */
  private readonly scope = computed<Scope>(() => {
    this.epg.changes();
    return { ...this.window(), channels: this.source.channels(), askedIds: new Set() };
  });
  private readonly programs = linkedSignal<Scope, ReadonlyMap<string, readonly EpgProgram[]>>({
    source: this.scope,
    computation: (scope, previous) => keptFor(scope, previous) ?? new Map(),
  });
  private readonly coverage = linkedSignal<Scope, ReadonlySet<string> | null>({
    source: this.scope,
    computation: (scope, previous) => keptFor(scope, previous) ?? null,
  });
  readonly isCoverageKnown = computed(() => this.coverage() !== null);
  /** No channel of the list has any programme. */
  readonly isWithoutGuide = computed(() => this.coverage()?.size === 0);

  constructor() {
    effect(() => {
      const scope = this.scope();
      untracked(() => void this.loadCoverage(scope));
    });
  }

  /** Whether a channel has any programme on the day; as long as nobody knows, it may. */
  isCovered({ id }: EpgGuideChannel): boolean {
    return this.coverage()?.has(id) ?? true;
  }

  /** Undefined while the programmes are on their way. */
  blocksOf(channel: EpgGuideChannel): TimelineBlockItem[] | undefined {
    const programs = hasEpgKey(channel) ? this.programs().get(channel.id) : [];
    return programs && layoutGuideBlocks(programs, this.view.blocksOptions(), channel.archiveDays);
  }

  /** Asks for the programmes that are missing. What failed is not asked for again on the same day. */
  ensureLoaded(channels: readonly EpgGuideChannel[]): void {
    const scope = this.scope();
    const missing = channels.filter((channel) => hasEpgKey(channel) && !scope.askedIds.has(channel.id));
    for (const { id } of missing) scope.askedIds.add(id);
    for (const chunk of chunksOf(missing, PROGRAM_CHUNK_SIZE)) void this.loadPrograms(scope, chunk);
  }

  private async loadPrograms(scope: Scope, channels: readonly EpgGuideChannel[]): Promise<void> {
    let answer: ReadonlyMap<string, readonly EpgProgram[]> = new Map();
    try {
      answer = await this.source.loadPrograms({ channels, fromMs: scope.fromMs, toMs: scope.toMs });
    } catch {
      debug('loadPrograms failed for a chunk; marking as loaded-empty', { channelCount: channels.length });
    }
    if (untracked(this.scope) !== scope) return;
    this.programs.update(
      (programs) => new Map([...programs, ...channels.map(({ id }) => [id, answer.get(id) ?? []] as const)]),
    );
  }

  private async loadCoverage(scope: Scope): Promise<void> {
    const { fromMs, toMs } = scope;
    const chunks = chunksOf(scope.channels.filter(hasEpgKey), COVERAGE_CHUNK_SIZE);
    try {
      const answers = await Promise.all(
        chunks.map((channels) => this.source.loadCoverage({ channels, fromMs, toMs })),
      );
      if (untracked(this.scope) !== scope) return;
      this.coverage.set(new Set(answers.flatMap((ids) => [...ids])));
    } catch {
      debug('loadCoverage failed for a chunk; leaving coverage unknown', { chunkCount: chunks.length });
    }
  }
}

/** After the import of a guide, what was there stays until the new answers come. */
function keptFor<T>(
  { channels, fromMs, toMs }: Scope,
  previous: { source: Scope; value: T } | undefined,
): T | undefined {
  const before = previous?.source;
  const isSameQuestion = before?.channels === channels && before.fromMs === fromMs && before.toMs === toMs;
  return isSameQuestion ? previous?.value : undefined;
}

function chunksOf<T>(items: readonly T[], size: number): T[][] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, index) =>
    items.slice(index * size, (index + 1) * size),
  );
}
