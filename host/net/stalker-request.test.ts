import { afterAll, beforeAll, expect, it } from 'vitest';
import { startDemoProvider } from '../../demo/provider.ts';
import type { DemoProvider } from '../../demo/provider.ts';
import { macWithHabit } from '../../demo/stalker/boxes.ts';
import type { Habit } from '../../demo/stalker/habits.ts';
import { readHostOptions } from '../host-options.ts';
import { ParseThread } from '../threads/parse-thread.ts';
import { AddressRules } from './address-rules.ts';
import { BoxCookies } from './box-cookies.ts';
import { requestStalker } from './stalker-request.ts';

let provider: DemoProvider;
const parseThread = new ParseThread();
beforeAll(async () => void (provider = await startDemoProvider({ port: 0, channels: 20 })));
afterAll(async () => {
  await parseThread.end();
  await provider.close();
});

const { limits } = readHostOptions([], {});
const options = {
  parseThread,
  rules: new AddressRules({ privateAddresses: true, allowedHosts: [] }),
  limits: { ...limits.stalker, silence: 1000 },
  listLimits: limits.stalkerList,
  cookies: new BoxCookies(),
};

async function ask(habit: Habit, params: Record<string, string>, token?: string) {
  const request = { url: `${provider.address}/portal.php`, macAddress: macWithHabit(habit), params, token };
  return JSON.parse(Buffer.from(await requestStalker(request, options)).toString());
}

it('brings back the cookie that a portal gives at the door', async () => {
  const { js } = await ask('session-cookie', { type: 'stb', action: 'handshake' });
  const genres = await ask('session-cookie', { type: 'itv', action: 'get_genres' }, js.token);
  expect(genres.js.length).toBeGreaterThan(2);
});

it('keeps no more cookies than a server takes, the latest ones', () => {
  const cookies = new BoxCookies();
  const box = { url: provider.address, macAddress: macWithHabit('session-cookie') };
  for (let day = 0; day < 2000; day++) cookies.keep(box, [`visit${day}=${day}; path=/`, 'session=1']);
  expect(cookies.of(box).length).toBeLessThan(10_000);
  expect(cookies.of(box)).toMatch(/; visit1999=1999; session=1$/);
});

it('takes the login to no other host, and says which one it is', async () => {
  const host = provider.address.replace('http://127.0.0.1', 'localhost');
  const genres = ask('moved', { type: 'itv', action: 'get_genres' });
  await expect(genres).rejects.toMatchObject({ code: 'portal-moved', host });
});

it('waits longer for the lists of all channels', async () => {
  const slow = { fail: 'late', seconds: '2', type: 'itv' };
  await expect(ask('messages', { ...slow, action: 'get_genres' })).rejects.toMatchObject({ kind: 'timeout' });
  expect((await ask('late-lists', { ...slow, action: 'get_all_channels' })).js.data).toHaveLength(20);
});
