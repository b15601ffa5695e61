import type { Exchange } from '../http.ts';
import { HABITS } from './habits.ts';
import type { Habit, Habits } from './habits.ts';

/** What a portal knows of a box. */
export interface Box {
  readonly mac: string;
  /** The profile's verdict: 0 welcome, 1 blocked, 2 wants a login. */
  readonly status: 0 | 1 | 2;
  readonly message?: string;
  readonly isExpired?: boolean;
  /** In what its portal differs from a well-behaved one. */
  habits: Habits;
  openStreams: number;
  /** How long a stream counts after its end, where only one is allowed. */
  countedSeconds: number;
  /** How often it has asked for what, such as `itv get_genres`. */
  requests: Record<string, number>;
  /** How many requests have come within one second at most. */
  mostInASecond: number;
}

export const LOGIN = { username: 'demo', password: 'demo' };

/** The first is the one for everyday use, the others show what else portals say. */
const USUAL_BOXES: readonly Pick<Box, 'isExpired' | 'mac' | 'message' | 'status'>[] = [
  { mac: '00:1A:79:00:00:01', status: 0 },
  { mac: '00:1A:79:00:00:02', status: 2 },
  { mac: '00:1A:79:00:00:03', status: 1, message: 'Your <b>STB</b> is blocked.<br/>Call the provider.' },
  { mac: '00:1A:79:00:00:04', status: 1, message: 'Device conflict: device ID mismatch' },
  { mac: '00:1A:79:00:00:05', status: 0, isExpired: true },
];
export const USUAL_MACS = USUAL_BOXES.map(({ mac }) => mac);

/** The box whose portal has this habit and no other. */
export function macWithHabit(habit: Habit): string {
  const number = Object.keys(HABITS).indexOf(habit) + 1;
  return `00:1A:79:00:01:${number.toString(16).padStart(2, '0').toUpperCase()}`;
}

export function createBoxes(): Box[] {
  const odd = (Object.keys(HABITS) as Habit[]).map((habit) => ({
    mac: macWithHabit(habit),
    status: habit === 'login-one' ? (2 as const) : (0 as const),
    habits: [habit],
    isExpired: habit === 'ended',
  }));
  return [...USUAL_BOXES, ...odd].map((box) => ({
    habits: [],
    ...box,
    openStreams: 0,
    countedSeconds: 5,
    requests: {},
    mostInASecond: 0,
  }));
}

/** The box that a request comes from, by its cookie. */
export function boxOf(boxes: readonly Box[], { request }: Exchange): Box | undefined {
  const [, cookie = ''] = /(?:^|;)\s*mac=([^;]+)/.exec(request.headers.cookie ?? '') ?? [];
  const mac = decodeURIComponent(cookie).toUpperCase();
  return boxes.find((box) => box.mac === mac);
}
