/*
 * Measures how long a page may have to wait for the host while a guide is being imported. One host
 * holds both a library and a guide; the run imports the guide once more and meanwhile puts the
 * questions of both kinds in rounds, keeping the slowest time. That time is what run returns, and
 * answersTime makes it count instead of the length of the whole import.
 */
import { channelId, endGuideHost, importGuide, startGuideHost } from './guide-data.ts';
import type { GuideHost } from './guide-data.ts';
import type { Measurement } from './measurement.ts';
import { questions as libraryQuestions, measurement as whileSaving } from './reading-while-saving.ts';
import type { Input as LibraryHost } from './reading-while-saving.ts';

type Input = GuideHost & LibraryHost;

const HOUR = 3_600_000;

/** What pages ask of the guide and its sources; each takes less than 50 ms when nothing else runs. */
function guideQuestions({ threads, guides, source }: Input): (() => Promise<unknown>)[] {
  // The ids come from the same function that wrote the guide, so these are the first 500 of its
  // 2,000 channels.
  const channels = Array.from({ length: 500 }, (_, at) => channelId(at + 1));
  const { operations } = guides;
  // The guide begins a day before the current hour and covers 100 hours, so the windows of 6 and
  // 24 hours from now lie within it.
  const fromMs = Date.now();
  return [
    () => threads.ask('getChannelPrograms', channels[0]),
    () => threads.ask('getCurrentProgramsBatch', channels),
    () => threads.ask('getEpgChannelMetadata', channels),
    () =>
      threads.ask('getEpgProgramsForChannels', {
        channelIds: channels.slice(0, 100),
        fromMs,
        toMs: fromMs + 6 * HOUR,
      }),
    () => threads.ask('getEpgProgramCoverage', { channelIds: channels, fromMs, toMs: fromMs + 24 * HOUR }),
    () => threads.ask('searchEpgPrograms', 'islands', 20),
    () => threads.ask('searchEpgChannels', 'channel 77'),
    () => threads.ask('dbSetAppState', 'key', channels[0]),
    () => operations.checkEpgFreshness([source], 12),
    () => operations.clearEpgDataForSource('http://guides.example.com/none.xml'),
  ];
}

/**
 * Asks one question at a time, so that no time includes waiting for another question of this loop.
 * The flag is looked at between rounds, so the last round may still run after the import has
 * ended.
 */
async function slowestAnswer(input: Input): Promise<number> {
  let isImporting = true;
  const importing = importGuide(input).finally(() => (isImporting = false));
  let slowest = 0;
  while (isImporting) {
    for (const ask of [...guideQuestions(input), ...libraryQuestions(input)]) {
      const start = performance.now();
      await ask();
      slowest = Math.max(slowest, performance.now() - start);
    }
  }
  await importing;
  return slowest;
}

export const measurement: Measurement<Input> = {
  name: 'The slowest answer of the host while it imports a guide of 200,000 programmes',
  // startGuideHost adds the guide to the library's own host, so both kinds of questions go to the
  // same threads. The import here gives them something to find, and makes the measured import meet
  // a guide already stored for the same address.
  async setUp() {
    const library = (await whileSaving.setUp()) as LibraryHost;
    const host: Input = { ...library, ...(await startGuideHost(library)) };
    await importGuide(host);
    return host;
  },
  run: slowestAnswer,
  answersTime: true,
  limit: { milliseconds: 100 },
  tearDown: endGuideHost,
};
