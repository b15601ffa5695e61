import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { HostThread } from '../threads/host-thread.ts';
import { testGuide } from './test-guide.ts';

// A program for tests: imports the same guide again and again until it is killed. Every title says by which
// import it came; the number of each finished one is sent to the parent.

const [folder, first] = process.argv.slice(2);
const source = join(folder, 'guide.xml');
const thread = new HostThread(new URL('./guide-import-worker.ts', import.meta.url), {
  workerData: { folder },
});

for (let number = Number(first); ; number++) {
  writeFileSync(source, testGuide({ channels: 100, programs: 300, title: `Import ${number}` }));
  await thread.call('import', { source, path: source });
  process.send?.(number);
  await thread.call('removeUnusedRows');
}
