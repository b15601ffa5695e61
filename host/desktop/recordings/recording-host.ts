import { TestRecorder } from './test-recorder.ts';

// A program for tests: records a channel until it is killed, and tells its parent how far it is.

const [folder, url] = process.argv.slice(2);
const recorder = await TestRecorder.open(folder);
await recorder.record(url, folder);
setInterval(() => process.send?.(recorder.session?.positionSeconds ?? 0), 100);
