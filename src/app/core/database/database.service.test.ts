/*
 * Checks how the database service answers when the host is absent, fails, refuses or cancels, and
 * how events of a long operation reach its caller. The cases swap in small host objects holding
 * just the operations they need, and a spy on the console's error output tells logged failures
 * from silent ones.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DbOperationEvent } from '~common/bridge/bridge-records';
import { DatabaseService } from './database.service';
import { standInHost } from '../../../testing/desktop-host';

const host = (operations: object): void => void standInHost(operations);
/**
 * Only the name marks a cancellation; the message plays no part.
 */
const aborted = Object.assign(new Error('cancelled'), { name: 'AbortError' });
/**
 * One instance serves all cases, because it looks up the bridge at every call and so notices each
 * new host.
 */
const database = new DatabaseService();
const PAGE = { offset: 0, limit: 9 };
const log = vi.spyOn(console, 'error').mockReturnValue();

beforeEach(() => void log.mockClear());

describe('without an answer from the host', () => {
  const fail = (): Promise<never> => Promise.reject(new Error('disk'));
  // Named by host operation, not by service method: the import status, for example, is read
  // through dbGetAppState.
  const failing = {
    dbIsFavorite: fail,
    dbGetFavorites: fail,
    dbGetContentByXtreamId: fail,
    dbGetAppState: fail,
    dbSearchContent: fail,
    dbGetCategories: fail,
    dbAddFavorite: fail,
  };

  it.each<[string, () => Promise<unknown>, unknown]>([
    ['isFavorite', () => database.isFavorite(1, 'list'), false],
    ['getFavorites', () => database.getFavorites('list'), []],
    ['getContentByXtreamId', () => database.getContentByXtreamId(1, 'list'), null],
    ['getXtreamImportStatus', () => database.getXtreamImportStatus('list', 'live'), 'idle'],
  ])('%s has a substitute', async (_, ask, expected) => {
    expect(await ask()).toEqual(expected);
    // A missing operation gives the substitute quietly; only a failed one is logged, once.
    expect(log).not.toHaveBeenCalled();
    host(failing);
    expect(await ask()).toEqual(expected);
    expect(log).toHaveBeenCalledOnce();
  });

  it.each<[string, () => Promise<unknown>]>([
    ['searchXtreamContent', () => database.searchXtreamContent('list', 'x', [], false, PAGE)],
    ['getXtreamCategories', () => database.getXtreamCategories('list', 'live')],
    ['addToFavorites', () => database.addToFavorites(1, 'list')],
  ])('%s rejects', async (_, ask) => {
    // These methods pass no substitute, so the caller gets the error, first for the missing
    // operation and then the host's own.
    await expect(ask()).rejects.toThrow('no desktop database');
    host(failing);
    await expect(ask()).rejects.toThrow('disk');
  });
});

it('takes a refusal for a failure', async () => {
  // The promise resolves, so only the success flag tells that the host did not comply.
  const refuse = (): Promise<object> => Promise.resolve({ success: false, error: 'read only' });
  host({ dbSetAppState: refuse, dbGetCategories: refuse });
  // The same refusal is turned into false here, where a substitute exists, and into a rejection
  // with the host's text below.
  expect(await database.setAppState('key', 'text')).toBe(false);
  await expect(database.getXtreamCategories('a', 'live')).rejects.toThrow('read only');
});

it('sends only metadata worth keeping', async () => {
  const dbSetContentMetadataIfMissing = vi.fn().mockResolvedValue({ success: true });
  host({ dbSetContentMetadataIfMissing });
  // Neither a zero id nor a blank title is kept, so nothing is left to send and the answer is true
  // without a call to the host.
  expect(await database.setContentMetadataIfMissing(1, { tmdbId: 0, originalTitle: ' ' })).toBe(true);
  // The year 1066 is dropped while the id stays, which leaves one recorded call holding the id
  // alone.
  expect(await database.setContentMetadataIfMissing(1, { tmdbId: 7, releaseYear: 1066 })).toBe(true);
  expect(dbSetContentMetadataIfMissing.mock.calls).toEqual([[1, { tmdbId: 7 }]]);
});

describe('a long operation', () => {
  // Shared by the cases below; its size shows whether an operation has unsubscribed.
  const listeners = new Set<(event: DbOperationEvent) => void>();
  const report = (event: Partial<DbOperationEvent>): void =>
    listeners.forEach((listener) => listener({ operation: 'save-content', ...event } as DbOperationEvent));
  const onDbOperationEvent = (listener: (event: DbOperationEvent) => void): (() => void) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  };

  it('reports its own progress until it ends', async () => {
    const dbDeletePlaylist = async (_id: string, operationId: string): Promise<object> => {
      report({ operationId, status: 'progress', increment: 500 });
      // Carries a foreign operation id and must not reach the caller, so two of the three events
      // remain.
      report({ operationId: 'other', status: 'progress', increment: 7 });
      report({ operationId, status: 'completed' });
      return { success: true };
    };
    host({ onDbOperationEvent, dbDeletePlaylist });
    const onEvent = vi.fn<(event: DbOperationEvent) => void>();
    expect(await database.deletePlaylist('list', { onEvent })).toBe(true);
    expect(onEvent.mock.calls.map(([{ status }]) => status)).toEqual(['progress', 'completed']);
    expect(listeners.size).toBe(0);
  });

  it('that is cancelled is no failure to log', async () => {
    // The rejection becomes false before the operation settles, and its listener is removed all
    // the same.
    const cancelled = (): Promise<never> => Promise.reject(aborted);
    host({ onDbOperationEvent, dbDeletePlaylist: cancelled });
    expect(await database.deletePlaylist('list')).toBe(false);
    expect(log).not.toHaveBeenCalled();
    expect(listeners.size).toBe(0);
  });
});
