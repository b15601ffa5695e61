/*
 * Feeds sequences of events through stepExternalRecovery and compares where mpv and VLC end up.
 * Small builders make the events; a launch number ties an answer to its launch, and a session id
 * ties later news to its session. Each sequence starts from NO_EXTERNAL_RECOVERY, so the rows do
 * not depend on each other.
 */
import { expect, it } from 'vitest';
import type { ExternalPlayerSession } from '~common/players/player-records';
import {
  type ExternalRecoveryEvent,
  isExternalLaunchPending,
  NO_EXTERNAL_RECOVERY,
  stepExternalRecovery,
} from './external-recovery';

const session = (status: ExternalPlayerSession['status'], id = 'film'): ExternalPlayerSession => ({
  id,
  status,
  player: 'mpv',
  canClose: true,
  streamUrl: 'http://tv.example/1',
  updatedAt: '',
});
const launch = (number: number, target: 'mpv' | 'vlc' = 'mpv'): ExternalRecoveryEvent => ({
  type: 'launch',
  launch: number,
  target,
});
const opened = (number: number, status: ExternalPlayerSession['status'] = 'playing') =>
  ({ type: 'opened', launch: number, session: session(status) }) as const;
const failed = (number: number) => ({ type: 'failed', launch: number }) as const;
/**
 * Without an id this is news of the session that `opened` reports; with another id it belongs to a
 * session that no launch here brought about.
 */
const news = (status: ExternalPlayerSession['status'], id?: string) =>
  ({ type: 'session', session: session(status, id) }) as const;

// Each row holds a title, the events, and the expected status and attempts of mpv and of VLC. In
// 'gives way to the other player', launch 2 sets VLC to 'launching 1' and leaves mpv alone; the
// closed session of launch 1 then turns mpv into 'idle 1'.
it.each<[string, ExternalRecoveryEvent[], string, string]>([
  ['follows a launch to its end', [launch(1), opened(1, 'launching')], 'launching 1', 'idle 0'],
  ['shows that it plays', [launch(1), opened(1), news('playing')], 'playing 1', 'idle 0'],
  ['forgets what was closed', [launch(1), opened(1), news('closed')], 'idle 1', 'idle 0'],
  ['counts each attempt', [launch(1), failed(1), launch(2), opened(2)], 'playing 2', 'idle 0'],
  [
    'gives way to the other player',
    [launch(1), launch(2, 'vlc'), opened(1, 'closed')],
    'idle 1',
    'launching 1',
  ],
  ['goes on to the other player', [launch(1), failed(1), launch(2, 'vlc')], 'error 1', 'launching 1'],
  ['takes a launch back', [launch(1), { type: 'cancelled', launch: 1 }], 'idle 1', 'idle 0'],
  ['hears of a slow start after all', [launch(1), failed(1), opened(1)], 'playing 1', 'idle 0'],
  [
    'hears of a session that went silent',
    [launch(1), opened(1, 'launching'), failed(1), news('playing')],
    'playing 1',
    'idle 0',
  ],
  [
    'drops answers to earlier launches',
    [launch(1), failed(1), launch(2), opened(1)],
    'launching 2',
    'idle 0',
  ],
  ['drops what failed too late', [launch(1), opened(1), failed(1)], 'playing 1', 'idle 0'],
  ['ignores other sessions', [launch(1), opened(1), news('error', 'other')], 'playing 1', 'idle 0'],
])('%s', (_, events, mpv, vlc) => {
  const states = events.reduce(stepExternalRecovery, NO_EXTERNAL_RECOVERY);
  expect([states.mpv, states.vlc].map(({ status, attempts }) => `${status} ${attempts}`)).toEqual([mpv, vlc]);
  // The expectation is taken from the row's own texts: one player still launching is enough to be
  // pending.
  expect(isExternalLaunchPending(states)).toBe(`${mpv} ${vlc}`.includes('launching'));
});
