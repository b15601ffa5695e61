/*
 * Runs CollectionPreviews against mocked services under fake timers to check when it asks portals
 * for programmes. One signal holds the channels in sight; the show helper sets it, lets Angular
 * pass the change on, and moves the clock. The mocks record their calls, and the expectations read
 * which channels were asked about after each stretch of time.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { StreamResolver } from '../resolver/stream-resolver.service';
import { CollectionPreviews } from './collection-previews';

const channelsOf = (playlistId: string): UnifiedCollectionItem[] =>
  Array.from({ length: 100 }, (_, index) => ({
    ...{ uid: `${playlistId} ${index}`, playlistId, playlistName: playlistId, name: `${index}` },
    ...{ sourceType: 'stalker', contentType: 'live' },
  }));
const [home, silent] = ['home', 'silent'].map(channelsOf);

/**
 * Knows no programme for any channel, so the channels asked about are left to their portals.
 */
const loadImportedPrograms = vi.fn(async (items: readonly UnifiedCollectionItem[]) => {
  return new Map(items.map(({ uid }) => [uid, null]));
});
/**
 * Requests to the silent portal stay pending for good, those to home answer at once with a
 * programme named after the uid.
 */
const loadPortalProgram = vi.fn((item: UnifiedCollectionItem) =>
  item.playlistId === 'silent' ? new Promise(() => undefined) : Promise.resolve(programNow(item.uid)),
);
const programNow = (title: string) => ({
  title,
  start: new Date(Date.now() - 60_000).toISOString(),
  stop: new Date(Date.now() + 3_600_000).toISOString(),
});
const asked = (): string[] => loadPortalProgram.mock.calls.map(([{ uid }]) => uid);

beforeEach(() => {
  // Comes before the service is created, so that its timers and the programme times run on the
  // same fake clock.
  vi.useFakeTimers();
  vi.clearAllMocks();
  TestBed.configureTestingModule({
    providers: [
      CollectionPreviews,
      { provide: RuntimeService, useValue: { supportsEpg: true } },
      { provide: EpgService, useValue: { changes: signal(0) } },
      { provide: SettingsStore, useValue: { resolvedEpgOffsetMinutes: signal(0) } },
      {
        provide: StreamResolver,
        useValue: {
          ...{ loadImportedPrograms, loadPortalProgram, hasPortalGuide: () => true },
          keepGuidesUpToDate: () => undefined,
          loadGuideLogos: async () => new Map(),
        },
      },
    ],
  });
});
afterEach(() => {
  // Ends the service's repeating timer while the fake clock is still in place.
  TestBed.resetTestingModule();
  vi.useRealTimers();
});

it('asks portals about the channels in sight alone, each portal for itself, and again when a programme is over', async () => {
  const inSight = signal<readonly UnifiedCollectionItem[]>([]);
  const previews = TestBed.inject(CollectionPreviews);
  TestBed.runInInjectionContext(() => previews.follow(inSight));
  const show = async (items: readonly UnifiedCollectionItem[], milliseconds: number): Promise<void> => {
    inSight.set(items);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(milliseconds);
  };

  // Scrolled past.
  for (let first = 0; first < 50; first += 10) await show(home.slice(first, first + 10), 100);
  expect(loadImportedPrograms).not.toHaveBeenCalled();

  // Only two of the five silent channels get asked, as neither request ends, yet all three of home
  // get their turn.
  await show([...silent.slice(0, 5), ...home.slice(50, 53)], 3000);
  expect(asked().filter((uid) => uid.startsWith('home'))).toEqual(['home 50', 'home 51', 'home 52']);
  expect(asked().filter((uid) => uid.startsWith('silent'))).toHaveLength(2);
  expect(previews.programOf(home[51])?.title).toBe('home 51');

  loadPortalProgram.mockClear();
  await show(home.slice(50, 53), 1_800_000);
  expect(asked()).toEqual([]);
  // The programmes last 3,600,000 ms; after 1,800,000 they still run, after 3,800,000 they are
  // over.
  await show(home.slice(50, 53), 2_000_000);
  expect(new Set(asked())).toEqual(new Set(['home 50', 'home 51', 'home 52']));
});
