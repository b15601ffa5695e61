/*
 * Checks that stepping follows the list as it was when the user chose from it, while the history
 * behind it keeps changing its order. A fake channel records what is played and moves it to the
 * top, as a history does. The steps then cover the wrap at the end, removed rows and radio
 * stations among channels.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { RuntimeService } from '~/core/bridge/runtime.service';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { CollectionChannel } from './collection-channel';
import { CollectionChannelSwitch } from './collection-channel-switch';
import { CollectionProgrammes } from './collection-programmes';

/**
 * The switch needs just the uid of these items, and the radio mark to tell the kinds apart.
 */
const [one, two, three, four] = ['1', '2', '3', '4'].map((uid) => ({ uid }) as UnifiedCollectionItem);
const [jazz, talk] = ['jazz', 'talk'].map((uid) => ({ uid, radio: 'true' }) as UnifiedCollectionItem);

it('goes through the list in which a channel was chosen', () => {
  const playing = signal<UnifiedCollectionItem | null>(null);
  const history = signal([one, jazz, two, three, talk, four]);
  // What plays moves to the top.
  const play = vi.fn((item: UnifiedCollectionItem) => {
    playing.set(item);
    history.update((items) => [item, ...items.filter((other) => other !== item)]);
  });
  TestBed.configureTestingModule({
    providers: [
      CollectionChannelSwitch,
      { provide: RuntimeService, useValue: {} },
      { provide: CollectionProgrammes, useValue: {} },
      {
        provide: CollectionChannel,
        useValue: { play, channel: playing, uid: () => playing()?.uid ?? null },
      },
    ],
  });
  const switcher = TestBed.inject(CollectionChannelSwitch);
  switcher.follow(history, history);
  switcher.choose(one, history());
  // From 1 the way goes over 2, 3 and 4 and back to 1, past both stations. By the live history,
  // the first step from 2 would not have led to 3 but back to 1.
  for (let step = 0; step < 4; step++) switcher.step('down');
  const uids = () => play.mock.calls.map(([{ uid }]) => uid).join(' ');
  expect(uids()).toBe('1 2 3 4 1');
  // The list of the choice still names 2, but rows that the history no longer has are left out, so
  // 3 follows 1.
  history.update((items) => items.filter((item) => item !== two));
  switcher.step('down');
  expect(uids()).toBe('1 2 3 4 1 3');
  switcher.choose(jazz, history());
  switcher.step('down');
  switcher.step('down');
  expect(uids()).toMatch(/ jazz talk jazz$/);
  // It plays on when the user removes it, and the way goes on from its place.
  switcher.choose(one, history());
  // The list of this choice was jazz, talk, 3, 1, 4. The removed 1 still plays and keeps its place
  // there, so the next is 4.
  history.update((items) => items.filter((item) => item !== one));
  switcher.step('down');
  expect(uids()).toMatch(/ 1 4$/);
});
