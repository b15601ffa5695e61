import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { openLivePage } from './live-page-fixture';

it('plays what was chosen last, and lets it play on when it is chosen again', async () => {
  const { live, lists, links, address } = await openLivePage();
  const [first, second] = lists.shown();
  await Promise.all([live.play(first), live.play(second)]);
  expect(address()).toBe('2?link=2');
  const request = live.request();
  await live.play(second);
  expect([address(), links.length]).toEqual(['2?link=2', 2]);
  expect(live.request()).not.toBe(request);
  // Addresses are good once.
  expect((await live.renew()).streamUrl).toContain('2?link=3');
});

it('says why a channel does not play, stays there, and asks again when it is chosen again', async () => {
  const { live, lists, refusals, address } = await openLivePage();
  const [channel] = lists.shown();
  refusals.set('1', { js: { cmd: '', error: 'nothing_to_play' } });
  await live.play(channel);
  expect([live.failure()?.key, live.channel()]).toEqual(['PORTALS.CONTENT_NOT_AVAILABLE', channel]);
  refusals.set('1', { js: { cmd: '', error: 'limit' } });
  await live.play(channel);
  expect(live.failure()?.key).toBe('PORTALS.STREAM_LIMIT');
  refusals.clear();
  await live.play(channel);
  expect([live.failure(), address()]).toEqual([null, '1?link=3']);
});

it('ends with the lock and with the section', async () => {
  const { live, lists, lockedIds, store } = await openLivePage();
  await live.play(lists.shown()[0]);
  lockedIds.set(['20']);
  expect(live.channel()?.id).toBe('1');
  lockedIds.set(['10']);
  expect([live.channel(), live.playback()]).toEqual([null, null]);
  TestBed.tick();
  lockedIds.set([]);
  expect(live.channel()).toBeNull();
  await live.play(lists.shown()[0]);
  store.selectSection('radio', null);
  expect(live.channel()).toBeNull();
});
