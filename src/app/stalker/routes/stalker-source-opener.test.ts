import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import type { ContentPlace } from '~common/content-place';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerSourceOpener } from './stalker-source-opener.service';

it('stays logged in as long as somebody looks at the portal or watches something of it', async () => {
  setUpStalkerClient({ _id: 'a', portalUrl: PORTAL, macAddress: '00:1A:79:00:00:01' });
  const place: ContentPlace = { source: 'stalker', playlistId: 'a', types: ['vod'] };
  const runningSessions = signal([{ place }]);
  TestBed.overrideProvider(ExternalPlaybackService, { useValue: { runningSessions } });
  const opener = TestBed.inject(StalkerSourceOpener);
  const store = TestBed.inject(StalkerStore);
  await opener.open('a');
  TestBed.tick();
  expect(store.playlistId()).toBe('a');

  opener.leave();
  TestBed.tick();
  expect(store.playlistId()).toBe('a');
  runningSessions.set([]);
  TestBed.tick();
  expect(store.playlistId()).toBeNull();
});
