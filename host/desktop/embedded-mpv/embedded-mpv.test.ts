/*
 * Plays media from a small local server with the real mpv and watches the session that is pushed
 * to the page. `play` makes a session and loads an address, and `until` polls the last pushed
 * state for the given fields. Settings, requests and state are shared between the tests, so a test
 * that changes the options puts them back, and the player is ended after each one. The group is
 * skipped where libmpv isn't found.
 */
import { createReadStream } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '../../../common/playback-records.ts';
import type { EmbeddedMpvSession } from '../../../common/players/player-records.ts';
import type { Push } from '../bridge/host-operation.ts';
import { Recordings } from '../recordings/recordings.ts';
import { EmbeddedMpv } from './embedded-mpv.ts';
import { hasLibmpv } from './mpv-player.ts';

const film = new URL('../../../demo/media/film-ac3.mkv', import.meta.url);
const interlaced = new URL('../../../demo/media/live/interlaced/0.mpegts', import.meta.url);
/**
 * The player is given this very object, so tests change it in place with `Object.assign`.
 * `ao=null` plays without a sound device.
 */
const settings = { embeddedMpvExtraOptions: 'ao=null\nvo=gpu', embeddedMpvAutoReconnect: true };
const requests: string[] = [];
const server = createServer(({ url, headers }, response) => {
  requests.push(`${url} ${headers['user-agent']}`);
  // The request is in the list already: the first one counts 1 and gets the playlist, the second
  // counts 2 and is refused.
  const isRepeated = url === '/once.m3u8' && requests.filter((one) => one.startsWith('/once')).length > 1;
  if (url === '/refused' || isRepeated) response.writeHead(403).end();
  else if (url === '/once.m3u8')
    response.end('#EXTM3U\n#EXT-X-TARGETDURATION:4\n#EXTINF:4,\n/interlaced.ts\n#EXT-X-ENDLIST\n');
  else createReadStream(url?.startsWith('/interlaced') ? interlaced : film).pipe(response);
});

beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)));
afterAll(() => void server.close());

describe.skipIf(!(await hasLibmpv()))('mpv inside the page', () => {
  let state: EmbeddedMpvSession | undefined;
  // Keeps only the latest event, whatever its name.
  const push: Push = (_name, event) => (state = event as EmbeddedMpvSession);
  const player = new EmbeddedMpv({ current: settings }, push, new Recordings({ ask: vi.fn() }, push));
  const mpv = player.operations;
  const until = (fields: Partial<EmbeddedMpvSession>) => expect.poll(() => state).toMatchObject(fields);

  async function play(path: string, isLive: boolean, more?: Partial<ResolvedPlayback>): Promise<string> {
    const { id } = await mpv.createEmbeddedMpvSession({ width: 320, height: 180 }, 'Film', 0.5);
    const streamUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`;
    await mpv.loadEmbeddedMpvPlayback(id, { streamUrl, title: 'Film', userAgent: 'TV', isLive, ...more });
    return id;
  }

  afterEach(async () => {
    await player.end();
    // Otherwise the last status of one test, such as `playing`, could satisfy the first wait of
    // the next.
    state = undefined;
  });

  it('plays what browsers cannot, and gives the page its pictures', async () => {
    const id = await play('/film', false);
    const response = await fetch(await mpv.attachEmbeddedMpvFrameView(id));
    const reader = response.body!.getReader();
    const { value } = await reader.read();
    // The pictures begin with width and height as two 32-bit numbers. `slice` copies the eight
    // bytes into a buffer of their own, so the view holds just these two, whatever else came in
    // the chunk.
    expect([...new Uint32Array(value!.slice(0, 8).buffer)]).toEqual([320, 180]);
    await until({ status: 'playing', volume: 0.5, stats: expect.objectContaining({ audioCodec: 'ac3' }) });
    expect(requests).toContain('/film TV');

    await mpv.setEmbeddedMpvPaused(id, true);
    await mpv.setEmbeddedMpvAspect(id, '4:3');
    await until({ status: 'paused', aspectOverride: '4:3' });
    await mpv.setEmbeddedMpvPaused(id, false);
    // Close to the end of the film, so that `ended` comes without playing all of it.
    await mpv.seekEmbeddedMpv(id, 19.5);
    await until({ status: 'ended' });
    // After the end, even a call with `true` is expected to start the film again.
    await mpv.setEmbeddedMpvPaused(id, true);
    await until({ status: 'playing' });

    await expect(mpv.addEmbeddedMpvSubtitle(id, 'http://tv.example/1.srt')).rejects.toThrow('files only');
    player.pageGone();
    // The process has gone, and its pictures with it.
    const readOn = async (): Promise<void> => {
      while (!(await reader.read()).done);
    };
    // A stream that was closed properly would let the loop finish; the rejection shows that it
    // broke off.
    await expect(readOn()).rejects.toThrow();
  });

  it('says why a stream does not play, and loads a lost channel again', async () => {
    await play('/refused', true);
    await until({ status: 'error', httpStatus: 403 });
    const id = await play('/channel', true);
    await until({ status: 'playing' });
    // The channel is really the finite film. Jumping close to its end makes it run out, which
    // counts as a loss for a live stream, so the first of six attempts follows.
    await mpv.seekEmbeddedMpv(id, 19.5);
    await until({ reconnect: { attempt: 1, maxAttempts: 6 } });
    // The fields of the attempt have to be gone once it plays again.
    await until({ status: 'playing', reconnect: undefined });
    expect(requests.filter((request) => request.startsWith('/channel')).length).toBeGreaterThan(1);
  });

  it('asks once for a list of segments that is good once', async () => {
    // A second request for this list would get 403, so mpv has to play from what the first one
    // brought.
    await play('/once.m3u8', true, { portalLink: { cmd: 'ffmpeg http://localhost/ch/1' } });
    await until({ status: 'playing', stats: expect.objectContaining({ container: 'hls' }) });
  });

  it('plays the next stream with the same mpv as if nothing had been before', async () => {
    const id = await play('/film', false);
    await until({ status: 'playing' });
    await mpv.setEmbeddedMpvSpeed(id, 2);
    await mpv.setEmbeddedMpvAudioTrack(id, 2);
    await mpv.setEmbeddedMpvPaused(id, true);
    await until({ status: 'paused', playbackSpeed: 2, selectedAudioTrackId: 2 });
    const frames = await mpv.attachEmbeddedMpvFrameView(id);

    // Not awaited on purpose of the check: the next session is asked for while the old one is
    // still being given up.
    void mpv.disposeEmbeddedMpvSession(id);
    const next = await play('/film', false);
    // Speed 2, track 2 and the pause of the session before must not carry over.
    await until({ id: next, status: 'playing', playbackSpeed: 1, selectedAudioTrackId: 1 });
    // The same address for the pictures shows that mpv was kept and not started anew.
    expect(await mpv.attachEmbeddedMpvFrameView(next)).toBe(frames);
  });

  it.each([
    ['makes whole pictures of interlaced ones', 'ao=null', 50],
    ['unless the user says otherwise', 'ao=null\ndeinterlace=no', 25],
  ])('%s', async (_, embeddedMpvExtraOptions, fps) => {
    const usual = settings.embeddedMpvExtraOptions;
    // Has to happen before `play`, which creates the session with these options.
    Object.assign(settings, { embeddedMpvExtraOptions });
    await play('/interlaced', true);
    // The measured rate wavers, so it is rounded to the nearest five: 48.7 becomes 50. Twice the
    // rate, 50 instead of 25, shows that each half picture became a whole one.
    await expect.poll(() => Math.round((state?.stats?.fps ?? 0) / 5) * 5).toBe(fps);
    Object.assign(settings, { embeddedMpvExtraOptions: usual });
  });

  it('names an option that mpv does not know', async () => {
    const usual = settings.embeddedMpvExtraOptions;
    // Misspelt on purpose; creating the session already has to fail, before anything is loaded.
    Object.assign(settings, { embeddedMpvExtraOptions: 'hwdecc=no' });
    const creating = mpv.createEmbeddedMpvSession({ width: 1, height: 1 }, '', 1);
    await expect(creating).rejects.toThrow('the option hwdecc is refused');
    Object.assign(settings, { embeddedMpvExtraOptions: usual });
  });

  it('opens nothing but streams', async () => {
    const { id } = await mpv.createEmbeddedMpvSession({ width: 1, height: 1 }, '', 1);
    // A path on the disk, not an address: mpv itself could open it, so the refusal has to come
    // before mpv gets it.
    const playback = { streamUrl: '/etc/passwd', title: '' };
    await expect(mpv.loadEmbeddedMpvPlayback(id, playback)).rejects.toThrow('Only addresses');
  });
});
