/*
 * Checks recordings from end to end: a demo provider or a small server sends a channel, a real
 * player records it, and mpv then plays the resulting file to measure it. The tests that need mpv
 * are skipped without it and otherwise run side by side, so each gets a folder of its own and
 * recorders that are ended afterwards. Since streams take real time, most steps poll until the
 * recording list or the player's session shows the expected state. Between them the tests cover
 * lost connections, clocks that jump back, full disks, killed processes and names already taken.
 */
import { execFile, fork, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { copyFile, mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { DemoProvider } from '../../../demo/provider.ts';
import { startDemoProvider } from '../../../demo/provider.ts';
import { SEGMENT_SECONDS, sceneSegment } from '../../../demo/streams/loops.ts';
import type { RecordingItem } from '../../../common/downloads/recording.ts';
import type { EmbeddedMpvSession } from '../../../common/players/player-records.ts';
import { hasLibmpv } from '../embedded-mpv/mpv-player.ts';
import { recordingFileName } from './recording-name.ts';
import { TestRecorder } from './test-recorder.ts';

// Characters that a file name can't have are replaced or dropped, a blank programme is left out,
// and a channel of which nothing remains becomes 'Recording'. Other scripts stay as they are.
it.each([
  ['Das Erste HD', 'Tatort: "Das Team"?', 'Das Erste HD - Tatort Das Team 2027-03-01 20.15'],
  ['BBC 1/2', undefined, 'BBC 1 2 2027-03-01 20.15'],
  ['../..', ' ', 'Recording 2027-03-01 20.15'],
  ['NHK', '大河ドラマ', 'NHK - 大河ドラマ 2027-03-01 20.15'],
])('names the file of %j with %j', (channel, programme, name) => {
  // Months count from zero in Date, so 2 is March. The date is built from local time, as the name
  // is, so the time zone doesn't matter.
  expect(recordingFileName(channel, programme, new Date(2027, 2, 1, 20, 15))).toBe(name);
});

/**
 * The command measures the finished files and the library does the recording, so both are needed.
 */
const hasMpv = spawnSync('mpv', ['--version']).status === 0 && (await hasLibmpv());

type Open = (folder: string, reconnects?: boolean) => Promise<TestRecorder>;

/**
 * Code after `use` runs when the test is over, also when it failed, so neither folders nor players
 * are left behind.
 */
const test = it.extend<{ folder: string; open: Open }>({
  folder: async ({}, use) => {
    const folder = await mkdtemp(join(tmpdir(), 'tivox-recordings-'));
    await use(folder);
    await rm(folder, { recursive: true });
  },
  open: async ({}, use) => {
    const opened: TestRecorder[] = [];
    // Hands the test a function instead of one recorder, since tests choose the folder and whether
    // to reconnect. Each recorder is remembered for the end.
    await use(async (folder, reconnects) => {
      const recorder = await TestRecorder.open(folder, reconnects);
      opened.push(recorder);
      return recorder;
    });
    await Promise.all(opened.map((recorder) => recorder.end()));
  },
});

/**
 * For a single wait, not for a whole test.
 */
const LONGEST_WAIT_MS = 120_000;

/**
 * The list has its latest recording at the end. A test with several recordings therefore sees just
 * the last one here.
 */
async function newest({ recordings }: TestRecorder): Promise<RecordingItem | undefined> {
  return ((await recordings.operations.recordingsGetList()) as RecordingItem[]).at(-1);
}

/**
 * A failed expectation makes waitFor try again, so this resolves with the first state that has
 * these fields, or rejects with the last mismatch. An item that isn't there yet fails the match
 * too, which is why the result can't be undefined.
 */
const reaches = (recorder: TestRecorder, fields: Partial<RecordingItem>): Promise<RecordingItem> =>
  vi.waitFor(async () => {
    const item = await newest(recorder);
    expect(item).toMatchObject(fields);
    return item!;
  }, LONGEST_WAIT_MS);

/** Plays the whole file: a copy, since mpv would wait for more of one that still grows. */
async function lengthOf(path: string): Promise<number> {
  // The calls run side by side, so each copy gets its own folder.
  const folder = await mkdtemp(join(tmpdir(), 'tivox-length-'));
  const copy = join(folder, 'copy.ts');
  await copyFile(path, copy);
  // No window, no sound and no waiting for the clock: the file is decoded as fast as possible.
  const options = ['--no-config', '--vo=null', '--ao=null', '--untimed', '--ao-null-untimed'];
  const said = await promisify(execFile)('mpv', [...options, '--term-playing-msg=length ${=duration}', copy]);
  await rm(folder, { recursive: true });
  // A length alone could come from a damaged file. These lines show that picture and sound were
  // both found and that playing got to the end.
  expect(said.stdout).toContain('Video --vid=1');
  expect(said.stdout).toContain('Audio --aid=1');
  expect(said.stdout).toContain('(End of file)');
  // Without a printed length this is NaN, which fails each comparison made with it.
  return Number(/length ([\d.]+)/.exec(said.stdout)?.[1]);
}

// Most of their time is that of the streams, so they run side by side.
describe.skipIf(!hasMpv).concurrent('a recording', () => {
  let provider: DemoProvider;
  beforeAll(async () => void (provider = await startDemoProvider({ port: 0, channels: 1 })));
  afterAll(() => provider.close());
  // A function, because the provider has its address only after beforeAll. The query tells the
  // tests apart at the one provider they share.
  const channel = (query = '') => `${provider.address}/stream/eac3.ts${query}`;

  test('has all of a channel, watched or not, until the user stops', async ({ folder, open }) => {
    const recorder = await open(folder);
    const { id, recording } = await recorder.record(channel('?viewer=one'), folder);
    const { targetPath = '' } = recording;
    expect(recording).toMatchObject({ active: true, targetPath: expect.stringContaining(folder) });
    // The list has to name the same file that the player's session gave at the start.
    await reaches(recorder, { status: 'recording', filePath: targetPath });
    // A player without any area stands for a channel nobody watches; its position has to go on all
    // the same.
    await recorder.mpv.setEmbeddedMpvBounds(id, { width: 0, height: 0 });
    await vi.waitFor(() => expect(recorder.session?.positionSeconds).toBeGreaterThan(3), LONGEST_WAIT_MS);

    const programs = [{ title: 'News', start: '2027-01-01T20:00:00Z', stop: '2027-01-01T20:15:00Z' }];
    // Programmes arrive while the recording runs and have to be there in the completed item.
    await recorder.recordings.operations.recordingsUpdatePrograms(targetPath, programs);
    expect(await recorder.mpv.stopEmbeddedMpvRecording(id)).toMatchObject({
      recording: { active: false, targetPath },
    });
    const { fileSizeBytes } = await reaches(recorder, { status: 'completed', programs });
    expect(fileSizeBytes).toBeGreaterThan(50_000);
    expect(await lengthOf(targetPath)).toBeGreaterThan(3);
    // The provider lists the requests it got. Exactly one for this viewer means that watching and
    // recording share one connection.
    const { requests } = (await (await fetch(`${provider.address}/control`)).json()) as {
      requests: { url: string }[];
    };
    expect(requests.filter(({ url }) => url.endsWith('?viewer=one'))).toHaveLength(1);

    // Removing the recording takes it off the list, but the file stays and still plays.
    await recorder.recordings.operations.recordingsRemove(1);
    expect(await recorder.recordings.operations.recordingsGetList()).toEqual([]);
    expect(await lengthOf(targetPath)).toBeGreaterThan(3);
  });

  test.for(['playing', 'paused'] as const)(
    'goes on in the same file when a %s channel was lost',
    async (status, { folder, open }) => {
      const recorder = await open(folder);
      // Once: what breaks off again and again is given up.
      const rule = { path: new URL(channel()).pathname, query: `viewer=${status}`, fail: 'cut', times: 1 };
      // The rule has to be in place before the recording makes its first request. It names this
      // viewer, so tests running at the same time aren't cut off.
      await fetch(`${provider.address}/control`, { method: 'POST', body: JSON.stringify(rule) });
      const { id } = await recorder.record(channel(`?after=60000&viewer=${status}`), folder);
      // Pausing comes after playing has begun, so the loss is met in the intended state.
      await vi.waitFor(() => expect(recorder.session?.status).toBe('playing'), LONGEST_WAIT_MS);
      await recorder.mpv.setEmbeddedMpvPaused(id, status === 'paused');
      await vi.waitFor(() => expect(recorder.session?.reconnect).toBeDefined(), LONGEST_WAIT_MS);
      const { filePath } = await reaches(recorder, { status: 'recording' });
      const before = await lengthOf(filePath);
      // The length has to grow by more than 30 %: from 4 seconds to over 5.2, for example. Each
      // try copies and plays the whole file, hence the longer interval.
      await vi.waitFor(async () => expect(await lengthOf(filePath)).toBeGreaterThan(1.3 * before), {
        timeout: LONGEST_WAIT_MS,
        interval: 1000,
      });
      // A paused player has to be paused still after the reconnect, and a playing one has to play.
      await vi.waitFor(() => expect(recorder.session?.status).toBe(status), LONGEST_WAIT_MS);
    },
  );

  // Each list is the order in which numbered segments are sent, again and again. The clock falls
  // back where a lower number follows: from 2 to 0 in the first list, from 3 to 0 in the second
  // and from 1 to 0 in the third.
  test.for([
    ['as at each round of one that repeats', [0, 1, 2]],
    ['to before its first picture', [3, 0, 1]],
    ['by a few seconds', [0, 1]],
  ] as const)(
    'goes on when the clock of the channel is set back, %s',
    async ([, numbers], { folder, open, onTestFinished }) => {
      const round = numbers.map((number) => sceneSegment('eac3', number));
      const server = createServer(async (_request, response) => {
        // Goes round until the player hangs up: with three segments, number 4 is the one at index
        // 1. The first three go out without a pause to give the player a start, then one follows
        // each 1.5 seconds.
        for (let number = 0; !response.destroyed; number++) {
          response.write(round[number % round.length]);
          await sleep(number < 2 ? 0 : 1500);
        }
      });
      await once(server.listen(0, '127.0.0.1'), 'listening');
      onTestFinished(() => void server.close());
      const recorder = await open(folder);
      await recorder.record(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, folder);
      const { filePath } = await reaches(recorder, { status: 'recording' });
      // More than one and a half rounds can't be reached without passing a jump: three segments
      // need a length above 4.5 segments. If time stamps weren't moved on, the file would seem no
      // longer than about one round.
      await vi.waitFor(
        async () => expect(await lengthOf(filePath)).toBeGreaterThan(1.5 * round.length * SEGMENT_SECONDS),
        {
          timeout: LONGEST_WAIT_MS,
          interval: 2000,
        },
      );
    },
  );

  test('says that the stream never came or has ended, or that its player was closed', async ({
    folder,
    open,
  }) => {
    // Without reconnecting, a broken stream ends its recording at once instead of being asked for
    // again.
    const recorder = await open(folder, false);
    await recorder.record(channel('?fail=404'), folder);
    await reaches(recorder, { status: 'failed', errorMessage: 'Nothing was received' });
    await recorder.record(channel('?fail=cut&after=40000'), folder);
    await reaches(recorder, { status: 'interrupted', errorMessage: 'The stream has ended' });
    // The player's session has to tell the same as the list, since the two are read separately.
    await vi.waitFor(
      () =>
        expect(recorder.session?.recording).toMatchObject({ active: false, error: 'The stream has ended' }),
      LONGEST_WAIT_MS,
    );

    const { id } = await recorder.record(channel(), folder);
    // The id makes sure that this is the new session and not what is left of the one before.
    await vi.waitFor(
      () => expect(recorder.session).toMatchObject({ id, status: 'playing' }),
      LONGEST_WAIT_MS,
    );
    // Something must be in the file before the player is closed, or there would be nothing to
    // interrupt and measure.
    await vi.waitFor(
      async () => expect((await newest(recorder))?.fileSizeBytes).toBeGreaterThan(0),
      LONGEST_WAIT_MS,
    );
    await recorder.mpv.disposeEmbeddedMpvSession(id);
    const { filePath } = await reaches(recorder, {
      status: 'interrupted',
      errorMessage: 'The player was closed',
    });
    expect(await lengthOf(filePath)).toBeGreaterThan(1);
  });

  test('says that the disk is full, and has all that fits on it', async ({ folder, open, skip }) => {
    // The recorder itself is opened on the outer folder; just the recording goes to the small
    // disk.
    const disk = join(folder, 'disk');
    mkdirSync(disk);
    // Mounting needs administrator rights, and where it fails the test is skipped.
    const isSmall = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=240k', 'tmpfs', disk]).status === 0;
    if (!isSmall) skip('Only the administrator can have a small disk');
    try {
      const recorder = await open(folder);
      await recorder.record(channel(), disk);
      const { filePath, fileSizeBytes } = await reaches(recorder, {
        status: 'interrupted',
        errorMessage: 'The disk is full',
      });
      await vi.waitFor(
        () => expect(recorder.session?.recording).toMatchObject({ active: false, error: 'The disk is full' }),
        LONGEST_WAIT_MS,
      );
      // After a failed write RecordingFile cuts off 700 * 188 = 131,600 bytes. Of the 240 KiB,
      // which are 245,760 bytes, at most 114,160 can remain, so the bound lies a little below
      // that.
      expect(fileSizeBytes).toBeGreaterThan(90_000);
      expect(await lengthOf(filePath)).toBeGreaterThan(3);
    } finally {
      // Has to happen even after a failure, because the folder can't be deleted while a disk is
      // mounted in it.
      spawnSync('umount', [disk]);
    }
  });

  test('is complete up to the moment when the host was killed', async ({ folder, open }) => {
    // A process of its own, since a kill leaves no chance to tidy up and would take the test
    // runner with it. fork also opens the channel over which it reports its position.
    const host = fork(join(import.meta.dirname, 'recording-host.ts'), [folder, channel()]);
    let position = 0;
    host.on('message', (message) => (position = Number(message)));
    await vi.waitFor(() => expect(position).toBeGreaterThan(3), LONGEST_WAIT_MS);
    host.kill('SIGKILL');
    // The folder is opened again only when the process is really gone.
    await once(host, 'exit');

    // Opening the same folder again finds the recording that was never finished and marks it as
    // interrupted.
    const recorder = await open(folder);
    const { filePath } = await reaches(recorder, {
      status: 'interrupted',
      errorMessage: 'Tivox was ended during the recording',
    });
    // What the player had reached must already have been in the file, so the file is at least as
    // long as the last position reported.
    expect(await lengthOf(filePath)).toBeGreaterThanOrEqual(position);
  });

  test('says what is wrong with its folder, and leaves other files alone', async ({ folder, open }) => {
    const recorder = await open(folder);
    const nowhere = join(folder, 'nowhere');
    // A missing folder doesn't reject: the session exists and carries the error, and its id is
    // used for a second attempt below.
    const { id, recording } = await recorder.record(channel(), nowhere);
    expect(recording).toEqual({ active: false, error: `The folder ${nowhere} isn't there` });
    // The minute may change meanwhile.
    const minutes = [0, 1].map((minute) => new Date(Date.now() + minute * 60_000));
    // Both names are occupied, so the recording meets a taken one even if the minute changes
    // before it starts.
    const others = minutes.map((minute) =>
      join(folder, `${recordingFileName('News', undefined, minute)}.ts`),
    );
    for (const other of others) writeFileSync(other, 'mine');
    const { recording: second } = (await recorder.mpv.startEmbeddedMpvRecording(id, {
      directory: folder,
      title: 'News',
    })) as EmbeddedMpvSession;
    // The name without a number is taken, so the count goes on to 2.
    expect(second).toMatchObject({ active: true, targetPath: expect.stringMatching(/ \(2\)\.ts$/) });
    // Files are created with the flag 'wx', which fails on an existing one instead of emptying it.
    expect(others.map((other) => readFileSync(other, 'utf8'))).toEqual(['mine', 'mine']);
  });
});
