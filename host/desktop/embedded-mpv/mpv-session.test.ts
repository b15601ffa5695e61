import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '../../../common/playback-records.ts';
import type { Recordings } from '../recordings/recordings.ts';
import type { MpvProperties } from './mpv-messages.ts';
import type { MpvPlayer } from './mpv-player.ts';
import { MpvSession } from './mpv-session.ts';

const channel: ResolvedPlayback = { streamUrl: 'http://tv.example/once/1', title: 'News', isLive: true };
const commands: string[] = [];
const player = {
  options: {},
  command: async (...words: string[]) => void commands.push(words.join(' ')),
} as unknown as MpvPlayer;
const opened = () => commands.filter((command) => command.startsWith('loadfile'));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function play(playback: ResolvedPlayback, onLinkWanted = vi.fn()): Promise<MpvSession> {
  const session = new MpvSession(player, {
    title: playback.title,
    recordings: {} as Recordings,
    reconnects: () => true,
    onState: () => undefined,
    onLinkWanted,
  });
  await session.load(playback);
  player.onReport({ type: 'started' });
  commands.length = 0;
  return session;
}

it.each([
  ['for a minute while its server is away', 'connection refused', [1, 3, 7, 15, 30, 60]],
  ['for some seconds when it is gone', 'http: HTTP error 404 Not Found', [1, 3, 7, 15]],
])('loads a lost channel again %s', async (_, note, expected) => {
  const session = await play(channel);
  const start = Date.now();
  const tries: number[] = [];
  report({ 'eof-reached': 'yes' });
  for (let second = 1; second <= 100; second++) {
    await vi.advanceTimersByTimeAsync(1000);
    if (opened().length === tries.length) continue;
    tries.push((Date.now() - start) / 1000);
    player.onReport({ type: 'failure', error: 'loading failed', notes: [note] });
  }
  expect(tries).toEqual(expected);
  expect(session.state).toMatchObject({ status: 'error', lost: 'connection', reconnect: undefined });
});

const report = (properties: MpvProperties): void =>
  player.onReport({ type: 'state', properties, droppedFrames: 0 });

it('opens a lost stream at a new address where the first was good once', async () => {
  const onLinkWanted = vi.fn();
  const portalLink = { cmd: 'ffmpeg http://localhost/ch/1', type: 'itv' } as const;
  const session = await play({ ...channel, portalLink }, onLinkWanted);
  report({ 'eof-reached': 'yes' });
  await vi.advanceTimersByTimeAsync(1000);
  expect([onLinkWanted.mock.calls.length, opened()]).toEqual([1, []]);
  session.giveLink('http://tv.example/once/2');
  await vi.advanceTimersByTimeAsync(0);
  expect(opened()).toEqual(['loadfile http://tv.example/once/2']);
});

it.each<[string, number, MpvProperties, string[]]>([
  ['goes on where a short pause began', 30, { 'demuxer-cache-duration': '30' }, ['set pause no']],
  [
    'jumps to what comes now after a long one',
    90,
    { 'demuxer-cache-duration': '90' },
    ['seek 86 relative+exact', 'set pause no'],
  ],
  [
    'loads the channel again when mpv has stopped reading',
    900,
    { 'demuxer-cache-duration': '200', 'demuxer-cache-idle': 'yes' },
    [`loadfile ${channel.streamUrl}`, 'set pause no'],
  ],
])('%s', async (_, seconds, properties, expected) => {
  const session = await play(channel);
  await session.setPaused(true);
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  report({ pause: 'yes', ...properties });
  commands.length = 0;
  await session.setPaused(false);
  await vi.advanceTimersByTimeAsync(1000);
  expect(commands).toEqual(expected);
});
