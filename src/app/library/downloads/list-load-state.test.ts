/*
 * Drives the loader with promises that the test settles by hand, so the state can be looked at
 * between one request and the next.
 */
import { ListLoadState } from './list-load-state';

it('answers all who ask during a request with one more', async () => {
  const state = new ListLoadState();
  const requests: PromiseWithResolvers<void>[] = [];
  const load = (): Promise<void> => {
    requests.push(Promise.withResolvers<void>());
    return requests.at(-1)!.promise;
  };
  const log: string[] = [];
  const ask = (name: string): Promise<unknown> => state.run(load).then(() => log.push(name));
  const all = Promise.all([ask('a'), ask('b'), ask('c')]);
  expect(requests).toHaveLength(1);

  // This failure answers only a; b and c share the second request, whose start keeps isLoading
  // true while hasLoaded is already set.
  requests[0].reject(new Error('no'));
  await vi.waitFor(() => expect(requests).toHaveLength(2));
  expect(log).toEqual(['a']);
  expect([state.isLoading(), state.hasLoaded(), state.hasAuthoritativeList()]).toEqual([true, true, false]);

  requests[1].resolve();
  await all;
  expect(log).toEqual(['a', 'b', 'c']);
  expect([state.isLoading(), state.hasAuthoritativeList()]).toEqual([false, true]);
});
