/*
 * Checks that a playback with a portal link goes out unchanged once and is renewed after that,
 * whichever player takes it.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { FreshStreams, STREAM_RENEWAL } from './stream-renewal';

const streamOf = (number: number, portalLink?: { cmd: string }) => ({
  streamUrl: `http://tv.example/${number}.ts`,
  title: '',
  portalLink,
});
const link = { cmd: 'ch/1' };

it('gives every opening an address of its own, also in another player', async () => {
  let count = 1;
  const useValue = async () => streamOf(++count, link);
  TestBed.configureTestingModule({ providers: [{ provide: STREAM_RENEWAL, useValue }] });
  const [first, second] = TestBed.runInInjectionContext(() => [new FreshStreams(), new FreshStreams()]);
  const playback = streamOf(1, link);
  // The first `take` returns address 1 itself. The set of opened playbacks is shared by the
  // module, so the second player gets 3, not 1.
  expect([await first.take(playback), await first.take(playback), await second.take(playback)]).toEqual(
    [1, 2, 3].map((number) => streamOf(number, link)),
  );
  // Without a portal link the same object comes back every time.
  const lasting = streamOf(9);
  await first.take(lasting);
  expect([await second.take(lasting), first.isRenewable(lasting)]).toEqual([lasting, false]);
});
