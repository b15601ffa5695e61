/*
 * Checks what the page around the players does when a stream fails, lacks sound or picture,
 * stalls, or is replaced. Trouble comes from a fail parameter that the demo server answers, from
 * routes that change or stop requests, or from browser methods patched inside the page. The
 * results are read in three places: the diagnostic panel, the video element, and an output element
 * that tells starts, position and issue. Recovery tests first wait for playback, then cause the
 * fault, then lift it, and this order matters because a fault set too early would test the start
 * instead.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { walkWithArrows } from './support/remote-control.ts';
import { expect, test } from './support/test.ts';

const TV = 'Mozilla/5.0 (SMART-TV; LINUX; Tizen 6.0) AppleWebKit/537.36 Chrome/76.0 TV Safari/537.36';

type Query = Record<string, string>;

async function open(page: Page, src: string, query: Query = {}): Promise<void> {
  // The fail parameter of a stream is escaped with the rest of src. It therefore reaches the demo
  // server and is not taken for a parameter of this page.
  await page.goto(`/dev/player?${new URLSearchParams({ src, ...query })}`);
}

const panel = (page: Page): Locator => page.locator('app-playback-diagnostic-panel');
/**
 * A text matches any button whose name contains it. The tests pass a pattern for Retry, so that
 * the name may go on after that word.
 */
const way = (page: Page, name: string | RegExp): Locator => panel(page).getByRole('button', { name });
/**
 * The page's own report in plain words, such as "started 2", "at 57" or "issue none".
 */
const output = (page: Page): Locator => page.locator('output');

const seconds = (page: Page): Promise<number> =>
  page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime);

async function expectPicture(page: Page): Promise<void> {
  // Waits for the panel to go, which also makes this usable right after a retry.
  await expect(panel(page)).toHaveCount(0);
  // A paused video gives false instead of a number and so does not pass. Any position above zero
  // is enough, so tests that need proof of further progress measure it themselves.
  await expect
    .poll(() =>
      page.locator('video').evaluate((video: HTMLVideoElement) => !video.paused && video.currentTime),
    )
    .toBeGreaterThan(0);
}

/** As if the browser could not decode the channel that plays. */
async function failToDecode(page: Page): Promise<void> {
  // The error of a video cannot be assigned, so a property on this element hides the built-in one.
  // It is set before the event, because listeners read the code when the event arrives. It stays
  // on the element, so playing on without an error takes a new one.
  await page.locator('video').evaluate((video) => {
    Object.defineProperty(video, 'error', { value: { code: MediaError.MEDIA_ERR_DECODE } });
    video.dispatchEvent(new Event('error'));
  });
}

/** The channel says that it needs a codec that browsers on this machine lack. */
async function askForHevc(page: Page): Promise<void> {
  await page.route(/\/stream\/1\.m3u8/, async (route) => {
    const response = await route.fetch();
    // Changes only what the playlist declares: "avc1.42c01e,mp4a.40.2" becomes
    // "hvc1.1.6.L93.B0,mp4a.40.2". The media itself stays as it was.
    const body = (await response.text()).replaceAll(/avc1\.\w+/g, 'hvc1.1.6.L93.B0');
    await route.fulfill({ response, body });
  });
}

test.describe('explains a stream', () => {
  const LOAD = 'The stream could not be loaded';
  const NO_ANSWER = 'Could not reach the server';
  // Each row holds the stream with its kind of failure, the title of the message, and a detail
  // expected elsewhere in the panel.
  for (const [stream, title, fact] of [
    ['1.m3u8?fail=401', LOAD, 'HTTP 401'],
    ['1.m3u8?fail=403', LOAD, 'HTTP 403'],
    ['1.m3u8?fail=404', LOAD, 'HTTP 404'],
    ['1.m3u8?fail=500', LOAD, 'HTTP 500'],
    ['1.m3u8?fail=refuse', LOAD, NO_ANSWER],
    ['1.m3u8?fail=html', LOAD, 'The server sent a message instead of the stream'],
    ['1.m3u8?fail=empty', LOAD, 'The server sent nothing'],
    ['1.ts?fail=404', LOAD, 'HTTP 404'],
    ['film.mp4?fail=404', LOAD, 'HTTP 404'],
    ['1.ts?fail=refuse', LOAD, NO_ANSWER],
    ['film.mp4?fail=refuse', LOAD, NO_ANSWER],
    ['1.ts?fail=html', LOAD, 'The server sent a message instead of the stream'],
    ['1.ts?fail=empty', LOAD, 'The server sent nothing'],
    ['1?fail=html', LOAD, 'The server sent a message instead of the stream'],
    ['1.mpd?fail=404', LOAD, 'HTTP 404'],
  ]) {
    // DASH is tried in html5 alone, and the other fourteen streams in both engines, which makes 29
    // tests.
    for (const engine of stream.includes('mpd') ? ['html5'] : ['html5', 'videojs']) {
      test(`${stream} in ${engine}`, async ({ page, demo }) => {
        await open(page, `${demo}/stream/${stream}`, { engine });
        await expect(panel(page).getByRole('status')).toContainText(title);
        await expect(panel(page)).toContainText(fact);
        await expect(way(page, /^Retry/)).toBeVisible();
      });
    }
  }

  for (const [stream, engine] of [
    ['2.m3u8', 'html5'],
    ['2.m3u8', 'videojs'],
    ['4.mpd', 'html5'],
    ['8.ts', 'html5'],
  ]) {
    test(`${stream} that breaks off in ${engine}`, async ({ page, demo }) => {
      await open(page, `${demo}/stream/${stream}`, { engine });
      // The stream has to start before its pieces are taken away, or this would be a failure to
      // load and not one that breaks off.
      await expect(output(page)).toContainText('started 1');
      // The last one breaks off by itself.
      await page.route(/\.(ts|m4s)$/, (route) => route.fulfill({ status: 404 }));
      // The player may report either a loading or a decoding failure, and both are accepted. What
      // is already buffered can still play before that, hence the long wait.
      await expect(panel(page)).toContainText(/could not (be loaded|decode)/, { timeout: 50_000 });
      if (stream === '8.ts') await expect(way(page, /^Retry/)).toBeVisible();
    });
  }

  const UNREADABLE = 'This stream container is likely unsupported by the browser player';
  // The optional fourth entry adds to the query or overrides it. Rows therefore differ in length,
  // which is why the list is cast.
  for (const [src, title, fact, query = {}] of [
    // The server counts the first try, and refuses to be asked about it.
    ['/movie/strict-count/demo/1.avi', UNREADABLE, 'MPV, VLC', { kind: 'film' }],
    ['udp://@239.0.0.1:1234', UNREADABLE, 'MPV, VLC', { engine: 'videojs' }],
    ['/movie/demo/demo/1.mp4?fail=html', LOAD, 'sent a message instead', { kind: 'film' }],
    ['/live/demo/demo/1.ts?fail=403', LOAD, 'account may have expired'],
    ['/live/demo/demo/1.ts?fail=503', LOAD, 'Check the stream URL, headers, or provider availability'],
  ] as [string, string, string, Query?][])
    test(src, async ({ page, demo }) => {
      // A leading slash is replaced by the demo server's address, while the udp address has none
      // and passes unchanged. Because query comes after engine, that row runs in videojs instead
      // of html5.
      await open(page, src.replace(/^\//, `${demo}/`), { engine: 'html5', ...query });
      await expect(panel(page).getByRole('status')).toContainText(title);
      await expect(panel(page)).toContainText(fact);
    });

  for (const stream of ['1.m3u8', '1.ts'])
    test(`${stream} that pages may not read`, async ({ page, demo }) => {
      // The server does answer here, but the browser keeps the answer from the page, so the
      // message speaks of access and not of an HTTP status.
      await open(page, `${demo}/stream/${stream}?fail=no-cors`, { engine: 'html5' });
      await expect(panel(page).getByRole('status')).toContainText('could not access this stream');
    });

  test('that never comes', async ({ page, demo }) => {
    // Replaces the page's timers, so it has to come before the page sets any.
    await page.clock.install();
    const request = page.waitForRequest(/\/stream\/1\.ts\?fail=hang/);
    await open(page, `${demo}/stream/1.ts?fail=hang`, { engine: 'html5' });
    // The clock may jump only once the request is out. Before that, the wait that should run out
    // might not have begun.
    await request;
    // Fires the timers due within 31 seconds, so the player must give up on a silent server within
    // that time.
    await page.clock.fastForward(31_000);
    await expect(panel(page).getByRole('status')).toContainText(LOAD);
  });

  test('that needs a codec the browser lacks', async ({ page, demo }) => {
    // The route has to be in place before the page asks for the playlist.
    await askForHevc(page);
    await open(page, `${demo}/stream/1.m3u8`, { engine: 'html5' });
    await expect(panel(page).getByRole('status')).toContainText('stream codec is likely unsupported');
    await expect(panel(page)).toContainText('Detected codecs: HEVC');
  });
});

test.describe('tells what the user misses', () => {
  const notice = (page: Page): Locator => page.locator('app-missing-half-notice');
  // Stream, engine, which half is missing, and the reason the notice gives. The Matroska film has
  // no codec name in its reason, only a general sentence.
  for (const [stream, engine, title, reason] of [
    ['stream/ac3.ts', 'videojs', 'No sound', 'AC-3'],
    ['stream/ac3.m3u8', 'html5', 'No sound', 'AC-3'],
    ['stream/eac3.m3u8', 'videojs', 'No sound', 'E-AC-3'],
    ['stream/mp2.m3u8', 'videojs', 'No sound', 'MP2'],
    ['stream/hevc.ts', 'artplayer', 'No picture', 'HEVC'],
    ['stream/hevc.m3u8', 'videojs', 'No picture', 'HEVC'],
    ['stream/mpeg2.ts', 'html5', 'No picture', 'MPEG-2 Video'],
    ['stream/mpeg2.m3u8', 'artplayer', 'No picture', 'MPEG-2 Video'],
    ['movie/demo/demo/2.mkv', 'videojs', 'No sound', 'in a format that this player cannot play'],
  ]) {
    test(`${title} in ${engine} with ${stream}`, async ({ page, demo }) => {
      await open(page, `${demo}/${stream}`, { engine });
      await expect(notice(page)).toContainText(title);
      await expect(notice(page)).toContainText(reason);
      // It stays while the other half plays.
      const start = await seconds(page);
      // Two more seconds of playback show that the half which works goes on, and that the notice
      // is still there after them.
      await expect.poll(() => seconds(page)).toBeGreaterThan(start + 2);
      await expect(notice(page)).toBeVisible();
    });
  }

  test('in one line over a small picture, until the user wants to know more', async ({ page, demo }) => {
    // Set before the page opens, so the notice is laid out for the narrow picture from the start.
    await page.setViewportSize({ width: 400, height: 700 });
    await open(page, `${demo}/stream/ac3.ts`, { engine: 'html5' });
    await expect(notice(page).getByText('No sound')).toBeVisible();
    // The reason is part of the notice but not visible until the button is pressed.
    await expect(notice(page).getByText('AC-3')).toBeHidden();
    await notice(page).getByRole('button', { name: 'More' }).click();
    await expect(notice(page).getByText('AC-3')).toBeVisible();
  });

  test('and nothing where all is there', async ({ page, demo }) => {
    await open(page, `${demo}/stream/1.m3u8`, { engine: 'html5' });
    await expect(output(page)).toContainText(/at \d+/);
    // Absence is true at once, so a notice that comes late would be missed without this pause.
    await page.waitForTimeout(4000);
    await expect(notice(page)).toHaveCount(0);
    await expect(page.locator('app-stream-loading')).toHaveCount(0);
  });

  test('what is loading, from the start and later', async ({ page, demo }) => {
    // Tied to its text, since other elements on the page may have the status role too.
    const loading = page.getByRole('status').filter({ hasText: 'Loading Test stream 0' });
    await open(page, `${demo}/stream/1.ts?fail=slow`, { engine: 'html5' });
    // The slow answer leaves time to see the message before the picture comes. Afterwards it must
    // be gone.
    await expect(loading).toBeVisible();
    await expectPicture(page);
    await expect(loading).toHaveCount(0);
  });
});

for (const engine of ['html5', 'videojs', 'artplayer']) {
  test(`${engine} goes on behind a damaged piece`, async ({ page, demo }) => {
    await open(page, `${demo}/stream/damaged.m3u8`, { engine });
    await expectPicture(page);
    // One in six is, so the next one comes within 24 seconds.
    await page
      .locator('video')
      .evaluate((video) => new Promise((damage) => video.addEventListener('error', damage, { once: true })));
    await expectPicture(page);
    // The position was above zero before the damage as well, so only five more seconds from here
    // prove that playback goes on.
    const start = await seconds(page);
    await expect.poll(() => seconds(page)).toBeGreaterThan(start + 5);
    // The player has to get over the damage by itself, without reporting an issue to the user.
    await expect(output(page)).toContainText('issue none');
  });

  test(`${engine} waits for a server that is away for 20 seconds`, async ({ page, demo }) => {
    await open(page, `${demo}/stream/0.m3u8`, { engine });
    await expectPicture(page);
    // Stops playlists and media alike, as when nothing listens at the server's address. What is
    // already buffered can still play.
    await page.route(/\/(stream|media)\//, (route) => route.abort('connectionrefused'));
    await page.waitForTimeout(20_000);
    await page.unrouteAll();
    // Measured after the server is back, so seconds that played from the buffer during the outage
    // do not count.
    const start = await seconds(page);
    await expect.poll(() => seconds(page), { timeout: 40_000 }).toBeGreaterThan(start + 12);
    await expect(output(page)).toContainText('issue none');
  });
}

for (const engine of ['html5', 'videojs'])
  test(`${engine} goes on when the server counts from the beginning again`, async ({ page, demo }) => {
    // Read anew at every request for the playlist, so changing it later changes the numbering
    // while the channel runs.
    let first = 1000;
    await page.route(/0\.m3u8$/, async (route) => {
      const response = await route.fetch();
      // Finds the digits that follow "SEQUENCE:" or "indigo/", so the playlist's count and the
      // names of its pieces move together. With first at 1000, 12 becomes 1012 in both places.
      const numbers = /(?<=SEQUENCE:|indigo\/)\d+/g;
      const body = (await response.text()).replace(numbers, (number) => `${first + Number(number)}`);
      await route.fulfill({ response, body });
    });
    await open(page, `${demo}/stream/0.m3u8`, { engine });
    await expectPicture(page);
    // The next playlist falls back from numbers like 1012 to numbers like 12, as if the server had
    // been restarted.
    first = 0;
    // What was loaded before lasts for some seconds.
    await expect(output(page)).toContainText('started 2', { timeout: 50_000 });
    await expectPicture(page);
  });

test('a channel goes on after a damaged moment', async ({ page, demo }) => {
  await open(page, `${demo}/stream/1.ts`, { engine: 'html5' });
  // Playback runs in real time, so reaching this position alone takes longer than eleven seconds.
  await expect.poll(() => seconds(page), { timeout: 60_000 }).toBeGreaterThan(11);
  await page.evaluate(() => {
    const { prototype } = SourceBuffer;
    const append = prototype.appendBuffer;
    // Fails once. The original method is put back before the throw, so the next append works and
    // the channel can start again.
    prototype.appendBuffer = () => {
      prototype.appendBuffer = append;
      throw new DOMException('The decoder has failed', 'InvalidStateError');
    };
  });
  // The second start shows that the player began anew and did not simply carry on with the damaged
  // buffer.
  await expect(output(page)).toContainText('started 2');
  await expectPicture(page);
});

test('a channel goes on after its server has hung up and been away for some seconds', async ({
  page,
  demo,
}) => {
  await open(page, `${demo}/stream/1.ts`, { engine: 'html5' });
  await expect.poll(() => seconds(page), { timeout: 60_000 }).toBeGreaterThan(11);
  // This catches new requests but leaves the running connection alone. It has to be set before
  // that one breaks, or the first attempt to reconnect would succeed.
  await page.route(/\.ts$/, (route) => route.abort('connectionrefused'));
  await page.evaluate(() => {
    const { prototype } = ReadableStreamDefaultReader;
    const read = prototype.read;
    // Breaks the running connection once and then restores the method, so the reader of the next
    // connection works normally.
    prototype.read = () => {
      prototype.read = read;
      return Promise.reject(new TypeError('network error'));
    };
  });
  // Seen while the server is still away, which proves that the player is waiting. Only then are
  // requests let through again.
  await expect(page.getByText('Your provider gives no stream yet')).toBeVisible();
  await page.unrouteAll();
  await expect(output(page)).toContainText('started 2');
  await expectPicture(page);
});

test('a refused film ends, also its sound', async ({ page, demo }) => {
  await open(page, `${demo}/stream/expired.m3u8`, { engine: 'videojs', kind: 'film', start: '12' });
  await expect(panel(page)).toContainText('denied access to the media segments', { timeout: 60_000 });
  await expect(panel(page)).toContainText('HTTP 403');
  // With the element gone, nothing is left that could go on playing sound.
  await expect(page.locator('video')).toHaveCount(0);
});

test.describe('gets on after a failure', () => {
  test('with a retry, where the film was', async ({ page, demo }) => {
    let breakOff = (): void => undefined;
    // The body of a promise runs at once, so breakOff already holds the real function when the
    // next line runs.
    const isBroken = new Promise<void>((resolve) => (breakOff = resolve));
    // Its last minute.
    await page.route(/\/(1[5-9]|2\d)\.m4s$/, async (route) => {
      await isBroken;
      // Without this header the page could not read the answer, and the refusal would look like a
      // lost connection instead of a 403.
      await route.fulfill({ status: 403, headers: { 'access-control-allow-origin': '*' } });
    });
    await open(page, `${demo}/stream/film.m3u8`, { engine: 'html5', kind: 'film', start: '10' });
    await expect(output(page)).toContainText(/at 1\d/);
    // Far from the 10 seconds in the query, so the position after the retry tells which of the two
    // was kept.
    await page.locator('video').evaluate((video: HTMLVideoElement) => (video.currentTime = 50));
    await expect(output(page)).toContainText(/at 5\d/);
    breakOff();
    const reason = 'The server denied access to the media segments';
    await expect(panel(page)).toContainText(reason, { timeout: 30_000 });
    await page.unrouteAll();
    await way(page, /^Retry/).click();
    await expectPicture(page);
    // Anything from 50 to 69 fits, which allows for playback since the seek but not for a start at
    // 10 again.
    await expect(output(page)).toContainText(/at [56]\d/);
  });

  test('by itself when the network is back, unless the server had refused', async ({ page, demo }) => {
    // Changes the stream within the same page, because a new page could not be loaded while the
    // browser is offline.
    const choose = async (stream: string): Promise<void> => {
      await page.getByLabel('Address').fill(`${demo}/stream/${stream}`);
      await page.keyboard.press('Enter');
    };
    await open(page, `${demo}/stream/1.m3u8`, { engine: 'html5' });
    await expectPicture(page);
    await page.context().setOffline(true);
    await choose('2.m3u8');
    await panel(page).waitFor();
    await page.context().setOffline(false);
    // No button is pressed, so the return of the network alone has to bring the picture.
    await expectPicture(page);

    await choose('1.m3u8?fail=403');
    await panel(page).waitFor();
    // Counting starts after the panel is there, so the refused request itself is not included.
    let requests = 0;
    page.on('request', () => (requests += 1));
    await page.context().setOffline(true);
    // Going offline and back gives the page the same signal as above, but after a 403 it must not
    // try again.
    await page.context().setOffline(false);
    await page.waitForTimeout(1000);
    expect(requests).toBe(0);
  });

  test('in another player, for this stream only', async ({ page, demo }) => {
    // Answers successfully with text in place of media, so loading works and decoding fails. The
    // header lets the page read it.
    await page.route(/\/media\/.*\.(ts|m4s)$/, (route) =>
      route.fulfill({ body: 'No video', headers: { 'access-control-allow-origin': '*' } }),
    );
    await open(page, `${demo}/stream/2.m3u8`, { engine: 'html5' });
    await expect(panel(page)).toContainText('The browser player could not decode this stream');
    // Lifted before the other player is chosen, since that one needs real media.
    await page.unrouteAll();
    await way(page, 'Try Video.js').click();
    await expectPicture(page);
    await expect(page.locator('app-framework-player')).toHaveCount(1);
    // A new address ends the choice made for the stream before, so the html5 player has to return.
    await page.getByLabel('Address').fill(`${demo}/stream/1.m3u8`);
    await page.keyboard.press('Enter');
    await expect(page.locator('app-html-video-player')).toHaveCount(1);
    await expectPicture(page);
  });

  test('with another copy', async ({ page, demo }) => {
    await open(page, `${demo}/stream/1.m3u8?fail=404`, { engine: 'html5', copies: '7' });
    const copies = panel(page).getByRole('group', { name: 'Try another source' });
    // Of seven copies two are left to the sources list, so five are offered here: 7 - 2 = 5.
    await expect(copies).toContainText('+2 more in the sources list');
    // Positions count from zero, so the second button belongs to copy-1, and the fifth one below
    // to copy-4.
    await copies.getByRole('button', { name: 'Check availability' }).nth(1).click();
    await expect(output(page)).toContainText('check copy-1:xtream:1');
    await copies.getByRole('button', { name: 'Play from this source' }).nth(4).click();
    await expect(output(page)).toContainText('play copy-4:xtream:4');
  });

  test('without a word when a live channel has another format', async ({ page, demo }) => {
    // The ts entry gives the page a second address for the same channel, which it has to take
    // without showing the panel.
    await open(page, `${demo}/stream/1.m3u8?fail=404`, { engine: 'html5', ts: `${demo}/stream/1.ts` });
    await expectPicture(page);
    await expect(output(page)).toContainText('issue none');
  });
});

test.describe("behind the program's cache", () => {
  // This group needs the service worker, because the case it checks arises only when one sits
  // between page and server.
  test.use({ serviceWorkers: 'allow' });

  test('does not mistake a server that is silent for one that answers', async ({ page, demo }) => {
    await open(page, `${demo}/stream/1.m3u8`, { engine: 'html5' });
    // From now on the program's cache stands between the page and the server.
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    await open(page, `${demo}/stream/1.m3u8?fail=refuse`, { engine: 'html5' });
    await expect(panel(page).getByRole('status')).toContainText('The stream could not be loaded');
    // A worker could answer in the server's place. A refused connection must still not be shown as
    // an HTTP status.
    await expect(panel(page)).not.toContainText('HTTP');
  });
});

for (const [film, start] of [
  ['film.ts?fail=no-ranges', 10],
  ['film.ts', 400],
] as const) {
  test(`begins ${film} where it shall`, async ({ page, demo }) => {
    await open(page, `${demo}/stream/${film}`, { engine: 'html5', kind: 'film', start: `${start}` });
    // Cutting the last digit leaves room for the seconds that pass: 400 becomes "at 40", which
    // also fits "at 403".
    await expect(output(page)).toContainText(`at ${start / 10}`, { timeout: 90_000 });
    await expectPicture(page);
  });
}

test('leaves an HD channel during a long pause, and comes back to its live picture', async ({
  page,
  demo,
}) => {
  const connections: string[] = [];
  // Records openings and endings in one list, so their order can be checked as well as their
  // number.
  page.on('request', (request) => request.url().endsWith('/14.ts') && connections.push('opened'));
  page.on('requestfailed', (request) => request.url().endsWith('/14.ts') && connections.push('closed'));
  // Installed before the page opens, so the minute of pause can be skipped instead of waited for.
  await page.clock.install();
  await open(page, `${demo}/stream/14.ts`, { engine: 'html5' });
  await expectPicture(page);
  await page.locator('video').evaluate((video: HTMLVideoElement) => video.pause());
  await page.clock.fastForward(61_000);
  // The connection must be closed by the pause alone, with no new one opened while it lasts.
  await expect.poll(() => connections).toEqual(['opened', 'closed']);
  // Resuming has to open exactly one more connection, since the old one was given up.
  await page.locator('video').evaluate((video: HTMLVideoElement) => video.play());
  await expect.poll(() => connections).toEqual(['opened', 'closed', 'opened']);
  await expectPicture(page);
});

test('plays on while the same record stays, and starts anew for another one', async ({ page, demo }) => {
  await open(page, `${demo}/stream/1.m3u8`, { engine: 'html5' });
  await expectPicture(page);
  const marked = page.locator('video.marked');
  // The mark lives on the element itself. It survives as long as the player keeps that element,
  // and is lost when a new one takes its place.
  await page.locator('video').evaluate((video) => video.classList.add('marked'));
  await page.getByRole('button', { name: 'Rename' }).click();
  // A changed name alone must not interrupt playback, while Again has to bring a new element.
  await expect(marked).toHaveCount(1);
  await page.getByRole('button', { name: 'Again' }).click();
  await expect(marked).toHaveCount(0);
  await expectPicture(page);
});

test('leaves nothing of the channels that the user zapped past', async ({ page, demo }) => {
  await open(page, `${demo}/stream/3.ts`);
  await expectPicture(page);
  const address = page.getByLabel('Address');
  // Set up before the loop, as the request may leave before the loop ends. The pattern fits the
  // last address but not 17.ts.
  const lastRequest = page.waitForRequest(/\/stream\/1\.ts$/);
  for (const stream of ['1.m3u8', '4.mpd', '10.ts', '2.m3u8', '17.ts', '3.ts', '1.ts']) {
    await address.fill(`${demo}/stream/${stream}`);
    await address.press('Enter');
    // Up to 150 ms, different each time, so streams are left at different points of their start.
    await page.waitForTimeout(Math.random() * 150);
  }
  await lastRequest;
  await expectPicture(page);
  await expect(page.locator('video')).toHaveCount(1);
  // Collected only now that the last channel plays. That channel is one long response, so a new
  // request in the next five seconds would come from one that was left, such as a playlist being
  // reloaded.
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  await page.waitForTimeout(5000);
  expect(asked).toEqual([]);
});

test('shows nothing of the account, and copies only what it says', async ({ page, demo }) => {
  // The name and password in the path are the words searched for in everything shown or copied
  // below.
  const src = `${demo}/live/anna/s3cret/1.m3u8`;
  await page.addInitScript(() => {
    addEventListener('copy', () => {
      // Keeps what is copied without reading the clipboard. It relies on the text being in the
      // focused field when the copy event comes.
      document.body.dataset['copied'] = (document.activeElement as HTMLTextAreaElement).value;
    });
  });
  const copied = () => page.evaluate(() => document.body.dataset['copied'] ?? '');
  await open(page, src, { engine: 'html5' });
  await panel(page).getByText('Technical details').click();
  await panel(page).getByRole('button', { name: 'Copy diagnostics' }).click();
  await expect(panel(page)).toContainText('Diagnostics copied');
  expect(JSON.parse(await copied())).toMatchObject({ app: 'Tivox', stage: 'manifest', runtime: 'browser' });
  // The diagnostics may contain neither the account nor the start of the demo server's local
  // address.
  expect(await copied()).not.toMatch(/anna|s3cret|127\.0/);

  const copyAddress = panel(page).getByRole('button', { name: 'Copy stream URL' });
  await copyAddress.hover();
  await expect(page.locator('.mat-mdc-tooltip')).toContainText('/live/[Redacted]/[Redacted]/1.m3u8');
  await copyAddress.click();
  // The address is shown with the account redacted but copied in full, because that is what this
  // button says it does.
  await expect.poll(copied).toBe(src);
  // Tooltips are drawn in the overlay container outside the player view, so both have to be read.
  const texts = await page.locator('app-web-player-view, .cdk-overlay-container').allInnerTexts();
  expect(texts.join()).not.toMatch(/anna|s3cret/);
});

test('is used with the keyboard', async ({ page, demo }) => {
  await open(page, `${demo}/stream/1.ts`, { engine: 'html5' });
  await expectPicture(page);
  // Puts the focus on a control of the player, from where it has to move when the panel appears.
  await page.getByRole('button', { name: 'Pause' }).focus();
  await failToDecode(page);
  await expect(way(page, /^Retry/)).toBeFocused();
  // Enter goes to whatever has the focus, so this works only because the focus has moved to Retry.
  await page.keyboard.press('Enter');
  await expectPicture(page);
});

test.describe('with a remote control', () => {
  test.use({ userAgent: TV });

  test('comes out of fullscreen and leads to the ways out', async ({ page, demo }) => {
    await open(page, `${demo}/stream/1.ts`, { engine: 'html5' });
    await expectPicture(page);
    await page.getByRole('button', { name: 'Fullscreen' }).press('Enter');
    await expect
      .poll(() => page.evaluate(() => document.fullscreenElement?.tagName))
      .toBe('APP-WEB-PLAYER-VIEW');
    // The failure comes while the view fills the screen, and from here the test uses keys alone.
    await failToDecode(page);
    await expect(way(page, /^Retry/)).toBeFocused();
    expect(await walkWithArrows(page)).toEqual([]);
    await panel(page).getByText('Technical details').press('Enter');
    await expect(panel(page).getByText('Diagnostic code')).toBeVisible();
    await way(page, /^Retry/).press('Enter');
    await expectPicture(page);
    // After the retry the panel and its button are gone, so the focus has to land on another
    // button in the view. Otherwise a remote control would have no place to start from.
    await expect(page.locator('app-web-player-view button:focus')).toHaveCount(1);
  });
});

for (const [theme, width] of [
  ['dark', 1280],
  ['light', 400],
] as const) {
  test(`the panel is accessible in the ${theme} theme, ${width} px wide`, async ({ page, demo }) => {
    await page.setViewportSize({ width, height: 800 });
    // Reduced motion keeps animations from disturbing the check, for example by catching a colour
    // halfway through a fade.
    await page.emulateMedia({ reducedMotion: 'reduce', colorScheme: theme });
    await open(page, `${demo}/stream/1.m3u8?fail=404`, { engine: 'html5', copies: '2' });
    // Opened first, so that the details are part of both the accessibility check and the measured
    // width.
    await panel(page).getByText('Technical details').click();
    expect(await accessibilityFaults(page, 'app-web-player-view')).toEqual([]);
    // Counts the pixels by which the content is wider than the panel. A content of 412 in a panel
    // of 400 would give 12, and zero means no scrolling sideways.
    const overflow = await panel(page).evaluate((element) => element.scrollWidth - element.clientWidth);
    expect(overflow).toBe(0);
  });
}
