import { afterEach, expect, it, vi } from 'vitest';
import type { SectionRequest } from './catalogue-reading';
import { MemoryCatalogue } from './memory-catalogue';

/** Answers when the test says so. */
class ListWorker {
  /**
   * In the order of creation, which is how the test reaches the worker of a certain load.
   */
  static readonly all: ListWorker[] = [];
  onmessage?: (event: { data: unknown }) => void;
  request?: SectionRequest;
  readonly terminate = vi.fn();

  constructor() {
    ListWorker.all.push(this);
  }

  postMessage(request: SectionRequest): void {
    this.request = request;
  }

  send(title: string): void {
    this.onmessage?.({ data: { titles: [{ type: 'movie', xtream_id: 1, title }], total: 1 } });
    this.onmessage?.({ data: 'end' });
  }
}

afterEach(() => vi.unstubAllGlobals());

it('keeps lists for the account that they came from, also when they come late', async () => {
  vi.stubGlobal('Worker', ListWorker);
  const catalogue = new MemoryCatalogue();
  const accounts = ['old', 'new'].map((name) => ({
    ...{ serverUrl: `http://${name}.example`, username: 'u', password: 'p' },
  }));
  const titles = (): (string | undefined)[] =>
    accounts.map((account) => catalogue.get('a', 'vod', account)?.titles[0].title);
  const [before, after] = accounts;

  const first = catalogue.load('a', 'vod', before);
  // The same request joins the running load and starts no second worker.
  expect(catalogue.load('a', 'vod', before)).toBe(first);
  ListWorker.all[0].send('Old');
  await first;
  expect(titles()).toEqual(['Old', undefined]);

  const late = catalogue.load('a', 'vod', before);
  const wanted = catalogue.load('a', 'vod', after);
  // Worker 2 belongs to the new account and ends first. Worker 1 answers after it and must not
  // replace its list.
  ListWorker.all[2].send('New');
  await wanted;
  ListWorker.all[1].send('Old');
  await late;
  expect(titles()).toEqual([undefined, 'New']);
});
