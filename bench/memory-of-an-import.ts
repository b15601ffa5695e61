import { fork } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { endGuideHost, importGuide, startGuideHost } from './guide-data.ts';
import type { Measurement } from './measurement.ts';

export const measurement: Measurement = {
  name: 'The memory of a host that imports a guide of 200,000 programmes',
  setUp: () => undefined,
  async run() {
    const [bytes] = (await once(fork(import.meta.filename), 'message')) as [number];
    return bytes / 1e6;
  },
  limit: { megabytes: 400 },
};

/** On Linux, `maxRSS` begins with what the process had that started this one. */
function peakMemory(): number {
  const status = '/proc/self/status';
  const peak = existsSync(status) && /VmHWM:\s+(\d+)/.exec(readFileSync(status, 'utf8'))?.[1];
  return (peak ? Number(peak) : process.resourceUsage().maxRSS) * 1024;
}

/** In a process of its own, this file is that host. */
if (process.send) {
  const host = await startGuideHost();
  await importGuide(host);
  await importGuide(host);
  process.send(peakMemory());
  await endGuideHost(host);
}
