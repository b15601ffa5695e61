/*
 * Tests the remote control from the settings to the pushed event, with a real port that another
 * server holds at first, and then how a status is changed. The first test depends on its order:
 * taken, switched off, still taken, free, switched off again.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import { DEFAULT_SETTINGS } from '../../../common/settings/app-settings.ts';
import { RemoteControl } from './remote-control.ts';
import { changeStatus, IDLE_STATUS } from './shown-status.ts';

const push = vi.fn();
/**
 * Shared by the tests, so `afterEach` ends it to free the port.
 */
const remote = new RemoteControl(push);
afterEach(() => remote.end());

/**
 * Applies the settings and resolves with the problem they led to, or undefined.
 */
async function follow(remoteControl: boolean, remoteControlPort: number): Promise<string | undefined> {
  remote.follow({ ...DEFAULT_SETTINGS, remoteControl, remoteControlPort });
  return remote.problem();
}

it('follows the settings, and says when another program has the port', async () => {
  // The taken port is expected to be reported, so the output is kept quiet.
  vi.spyOn(console, 'error').mockReturnValue();
  const other = createServer();
  // Holds the port on all addresses, as the phone server would.
  await once(other.listen(0, '0.0.0.0'), 'listening');
  const { port } = other.address() as AddressInfo;
  const isServed = () =>
    fetch(`http://127.0.0.1:${port}/`).then(
      ({ ok }) => ok,
      () => false,
    );

  expect(await follow(true, port)).toContain(`Port ${port} is taken`);
  expect(await follow(false, port)).toBeUndefined();
  expect(await follow(true, port)).toBeDefined();
  await once(other.close(), 'close');
  // The settings haven't changed since the port became free, so the remote control has to recover
  // without another `follow`.
  expect(await remote.operations.getRemoteControlProblem()).toBeUndefined();
  expect(await isServed()).toBe(true);
  const headers = { 'Content-Type': 'application/json' };
  await fetch(`http://127.0.0.1:${port}/commands`, {
    method: 'POST',
    headers,
    body: '{"type":"channel-up"}',
  });
  // Polled, as the command may reach `push` only after the phone has its answer.
  await expect.poll(() => push.mock.calls).toEqual([['onChannelChange', { direction: 'up' }]]);

  expect(await follow(false, port)).toBeUndefined();
  expect(await isServed()).toBe(false);
});

it('changes a part of the status or all of it, and shows no addresses', () => {
  const playing = changeStatus(IDLE_STATUS, {
    portal: 'm3u',
    isLiveView: true,
    channelName: 'News http://tv.test/live/user/password/1.ts',
    channelNumber: 4,
    supportsVolume: true,
    volume: 0.5,
  });
  expect(playing).toMatchObject({ channelName: 'News', channelNumber: 4 });
  const quieter = changeStatus(playing, { isLiveView: true, volume: 0.4 });
  expect(quieter).toEqual({ ...playing, volume: 0.4 });
  // A new name without a number drops the old one, or 'Film' would be shown as channel 4.
  expect(changeStatus(quieter, { isLiveView: true, channelName: 'Film' }).channelNumber).toBeUndefined();
  expect(changeStatus(quieter, IDLE_STATUS)).toEqual(IDLE_STATUS);
});
