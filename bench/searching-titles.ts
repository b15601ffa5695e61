import { addAccount, endTestHost, films, startTestHost } from './library-data.ts';
import type { TestHost } from './library-data.ts';
import type { Measurement } from './measurement.ts';

export const measurement: Measurement<TestHost> = {
  name: 'Searching 300,000 titles for one that nearly none has',
  async setUp() {
    const host = await startTestHost();
    for (const number of [0, 1, 2]) {
      await addAccount(host, `account ${number}`);
      const titles = films(100_000, number * 100_000 + 1);
      await host.threads.ask('dbSaveContent', `account ${number}`, titles, 'movie');
    }
    return host;
  },
  // A frequent one is found sooner: the search ends with the page.
  run: ({ threads }) =>
    threads.ask('dbGlobalSearch', 'xq3', ['live', 'movie', 'series'], true, undefined, {
      limit: 101,
      offset: 0,
    }),
  limit: { milliseconds: 50 },
  tearDown: endTestHost,
};
