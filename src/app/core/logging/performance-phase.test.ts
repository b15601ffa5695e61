/*
 * Installs a hook on the global object and checks the records that measurePhase gives it, and that
 * errors of the measuring stay apart from those of the action.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { measurePhase, PERFORMANCE_PHASES } from './performance-phase';

/**
 * Symbol.for looks in a registry shared by the whole program, so this is the same symbol that the
 * module uses, without an export.
 */
const HOOK = Symbol.for('tivox.renderer.performance-phase-hook.v1');
const globals = globalThis as { [HOOK]?: unknown };

describe('measurePhase', () => {
  const phase = PERFORMANCE_PHASES.XTREAM_PUBLISH_LIVE;
  afterEach(() => delete globals[HOOK]);

  it('reports start and end under one id', () => {
    const hook = vi.fn();
    globals[HOOK] = hook;
    expect(
      measurePhase(
        phase,
        () => 'done',
        () => 3,
      ),
    ).toBe('done');
    const [start, end] = hook.mock.calls.map(([record]) => record);
    expect(start).toMatchObject({ schemaVersion: 1, boundary: 'start', phase, metadata: { items: 3 } });
    expect(end).toMatchObject({ boundary: 'end', outcome: 'success', phaseId: start.phaseId });
    expect(start).not.toHaveProperty('outcome');
  });

  it('passes a failure of the action on, and none of the hook or the count', () => {
    // Throws at the start record too, so the action's own error only arrives if that failure is
    // swallowed.
    const hook = vi.fn(() => {
      throw new Error('hook');
    });
    globals[HOOK] = hook;
    const count = (): number => {
      throw new Error('count');
    };
    const fail = (): never => {
      throw new Error('action');
    };
    expect(() => measurePhase(phase, fail, count)).toThrow('action');
    expect(hook).toHaveBeenLastCalledWith(expect.objectContaining({ boundary: 'end', outcome: 'error' }));
  });
});
