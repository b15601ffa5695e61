/**
 * Reports how long named steps take to a measuring tool, if one has put a function on the global
 * object. Each measured step sends a start and an end record that share a `phaseId`; without a
 * hook the action simply runs.
 */
export const PERFORMANCE_PHASES = {
  M3U_PUBLISH_CHANNELS: 'store.m3u-publish-channels',
  XTREAM_IMPORT_TERMINAL: 'store.xtream-import-terminal',
  XTREAM_PUBLISH_CATEGORIES: 'store.xtream-publish-categories',
  XTREAM_PUBLISH_LIVE: 'store.xtream-publish-live',
  XTREAM_PUBLISH_VOD: 'store.xtream-publish-vod',
  XTREAM_PUBLISH_SERIES: 'store.xtream-publish-series',
  XTREAM_SEARCH_RESULTS: 'store.xtream-search-results',
} as const;

export type PerformancePhase = (typeof PERFORMANCE_PHASES)[keyof typeof PERFORMANCE_PHASES];

/** What a measuring tool gets when it has installed a function under this symbol on the global object. */
export interface PerformancePhaseRecord {
  readonly schemaVersion: 1;
  readonly boundary: 'start' | 'end';
  readonly phase: PerformancePhase;
  readonly phaseId: string;
  readonly epochMs: number;
  /**
   * For durations: unlike `epochMs`, it does not jump when the system clock is set.
   */
  readonly monotonicMs: number;
  readonly metadata?: { readonly items: number };
  readonly outcome?: 'success' | 'error';
}

const HOOK = Symbol.for('tivox.renderer.performance-phase-hook.v1');
let phaseCount = 0;

/** Runs the action at once and tells the measuring hook, when there is one, when it began and ended. */
export function measurePhase<T>(phase: PerformancePhase, action: () => T, items?: () => number): T {
  // Looked up at each call, so a tool may install its hook later.
  const hook = (globalThis as { [HOOK]?: unknown })[HOOK];
  if (typeof hook !== 'function') return action();

  const phaseId = `renderer-performance-${++phaseCount}`;
  // Counted before the start record, so that counting is not part of the measured time.
  const count = items && quietly(items);
  // 3 gives `{ items: 3 }`; -1, 2.5 or a count that threw gives no metadata, and the phase is
  // still reported.
  const metadata = Number.isSafeInteger(count) && Number(count) >= 0 ? { items: Number(count) } : undefined;
  const report = (boundary: 'start' | 'end', outcome?: 'success' | 'error'): void => {
    const record: PerformancePhaseRecord = {
      schemaVersion: 1,
      boundary,
      phase,
      phaseId,
      epochMs: Date.now(),
      monotonicMs: performance.now(),
      ...(metadata && { metadata: Object.freeze(metadata) }),
      ...(outcome && { outcome }),
    };
    quietly(() => hook(Object.freeze(record)));
  };

  report('start');
  // Stays "error" unless the action returns, so `finally` reports a throw correctly while the
  // error passes on to the caller.
  let outcome: 'success' | 'error' = 'error';
  try {
    const result = action();
    outcome = 'success';
    return result;
  } finally {
    report('end', outcome);
  }
}

function quietly(action: () => unknown): unknown {
  try {
    return action();
  } catch {
    return undefined;
  }
}
