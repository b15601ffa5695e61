import { fork, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { DemoProvider } from '../../../demo/provider.ts';
import { startDemoProvider } from '../../../demo/provider.ts';
import { SEGMENT_SECONDS, sceneSegment } from '../../../demo/streams/loops.ts';
import type { RecordingItem } from '../../../common/downloads/recording.ts';
import { newFolder } from '../../database/test-library.ts';
import { hasLibmpv } from '../embedded-mpv/mpv-player.ts';
import { recordingFileName } from './recording-name.ts';
import { TestRecorder } from './test-recorder.ts';

it.each([
  ['Das Erste HD', 'Tatort: "Das Team"?', 'Das Erste HD - Tatort Das Team 2027-03-01 20.15'],
  ['BBC 1/2', undefined, 'BBC 1 2 2027-03-01 20.15'],
  ['../..', ' ', 'Recording 2027-03-01 20.15'],
  ['NHK', '大河ドラマ', 'NHK - 大河ドラマ 2027-03-01 20.15'],
])('names the file of %j with %j', (channel, programme, name) => {
  expect(recordingFileName(channel, programme, new Date(2027, 2, 1, 20, 15))).toBe(name);
});

const hasMpv = spawnSync('mpv', ['--version']).status === 0 && (await hasLibmpv());

describe.skipIf(!hasMpv)('a recording', { timeout: 90_000 }, () => {
  let provider: DemoProvider;
  beforeAll(async () => void (provider = await startDemoProvider({ port: 0, channels: 1 })));
  afterAll(() => provider.close());
  const channel = (query = '') => `${provider.address}/stream/eac3.ts${query}`;

  async function open(folder: string, reconnects = true): Promise<TestRecorder> {
    const recorder = await TestRecorder.open(folder, reconnects);
    onTestFinished(() => recorder.end());
    return recorder;
  }

  async function newest({ recordings }: TestRecorder): Promise<RecordingItem | undefined> {
    return ((await recordings.operations.recordingsGetList()) as RecordingItem[]).at(-1);
  }

  async function reaches(recorder: TestRecorder, fields: Partial<RecordingItem>): Promise<RecordingItem> {
    await expect.poll(() => newest(recorder), { timeout: 30_000 }).toMatchObject(fields);
    return (await newest(recorder))!;
  }

  /** Plays the whole file. */
  function lengthOf(path: string): number {
    const options = ['--no-config', '--vo=null', '--ao=null', '--untimed', '--ao-null-untimed'];
    const { stdout } = spawnSync('mpv', [...options, '--term-playing-msg=length ${=duration}', path]);
    const said = stdout.toString();
    expect(said).toContain('Video --vid=1');
    expect(said).toContain('Audio --aid=1');
    expect(said).toContain('(End of file)');
    return Number(/length ([\d.]+)/.exec(said)?.[1]);
  }

  it('has what was seen, until the user stops', async () => {
    const folder = newFolder();
    const recorder = await open(folder);
    const { id, recording } = await recorder.record(channel(), folder);
    const { targetPath = '' } = recording;
    expect(recording).toMatchObject({ active: true, targetPath: expect.stringContaining(folder) });
    await reaches(recorder, { status: 'recording', filePath: targetPath });
    await vi.waitFor(() => expect(recorder.session?.positionSeconds).toBeGreaterThan(3), 20_000);

    const programs = [{ title: 'News', start: '2027-01-01T20:00:00Z', stop: '2027-01-01T20:15:00Z' }];
    await recorder.recordings.operations.recordingsUpdatePrograms(targetPath, programs);
    expect(await recorder.mpv.stopEmbeddedMpvRecording(id)).toMatchObject({
      recording: { active: false, targetPath },
    });
    const { fileSizeBytes } = await reaches(recorder, { status: 'completed', programs });
    expect(fileSizeBytes).toBeGreaterThan(50_000);
    expect(lengthOf(targetPath)).toBeGreaterThan(3);
    const { requests } = (await (await fetch(`${provider.address}/control`)).json()) as {
      requests: { url: string }[];
    };
    expect(requests.filter(({ url }) => url.startsWith('/stream/'))).toHaveLength(1);

    await recorder.recordings.operations.recordingsRemove(1);
    expect(await recorder.recordings.operations.recordingsGetList()).toEqual([]);
    expect(lengthOf(targetPath)).toBeGreaterThan(3);
  });

  it.each(['playing', 'paused'] as const)(
    'goes on in the same file when a %s channel was lost',
    async (status) => {
      const folder = newFolder();
      const recorder = await open(folder);
      const { id } = await recorder.record(channel('?fail=cut&after=100000'), folder);
      await vi.waitFor(() => expect(recorder.session?.status).toBe('playing'), 20_000);
      await recorder.mpv.setEmbeddedMpvPaused(id, status === 'paused');
      await vi.waitFor(() => expect(recorder.session?.reconnect).toBeDefined(), 30_000);
      const { fileSizeBytes: before = 0, filePath } = await reaches(recorder, { status: 'recording' });
      const lengthBefore = lengthOf(filePath);
      await expect
        .poll(async () => (await newest(recorder))?.fileSizeBytes, { timeout: 30_000 })
        .toBeGreaterThan(1.5 * before);
      expect(lengthOf(filePath)).toBeGreaterThan(1.3 * lengthBefore);
      await vi.waitFor(() => expect(recorder.session?.status).toBe(status), 20_000);
    },
  );

  it('goes on when the clock of the channel is set back, as at each round of one that repeats', async () => {
    const round = [0, 1, 2, 3].map((number) => sceneSegment('eac3', number));
    const server = createServer(async (_request, response) => {
      for (let number = 0; !response.destroyed; number++) {
        response.write(round[number % round.length]);
        await sleep(number < 2 ? 0 : 1500);
      }
    });
    await once(server.listen(0, '127.0.0.1'), 'listening');
    onTestFinished(() => void server.close());
    const folder = newFolder();
    const recorder = await open(folder);
    await recorder.record(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, folder);
    const { filePath } = await reaches(recorder, { status: 'recording' });
    await expect
      .poll(() => lengthOf(filePath), { timeout: 40_000, interval: 2000 })
      .toBeGreaterThan(1.5 * round.length * SEGMENT_SECONDS);
  });

  it('says that the stream has ended, or that its player was closed', async () => {
    const folder = newFolder();
    const recorder = await open(folder, false);
    await recorder.record(channel('?fail=cut&after=100000'), folder);
    await reaches(recorder, { status: 'interrupted', errorMessage: 'The stream has ended' });
    await vi.waitFor(() =>
      expect(recorder.session?.recording).toMatchObject({ active: false, error: 'The stream has ended' }),
    );

    const { id } = await recorder.record(channel(), folder);
    await vi.waitFor(() => expect(recorder.session).toMatchObject({ id, status: 'playing' }), 20_000);
    await expect.poll(async () => (await newest(recorder))?.fileSizeBytes).toBeGreaterThan(0);
    await recorder.mpv.disposeEmbeddedMpvSession(id);
    const { filePath } = await reaches(recorder, {
      status: 'interrupted',
      errorMessage: 'The player was closed',
    });
    expect(lengthOf(filePath)).toBeGreaterThan(1);
  });

  it('says that the disk is full, and has all that fits on it', async ({ skip }) => {
    const folder = newFolder();
    const isSmall = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=300k', 'tmpfs', folder]).status === 0;
    if (!isSmall) skip('Only the administrator can have a small disk');
    onTestFinished(() => void spawnSync('umount', [folder]));
    const recorder = await open(newFolder());
    await recorder.record(channel(), folder);
    const { filePath, fileSizeBytes } = await reaches(recorder, {
      status: 'interrupted',
      errorMessage: 'The disk is full',
    });
    await vi.waitFor(() =>
      expect(recorder.session?.recording).toMatchObject({ active: false, error: 'The disk is full' }),
    );
    expect(fileSizeBytes).toBeGreaterThan(150_000);
    expect(lengthOf(filePath)).toBeGreaterThan(5);
  });

  it('is complete up to the moment when the host was killed', async () => {
    const folder = newFolder();
    const host = fork(join(import.meta.dirname, 'recording-host.ts'), [folder, channel()]);
    let position = 0;
    host.on('message', (message) => (position = Number(message)));
    await vi.waitFor(() => expect(position).toBeGreaterThan(4), 30_000);
    host.kill('SIGKILL');
    await once(host, 'exit');

    const recorder = await open(folder);
    const { filePath } = await reaches(recorder, {
      status: 'interrupted',
      errorMessage: 'Tivox was ended during the recording',
    });
    expect(lengthOf(filePath)).toBeGreaterThanOrEqual(position);
  });

  it('says what is wrong with its folder, and leaves other files alone', async () => {
    const folder = newFolder();
    const recorder = await open(folder);
    const nowhere = join(folder, 'nowhere');
    const { id, recording } = await recorder.record(channel(), nowhere);
    expect(recording).toEqual({ active: false, error: `The folder ${nowhere} isn't there` });
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 2, 1, 20, 15) });
    onTestFinished(() => void vi.useRealTimers());
    writeFileSync(join(folder, 'News 2027-03-01 20.15.ts'), 'mine');
    expect(
      await recorder.mpv.startEmbeddedMpvRecording(id, { directory: folder, title: 'News' }),
    ).toMatchObject({
      recording: { active: true, targetPath: join(folder, 'News 2027-03-01 20.15 (2).ts') },
    });
  });
});
