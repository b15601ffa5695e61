// Measures what must stay fast, and fails when something takes too long.
//   npm run bench            everything
//   npm run bench -- NAME    what has NAME in its name or its file's name
import { readdirSync } from 'node:fs';
import type { Measurement } from './measurement.ts';

/**
 * The lowest of five figures counts, so a single round slowed by other work on the machine does
 * not fail a measurement.
 */
const ROUNDS = 5;

async function measure({ name, run, answersTime, limit }: Measurement, input: unknown): Promise<boolean> {
  // The work's own result is the figure when it answers a time or when the limit is in megabytes
  // or percent. Otherwise its result is dropped and the clock decides.
  const figureOf = async (work: (input: unknown) => unknown): Promise<number> =>
    answersTime || 'megabytes' in limit || 'percent' in limit
      ? Number(await work(input))
      : time(() => work(input));
  let ours = Infinity;
  let reference = Infinity;
  for (let round = 0; round < ROUNDS; round++) {
    // The reference runs in each round right before the measured work, so a slow phase of the
    // machine tends to burden both.
    if ('times' in limit) reference = Math.min(reference, await figureOf(limit.reference));
    ours = Math.min(ours, await figureOf(run));
  }
  if ('milliseconds' in limit) {
    return report(name, ours <= limit.milliseconds, `${ms(ours)}, at most ${ms(limit.milliseconds)}`);
  }
  if ('megabytes' in limit) {
    return report(name, ours <= limit.megabytes, `${ours.toFixed(0)} MB, at most ${limit.megabytes} MB`);
  }
  if ('percent' in limit) {
    return report(name, ours <= limit.percent, `${ours.toFixed(1)} %, at most ${limit.percent} %`);
  }
  // The two lowest figures may come from different rounds. 300 ms against 200 ms gives 1.5 times,
  // which passes a limit of 2.
  const times = ours / reference;
  const figures = `${ms(ours)}, reference ${ms(reference)}: ${times.toFixed(1)} times, at most ${limit.times}`;
  return report(name, times <= limit.times, figures);
}

async function time(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

function ms(milliseconds: number): string {
  return `${milliseconds.toFixed(milliseconds < 10 ? 1 : 0)} ms`;
}

function report(name: string, passed: boolean, figures: string): boolean {
  console.log(`${passed ? 'ok      ' : 'TOO SLOW'}  ${name}: ${figures}`);
  return passed;
}

const wanted = process.argv.slice(2).map((word) => word.toLowerCase());
let measured = 0;
for (const file of readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' }).sort()) {
  if (!file.endsWith('.ts') || file === 'run.ts') continue;
  // A module that exports no `measurement` yields an empty list here, so helpers can lie in the
  // same folder.
  const { measurement = [] } = (await import(`./${file}`)) as { measurement?: Measurement | Measurement[] };
  const chosen = [measurement].flat().filter(({ name }) => {
    const names = `${file} ${name}`.toLowerCase();
    return wanted.length === 0 || wanted.some((word) => names.includes(word));
  });
  // Measurements of a file that name the very same `setUp` function share one input. They run one
  // after another on it, so each must leave it usable for the next.
  for (const [setUp, group] of Map.groupBy(chosen, (one) => one.setUp)) {
    const input = await setUp();
    try {
      for (const one of group) if (!(await measure(one, input))) process.exitCode = 1;
    } finally {
      // Runs even when a measurement throws. The first one's `tearDown` serves the whole group, so
      // those that share `setUp` need the same one.
      await group[0].tearDown?.(input);
    }
  }
  measured += chosen.length;
}
// A mistyped name would otherwise end as a success without having measured anything.
if (measured === 0) {
  console.error(`Nothing to measure is called ${wanted.join(' or ')}.`);
  process.exitCode = 1;
}
