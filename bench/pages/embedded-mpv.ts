/*
 * Measures mpv as a player within the page: the pictures it drops, the time it costs the page's
 * thread, and how long a change of channel takes. A local server streams an endless scene, and the
 * page for development plays it. The page keeps the newest state of the player in window.session,
 * which the functions here wait for and read. All measurements use the same setUp and so share one
 * visit, with the player running on from one to the next.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';
import type { EmbeddedMpvSession } from '../../common/players/player-records.ts';
import { endlessScene } from '../../demo/streams/loops.ts';
import type { Measurement } from '../measurement.ts';
import { pageWork } from './page-work.ts';
import { visitDesktop, type Visit } from './visit.ts';

const SECONDS = 10;
/**
 * 500 pictures in ten seconds, so the limit of 2 percent allows 10 dropped ones.
 */
const PICTURES = SECONDS * 50;
/** In each of five rounds. */
const CHANGES = 10;

interface Watching extends Visit {
  provider: Server;
}

/** The newest state of the player, which the page collects. */
declare global {
  interface Window {
    session?: EmbeddedMpvSession;
  }
}

/** Watches a channel of 1280x720 with 50 pictures a second. */
async function watch(): Promise<Watching> {
  // Each connection gets an endless scene of its own, so a player that is left behind shows up as
  // a second connection.
  const provider = createServer((_, response) => {
    Readable.from(endlessScene('smooth')).pipe(response);
  });
  await once(provider.listen(0, '127.0.0.1'), 'listening');
  const visit = await visitDesktop();
  const src = `http://127.0.0.1:${(provider.address() as AddressInfo).port}/smooth.ts`;
  const query = new URLSearchParams({ src, engine: 'embedded-mpv' });
  await visit.page.goto(`${new URL(visit.page.url()).origin}/dev/player?${query}`);
  // Has to come after goto, because loading a page starts with a new window, and before playing,
  // which reads what is collected here.
  await visit.page.evaluate(() =>
    window.tivoxDesktop.onEmbeddedMpvSessionUpdate((session) => (window.session = session)),
  );
  await playing(visit);
  // The controls go away, and mpv has settled.
  await pause(5000);
  return { ...visit, provider };
}

/**
 * Waits for a session that plays and is not the one named before. Without that name, any playing
 * session will do.
 */
async function playing({ page }: Visit, before?: string): Promise<void> {
  await page.waitForFunction(
    (last) => window.session?.status === 'playing' && window.session.id !== last,
    before,
  );
}

/**
 * Without statistics the answer is NaN, which carries through the subtraction, so that missing
 * numbers do not look like 0 dropped pictures.
 */
const droppedPictures = ({ page }: Visit): Promise<number> =>
  page.evaluate(() => window.session?.stats?.droppedFrames ?? NaN);

/** Answers how long one change takes, in milliseconds. */
async function changeChannels(visit: Watching): Promise<number> {
  const { page, provider } = visit;
  const start = performance.now();
  for (let change = 0; change < CHANGES; change++) {
    // Read before the click: the old session may still say that it plays, and only a different id
    // shows that the new one does.
    const id = await page.evaluate(() => window.session?.id);
    await page.locator('[name=again]').click();
    await playing(visit, id);
  }
  // Stops here, so that the checks for leftovers do not count.
  const time = performance.now() - start;
  // getConnections needs its server as this, which promisify alone would lose.
  const connections = await promisify(provider.getConnections.bind(provider))();
  const processes = countPlayers();
  if (connections !== 1 || processes !== 1)
    throw new Error(`${connections} connections and ${processes} processes are left`);
  return time / CHANGES;
}

/** Those of the host that this program has started. */
function countPlayers(): number {
  // The equals signs leave out the headings, so each line is a process: its id, its parent's id
  // and its command.
  const list = execFileSync('ps', ['-eo', 'pid=,ppid=,args='], { encoding: 'utf8' }).trim().split('\n');
  const programs = list.map((line) => line.trim().split(/\s+/));
  const parentOf = new Map(programs.map(([id, parent]) => [id, parent]));
  // Counts the workers whose parent was started by this program. If this program is 100 and the
  // host 200 with parent 100, a worker with parent 200 counts, and one of another running
  // application does not.
  return programs.filter(
    ([, host, ...words]) =>
      parentOf.get(host) === String(process.pid) && words.some((word) => word.endsWith('mpv-worker.ts')),
  ).length;
}

/**
 * The application ends first and with it the player. The scene never ends, so its connections are
 * cut before the server closes.
 */
async function end({ provider, ...visit }: Watching): Promise<void> {
  await visit.end();
  provider.closeAllConnections();
  provider.close();
}

const usual = { setUp: watch, tearDown: end };

export const measurement: Measurement<Watching>[] = [
  {
    ...usual,
    name: 'Pictures that mpv in the page drops at 1280x720 with 50 a second',
    async run(visit) {
      // The counter runs on for as long as the session does, so only the difference counts: 5 more
      // in these ten seconds are 5 / 500, or 1 percent.
      const before = await droppedPictures(visit);
      await pause(SECONDS * 1000);
      return (((await droppedPictures(visit)) - before) / PICTURES) * 100;
    },
    limit: { percent: 2 },
  },
  {
    ...usual,
    name: "The page's own thread meanwhile",
    // The total is in milliseconds: 500 of them in 10 seconds are 5 percent.
    run: async ({ page }) =>
      ((await pageWork(page, () => pause(SECONDS * 1000))).total / SECONDS / 1000) * 100,
    limit: { percent: 10 },
  },
  {
    ...usual,
    name: 'One of 50 changes of the channel, which leave one mpv and one connection',
    run: changeChannels,
    answersTime: true,
    limit: { milliseconds: 1000 },
  },
];
