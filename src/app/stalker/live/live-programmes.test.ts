import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { openLivePage } from './live-page-fixture';
import { StalkerLiveProgrammes } from './live-programmes';

const runtime = { provide: RuntimeService, useValue: { supportsEpg: true } };

afterEach(() => void vi.useRealTimers());

it('knows what is on also when the programmes that the portal gave first are over', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const { live, lists } = await openLivePage([runtime]);
  const programmes = TestBed.inject(StalkerLiveProgrammes);
  await live.play(lists.shown()[0]);
  const programAfter = async (minutes: number): Promise<string | undefined> => {
    for (let step = 0; step < 3; step++) {
      await vi.advanceTimersByTimeAsync((minutes * 60_000) / 3);
      TestBed.tick();
    }
    await vi.advanceTimersByTimeAsync(100);
    return programmes.playing()?.start;
  };
  const first = await programAfter(1);
  expect(first).toBeDefined();
  const second = await programAfter(12);
  expect(second).toBeDefined();
  expect(second).not.toBe(first);
});

it('says that the portal did not answer, until it does', async () => {
  const { live, lists, portal } = await openLivePage([runtime]);
  const { interrupt } = portal;
  portal.interrupt = (request) =>
    request.params['action'] === 'get_short_epg' ? new Error('No connection') : interrupt(request);
  const programmes = TestBed.inject(StalkerLiveProgrammes);
  await live.play(lists.shown()[0]);
  await programmes.load();
  expect(programmes.guide()).toMatchObject({ emptyReason: 'error', loading: false });
  portal.interrupt = interrupt;
  await programmes.load();
  expect(programmes.guide()).toMatchObject({ emptyReason: 'none', programs: [{ title: 'Film 1' }] });
});
