/*
 * Drives the service through a storage made of two functions, so each test decides when reading
 * ends and whether reading or writing fails. Results are read back as ids from the service's
 * signal.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { KeyValueStorage } from '~/core/storage/key-value-storage';
import { RecentCommandsService } from './recent-commands.service';

/**
 * The storage has to be provided before the service is injected, because the service starts
 * reading as soon as it is created.
 */
function start(get: KeyValueStorage['get'], set = vi.fn<KeyValueStorage['set']>(async () => undefined)) {
  TestBed.configureTestingModule({ providers: [{ provide: KeyValueStorage, useValue: { get, set } }] });
  const service = TestBed.inject(RecentCommandsService);
  return { service, set, ids: () => service.entries().map(({ id }) => id) };
}

const stored = (...ids: string[]) => ids.map((id) => ({ id, usedAt: 1 }));

it('a command used before the stored list arrives is added to it', async () => {
  // Held open until after the call of record, which therefore has to wait for the list.
  const reading = Promise.withResolvers<unknown>();
  const { service, set, ids } = start(() => reading.promise);
  const recording = service.record('c');
  // The two malformed items are dropped, which leaves six, and the limit of 5 cuts off f. Then c
  // moves from third place to the front.
  reading.resolve([...stored('a', 'b'), { id: 'broken' }, null, ...stored('c', 'd', 'e', 'f')]);
  await recording;
  expect(ids()).toEqual(['c', 'a', 'b', 'd', 'e']);

  await service.record('new');
  expect(ids()).toEqual(['new', 'c', 'a', 'b', 'd']);
  expect(set).toHaveBeenLastCalledWith('recent-commands', service.entries());
});

it.each([
  ['that is no list', async () => ({ 0: { id: 'a', usedAt: 1 } })],
  ['that is unreadable', () => Promise.reject(new Error('blocked'))],
])('a stored value %s does not keep commands from being remembered', async (_what, read) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { service, ids } = start(
    read,
    vi.fn(() => Promise.reject(new Error('full'))),
  );
  await service.record('a');
  // An empty id returns before the list is touched, so the one from before stays alone.
  await service.record('');
  expect(ids()).toEqual(['a']);
});
