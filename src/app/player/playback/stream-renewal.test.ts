import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { FreshStreams, STREAM_RENEWAL } from './stream-renewal';

const streamOf = (number: number) => ({ streamUrl: `http://tv.example/${number}.ts`, title: '' });

it('gives every opening an address of its own, also in another player', async () => {
  let count = 1;
  const useValue = async () => streamOf(++count);
  TestBed.configureTestingModule({ providers: [{ provide: STREAM_RENEWAL, useValue }] });
  const [first, second] = TestBed.runInInjectionContext(() => [new FreshStreams(), new FreshStreams()]);
  const playback = streamOf(1);
  expect([await first.take(playback), await first.take(playback), await second.take(playback)]).toEqual(
    [1, 2, 3].map(streamOf),
  );
});

it('leaves addresses that last as they are', async () => {
  const streams = TestBed.runInInjectionContext(() => new FreshStreams());
  const playback = streamOf(1);
  await streams.take(playback);
  expect(await streams.take(playback)).toBe(playback);
});
