import { HABITS } from './xtream/habits.ts';
import type { Habit } from './xtream/habits.ts';

export interface Account {
  readonly username: string;
  readonly password: string;
  /** As the server words it; only `Active` accounts get anything. */
  status: string;
  readonly isTrial?: boolean;
  readonly expires: number | null;
  readonly formats: readonly string[];
  /** In what it differs from a well-behaved server. */
  habits: readonly Habit[];
  openStreams: number;
  /** How long a stream counts after its end, where only one is allowed. */
  countedSeconds: number;
}

const DAY = 86_400;
const both = ['m3u8', 'ts'];

/** The first is the one for everyday use, the others show what else servers say. */
export function createAccounts(): Account[] {
  const now = Math.floor(Date.now() / 1000);
  const password = 'demo';
  const fresh = { habits: [], openStreams: 0, countedSeconds: 5 };
  const accounts = [
    { username: 'demo', password, status: 'Active', expires: now + 365 * DAY, formats: both },
    { username: 'trial', password, status: 'Active', isTrial: true, expires: now + DAY, formats: ['ts'] },
    { username: 'forever', password, status: 'Active', expires: null, formats: both },
    { username: 'expired', password, status: 'Expired', expires: now - 30 * DAY, formats: both },
    { username: 'disabled', password, status: 'Disabled', expires: now + 365 * DAY, formats: both },
    { username: 'banned', password, status: 'Banned', expires: now + 365 * DAY, formats: both },
  ].map((account) => ({ ...account, ...fresh }));
  const odd = (Object.keys(HABITS) as Habit[]).map((habit) => ({
    ...accounts[0],
    username: habit,
    habits: ['mute-refusals', 'strict-count'].includes(habit) ? (['one-stream', habit] as const) : [habit],
  }));
  return [...accounts, ...odd];
}

export const findAccount = (accounts: readonly Account[], username: string | null, password: string | null) =>
  accounts.find((account) => account.username === username && account.password === password);
