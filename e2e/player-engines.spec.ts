/*
 * Plays demo streams in a real browser through three player engines and checks what reaches the
 * video element. A test loads the player page with engine, stream and options in its query, acts
 * through labelled controls or keys, then reads position, size, sound and cues from the element
 * itself. Loading the page anew gives a clean start, while play swaps the stream inside the same
 * page, which the library and memory tests depend on. Playback runs in real time, so most results
 * are polled, and listeners or routes are set before the action they are to observe.
 */
import type { CDPSession, Locator, Page, Response } from '@playwright/test';
import { clearKey } from '../demo/streams/clear-key.ts';
import { expect, test } from './support/test.ts';

/**
 * The literal tuple gives both the values to loop over and the Engine union. A name added here
 * joins the loops over ENGINES, but not the tests that list their engines by hand.
 */
const ENGINES = ['videojs', 'html5', 'artplayer'] as const;
type Engine = (typeof ENGINES)[number];

const player = (page: Page): Locator => page.locator('app-player-page');
const settings = (page: Page): Locator => page.getByRole('dialog', { name: 'Settings' });
/**
 * The callback runs inside the page, so it cannot use variables of the test, and its result must
 * survive being sent back. Exactly one video may match: with two in the player, evaluate throws.
 */
const media = <Value>(page: Page, read: (video: HTMLVideoElement) => Value): Promise<Value> =>
  player(page).locator('video').evaluate(read);
const seconds = (page: Page): Promise<number> => media(page, (video) => video.currentTime);

/** Without what lies over it. */
const picture = (page: Page): Promise<Buffer> =>
  player(page).locator('video').screenshot({ style: 'app-engine-controls { display: none }' });
/**
 * Without exact, a name matches any label that contains it regardless of case, so "de" would also
 * fit "Deutsch".
 */
const choose = (page: Page, group: string, name: string): Promise<void> =>
  settings(page).getByRole('radiogroup', { name: group }).getByRole('radio', { name, exact: true }).click();

async function open(
  page: Page,
  engine: Engine,
  src: string,
  more: Record<string, string> = {},
): Promise<void> {
  // URLSearchParams escapes the stream's address, so a query inside src stays part of src. Entries
  // in more come last and would replace engine or src if they had the same name.
  await page.goto(`/dev/player?${new URLSearchParams({ engine, src, ...more })}`);
}

/** Another stream in the same page. */
async function play(page: Page, src: string): Promise<void> {
  // The document is not loaded again, so scripts, listeners and leftover objects from the stream
  // before are still there.
  await player(page).getByRole('textbox', { name: 'Address' }).fill(src);
  await player(page).locator('[name=play]').click();
}

/** The picture moves, and there is sound. */
async function expectPlaying(page: Page, hasPicture = true): Promise<void> {
  // Matches a count of at least one, such as "started 1" or "started 12", but not "started 0".
  await expect(player(page).getByText(/started [1-9]/)).toBeVisible();
  // Both are taken before the polls, as the base that later readings are compared with.
  const [start, first] = [await seconds(page), await picture(page)];
  // From 3.2 seconds the position must pass 4.2, so a stream that shows one frame and stalls does
  // not count.
  await expect.poll(() => seconds(page)).toBeGreaterThan(start + 1);
  // Compares the bytes of two screenshots. A still picture never differs from the first, hence the
  // switch for streams without a picture.
  if (hasPicture) await expect.poll(async () => (await picture(page)).equals(first)).toBe(false);
  // A count kept by Chromium that the DOM types do not know, hence the cast. It grows as audio is
  // decoded, so it proves sound without anyone hearing it.
  const sound = (): Promise<number> =>
    media(
      page,
      (video) => (video as unknown as { webkitAudioDecodedByteCount: number }).webkitAudioDecodedByteCount,
    );
  await expect.poll(sound).toBeGreaterThan(1000);
}

/**
 * path is added to the demo server's address, and a missing only means that every engine takes the
 * stream. What else an entry holds, kind and key, goes into the page's query under the same name.
 */
const STREAMS: Record<string, { path: string; kind?: string; key?: string; only?: readonly Engine[] }> = {
  'a live HLS channel': { path: '/stream/0.m3u8' },
  'a live HLS channel with qualities': { path: '/stream/1.m3u8' },
  'an HLS film': { path: '/stream/film.m3u8', kind: 'film' },
  'a live MPEG-TS channel': { path: '/stream/3.ts' },
  'a live channel without an ending': { path: '/live/demo/demo/3' },
  'a live HLS channel without an ending': { path: '/stream/13' },
  'an HD film in MPEG-TS': { path: '/stream/film.ts', kind: 'film' },
  'a live DASH channel': { path: '/stream/4.mpd', only: ['html5', 'artplayer'] },
  'an encrypted DASH channel': {
    path: '/stream/5.mpd',
    key: `${clearKey.id}:${clearKey.key}`,
    only: ['html5', 'artplayer'],
  },
  'an earlier programme in MPEG-TS': { path: '/timeshift/demo/demo/2/2026-01-01:10-00/3.ts', kind: 'film' },
  'a DASH film': { path: '/stream/film.mpd', kind: 'film', only: ['html5', 'artplayer'] },
  'an MP4 film': { path: '/movie/demo/demo/1.mp4', kind: 'film' },
  'a radio station': { path: '/radio/1.mp3' },
};

for (const engine of ENGINES) {
  // Taking path and only out leaves more with just the query fields. For the encrypted channel
  // that is key, made of the id, a colon and the key.
  for (const [name, { path, only, ...more }] of Object.entries(STREAMS)) {
    // Three of the thirteen streams leave out videojs, so it gets ten tests and the other two
    // engines thirteen each.
    if (only && !only.includes(engine)) continue;
    test(`${engine} plays ${name}`, async ({ page, demo }) => {
      await open(page, engine, demo + path, more);
      // A radio station has no moving picture, so for it only the position and the sound are
      // checked.
      await expectPlaying(page, !path.startsWith('/radio'));
    });
  }
}

/** The subtitles on the picture at this moment. */
const subtitle = (page: Page): Promise<string> =>
  media(page, (video) =>
    [...video.textTracks]
      .filter(({ mode }) => mode === 'showing')
      .flatMap(({ activeCues }) => [...(activeCues ?? [])].map((cue) => (cue as VTTCue).text))
      .join(),
  );

// The DASH film is paired with html5 and artplayer alone, as in the table of streams.
for (const [engine, path] of [
  ['videojs', '/stream/film.m3u8'],
  ['html5', '/stream/film.m3u8'],
  ['html5', '/stream/film.mpd'],
  ['artplayer', '/stream/film.m3u8'],
  ['artplayer', '/stream/film.mpd'],
] as const) {
  test(`${engine} lets choose place, quality, sound and subtitles of ${path}`, async ({ page, demo }) => {
    const requests: string[] = [];
    // Listening starts before the page opens. Otherwise the later claim that no German sound was
    // requested would miss the first requests.
    page.on('request', (request) => requests.push(request.url()));
    // The start is 20 seconds into the film, so the first poll passes only if playback did not
    // begin at zero.
    await open(page, engine, demo + path, { kind: 'film', start: '20' });
    await expect.poll(() => seconds(page)).toBeGreaterThan(20);
    await player(page).getByRole('slider', { name: 'Playback position' }).fill('60');
    await expect.poll(() => seconds(page)).toBeGreaterThan(60);

    await player(page).getByRole('button', { name: 'Settings' }).click();
    // The height of the decoded picture, not the label in the menu. It changes once frames of the
    // chosen quality are really shown.
    const height = (): Promise<number> => media(page, (video) => video.videoHeight);
    await choose(page, 'Quality', '180p');
    await expect.poll(height).toBe(180);
    await choose(page, 'Quality', '360p');
    await expect.poll(height).toBe(360);
    await choose(page, 'Quality', 'Auto');

    // Must hold before the choice, or the request found afterwards would not prove that the choice
    // caused it.
    expect(requests.some((url) => url.includes('/tracks/german/'))).toBe(false);
    // The same track is labelled by its language code in the DASH film and by its name in the HLS
    // film.
    await choose(page, 'Audio tracks', path.endsWith('mpd') ? 'de' : 'Deutsch');
    await expect.poll(() => requests.some((url) => url.includes('/tracks/german/'))).toBe(true);

    // Nothing may show before the user chooses, so the German words below can only come from the
    // choice.
    expect(await subtitle(page)).toBe('');
    await choose(page, 'Subtitles', 'Deutsch');
    // The cue depends on the moment of playback, so one word out of several is enough. The English
    // list shares none of these words, which tells the two languages apart.
    await expect.poll(() => subtitle(page)).toMatch(/Zeiger|Viertel|Hälfte|Gleich/);
    await choose(page, 'Subtitles', 'English');
    await expect.poll(() => subtitle(page)).toMatch(/hand|quarter|Half|home/);
    await choose(page, 'Subtitles', 'Off');
    await expect.poll(() => subtitle(page)).toBe('');
    // Checks at the end that all the switching has left the film running with picture and sound.
    await expectPlaying(page);
  });
}

for (const engine of ['html5', 'artplayer'] as const) {
  test(`${engine} shows subtitle files of the user, later and larger on demand`, async ({ page, demo }) => {
    await open(page, engine, `${demo}/movie/demo/demo/1.mp4`, { kind: 'film' });
    await player(page).getByRole('button', { name: 'Settings' }).click();
    // Waiting begins before the click and is awaited after it, since the chooser may open before a
    // later call could listen for it.
    const chooser = page.waitForEvent('filechooser');
    await settings(page).getByRole('button', { name: 'Load subtitle file' }).click();
    // One cue that covers the first 40 seconds, long enough to stay on the picture for the rest of
    // the test.
    const text = '1\n00:00:00,000 --> 00:00:40,000\nЗдравствуйте';
    // Turns the text into Windows-1251. The letter З is U+0417, less 0x350 gives 0xC7, and latin1
    // writes that as one byte. Digits, arrow and line breaks lie outside the range and stay as
    // they are. The bytes are not valid UTF-8, so the text comes out right only if the encoding is
    // recognised.
    const buffer = Buffer.from(
      text.replace(/[А-я]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0x350)),
      'latin1',
    );
    await (await chooser).setFiles({ name: 'film.srt', mimeType: 'application/x-subrip', buffer });
    await expect.poll(() => subtitle(page)).toBe('Здравствуйте');

    const showLater = settings(page).getByRole('button', { name: 'Show subtitles later' });
    await showLater.click();
    // One click moves the cue's start from 0 to 0.5 seconds. While the track has no cues the
    // reading is undefined, and the poll goes on.
    await expect.poll(() => media(page, (video) => video.textTracks[0].cues?.[0].startTime)).toBe(0.5);

    // Past one second the delayed cue, which starts at 0.5, is on the picture.
    await expect.poll(() => media(page, (video) => video.currentTime)).toBeGreaterThan(1);
    // With the film paused the frame stands still, so a changed screenshot comes from the size of
    // the subtitles and not from the film.
    await media(page, (video) => video.pause());
    const small = await picture(page);
    await choose(page, 'Subtitle size', '200%');
    await expect.poll(async () => (await picture(page)).equals(small)).toBe(false);
  });
}

test('subtitles come in the language of the program where the stream marks none', async ({ page, demo }) => {
  for (const [engine, format] of [
    ...ENGINES.map((name) => [name, 'm3u8'] as const),
    ['html5', 'mpd'] as const,
  ]) {
    // Each turn loads the page anew, so no choice of subtitles in the running page carries over to
    // the next engine.
    await open(page, engine, `${demo}/stream/film.${format}`, { kind: 'film', captions: 'on' });
    // Four cases share this test, so the message names the engine and format that failed.
    await expect.poll(() => subtitle(page), `${engine} ${format}`).toMatch(/hand|quarter|Half|home/);
  }
});

test('subtitles that a stream shows by itself wait until the user wants some', async ({ page, demo }) => {
  // The demo provider's film, but with German subtitles on from the start.
  await page.route('**/stream/film.m3u8', async (route) => {
    // The real answer is fetched and passed on with its status and headers, and only its text is
    // changed.
    const answer = await route.fetch();
    // The dot does not cross a line break, so the match stays within the one line that names
    // German subtitles, and its DEFAULT=NO becomes DEFAULT=YES. If that line had its parts in
    // another order nothing would be replaced, and the wait for German words below would fail.
    const list = (await answer.text()).replace(/(TYPE=SUBTITLES.*?"Deutsch".*?DEFAULT=)NO/, '$1YES');
    await route.fulfill({ response: answer, body: list });
  });
  const src = `${demo}/stream/film.m3u8`;
  for (const engine of ENGINES) {
    await open(page, engine, src, { kind: 'film', captions: 'off' });
    // More than a second of playback passes here, so the empty subtitle below is not just a
    // reading taken too early.
    await expectPlaying(page);
    expect(await subtitle(page), engine).toBe('');
    await open(page, engine, src, { kind: 'film', captions: 'on' });
    await expect.poll(() => subtitle(page), engine).toMatch(/Zeiger|Viertel|Hälfte|Gleich/);
  }
});

test.describe('with its own controls', () => {
  const own = { kind: 'film', controls: 'own' };

  test('the first framework has menus for quality and shape', async ({ page, demo }) => {
    await open(page, 'videojs', `${demo}/stream/film.m3u8`, own);
    await expectPlaying(page);
    await player(page).getByRole('button', { name: 'Quality' }).press('Enter');
    await player(page).getByRole('menuitemradio', { name: '180p' }).press('Enter');
    await expect.poll(() => media(page, (video) => video.videoHeight)).toBe(180);
    await player(page).getByRole('button', { name: 'Aspect ratio' }).press('Enter');
    await player(page).getByRole('menuitemradio', { name: '4:3' }).press('Enter');
    // The size of the element on the page, not of the film. One digit of precision allows less
    // than 0.05 either way, so 1.33 passes and the 1.78 of a 16:9 box does not.
    const shape = (): Promise<number> => media(page, (video) => video.clientWidth / video.clientHeight);
    await expect.poll(shape).toBeCloseTo(4 / 3, 1);
  });

  test('the second framework has a menu for the sound', async ({ page, demo }) => {
    await open(page, 'artplayer', `${demo}/stream/film.m3u8`, own);
    await expectPlaying(page);
    await player(page).locator('.art-control-setting').click();
    await player(page).locator('.art-setting-item').getByText('Audio').click();
    // Set up before the click, so that a request sent at once is not missed.
    const german = page.waitForRequest(/tracks\/german/);
    await player(page).getByText('Deutsch').click();
    await german;
  });

  test('the next stream is as loud as the one before, and as silent', async ({ page, demo }) => {
    await open(page, 'html5', `${demo}/movie/demo/demo/1.mp4`, own);
    // The second round changes muted alone, and toMatchObject compares only the fields given, so
    // the volume is not looked at again there.
    for (const sound of [{ volume: 0.3 }, { muted: true }]) {
      // Waits for an element without the mark set below. In the second round this is the one that
      // the first round brought.
      await expect(player(page).locator('video:not([id])')).toBeVisible();
      await player(page)
        .locator('video')
        .evaluate((video, change) => Object.assign(video, change, { id: 'before' }), sound);
      // Starts the stream again. The marked element has an id, so a video without one can only be
      // a new element, and its sound must have been carried over.
      await player(page).locator('[name=again]').click();
      await expect(player(page).locator('video:not([id])')).toBeVisible();
      await expect.poll(() => media(page, ({ volume, muted }) => ({ volume, muted }))).toMatchObject(sound);
    }
  });

  for (const engine of ENGINES) {
    test(`${engine} takes the keys of all players`, async ({ page, demo }) => {
      await open(page, engine, `${demo}/movie/demo/demo/1.mp4`, own);
      await expectPlaying(page);
      const isPaused = (): Promise<boolean> => media(page, ({ paused }) => paused);
      await page.keyboard.press('k');
      await expect.poll(isPaused).toBe(true);
      // Read while paused, so the position holds still and the jump of the arrow key can be
      // measured.
      const start = await seconds(page);
      await page.keyboard.press('ArrowRight');
      // With no decimal digits the result may be off by less than half a second, so from 3.2
      // anything between 7.7 and 8.7 passes.
      await expect.poll(() => seconds(page)).toBeCloseTo(start + 5, 0);
      await page.keyboard.press('m');
      await expect.poll(() => media(page, ({ muted }) => muted)).toBe(true);
      await page.keyboard.press('f');
      // Compared with null inside the page, because a DOM element cannot be sent back to the test.
      // After leaving fullscreen the value is null itself, which can.
      await expect.poll(() => page.evaluate(() => document.fullscreenElement !== null)).toBe(true);
      await page.keyboard.press('f');
      await expect.poll(() => page.evaluate(() => document.fullscreenElement)).toBeNull();
    });
  }
});

test('each failure is told by its kind', async ({ page, demo }) => {
  // Engine, path, the issue as the page writes it, and extra query fields. The issue is a kind
  // followed by the part that reported it, so a .ts that cannot be fetched reads "network-error
  // mpegts" in two engines.
  const failures: [Engine, string, string, Record<string, string>?][] = [
    ['videojs', '/nothing.m3u8', 'network-error vhs'],
    ['videojs', '/nothing.ts', 'network-error mpegts'],
    ['videojs', '/nothing.mp4', 'network-error native'],
    ['videojs', '/stream/film.mpd', 'unsupported-container native'],
    ['html5', '/nothing.m3u8', 'network-error hls'],
    ['html5', '/nothing.ts', 'network-error mpegts'],
    ['html5', '/nothing.mpd', 'network-error shaka'],
    ['html5', '/nothing.mkv', 'network-error native'],
    ['html5', '/stream/5.mpd', 'drm-or-encryption shaka', { key: 'com.widevine.alpha' }],
    ['artplayer', '/nothing.mp4', 'network-error native'],
  ];
  for (const [engine, path, issue, more] of failures) {
    // Rows without a fourth entry pass undefined, which the default of open turns into an empty
    // object.
    await open(page, engine, demo + path, more);
    await expect(player(page).getByText(`issue ${issue}`), `${engine} ${path}`).toBeVisible();
  }
});

/** Scripts as large as a player library that the page loads while this is done. */
async function loadedLibraries(page: Page, action: () => Promise<void>): Promise<number> {
  // Holds promises, because the body of a response arrives later than the event and nothing awaits
  // the listener.
  const sizes: Promise<number>[] = [];
  const onResponse = (response: Response): void => {
    if (response.url().endsWith('.js')) sizes.push(response.body().then(({ length }) => length));
  };
  page.on('response', onResponse);
  await action();
  // Listening goes on until the stream plays, so a library fetched late in the start is counted
  // too.
  await expectPlaying(page);
  page.off('response', onResponse);
  // Sizes are in bytes. Smaller pieces of the program's own code may load as well and are left out
  // by the limit.
  return (await Promise.all(sizes)).filter((size) => size > 200_000).length;
}

test('a library is loaded when a stream first needs it', async ({ page, demo }) => {
  await open(page, 'html5', `${demo}/movie/demo/demo/1.mp4`, { kind: 'film' });
  await expectPlaying(page);
  // The three streams run in one page without a reload, so each has to bring one large script that
  // the earlier ones did not.
  for (const path of ['/stream/0.m3u8', '/stream/3.ts', '/stream/film.mpd']) {
    const first = await loadedLibraries(page, () => play(page, demo + path));
    const again = await loadedLibraries(page, () => player(page).locator('[name=again]').click());
    // One large script for the first start and none when the same stream starts again.
    expect([first, again], path).toEqual([1, 0]);
  }
});

test.describe('without a service worker', () => {
  // Requests that a service worker makes do not pass through the routes of the page, so the abort
  // below could be bypassed.
  test.use({ serviceWorkers: 'block' });

  test('a library that cannot be loaded is named as the reason', async ({ page, demo }) => {
    await open(page, 'html5', `${demo}/movie/demo/demo/1.mp4`, { kind: 'film' });
    await expectPlaying(page);
    // Set after the film plays, when the page has the scripts it needs for that. From here a
    // script not yet loaded fails.
    await page.route(/\.js$/, (route) => route.abort());
    await play(page, `${demo}/stream/0.m3u8`);
    await expect(player(page).getByText('issue part-missing hls')).toBeVisible();
  });
});

/** What of the players is still in memory, as the browser itself counts it. */
async function countLiveObjects(cdp: CDPSession): Promise<Record<string, number>> {
  // Objects that nothing refers to any more would otherwise still be counted.
  await cdp.send('HeapProfiler.collectGarbage');
  const counts: Record<string, number> = {};
  for (const name of ['HTMLVideoElement', 'MediaSource', 'SourceBuffer', 'Worker', 'AbortController']) {
    // Gives a handle to the prototype, by which the browser then finds the living objects that
    // inherit from it.
    const prototype = await cdp.send('Runtime.evaluate', { expression: `${name}.prototype` });
    const { objects } = await cdp.send('Runtime.queryObjects', {
      prototypeObjectId: prototype.result.objectId ?? '',
    });
    // The result is an array that stays in the page, so its length is read by a function called on
    // it there.
    const length = await cdp.send('Runtime.callFunctionOn', {
      objectId: objects.objectId,
      functionDeclaration: 'function () { return this.length; }',
      returnByValue: true,
    });
    counts[name] = length.result.value as number;
    // The handle keeps the array and everything in it alive. Without the release, the counting
    // itself would stop these objects from being collected.
    await cdp.send('Runtime.releaseObject', { objectId: objects.objectId ?? '' });
  }
  const { usedSize } = await cdp.send('Runtime.getHeapUsage');
  return { ...counts, megabytes: usedSize / 1e6 };
}

for (const engine of ENGINES) {
  test(`fifty changes of the stream leave nothing of ${engine} behind`, async ({ page, demo }) => {
    const faults: string[] = [];
    page.on('pageerror', ({ message }) => faults.push(message));
    const film = '/movie/demo/demo/1.mp4';
    // The film comes last, so both the warm-up and the fifty changes end with it: change 49 gives
    // 49 % 5 = 4. The counts before and after are thus taken on the same stream.
    const streams = ['/stream/0.m3u8', '/stream/film.m3u8', '/stream/3.ts', '/stream/4.mpd', film];
    const cdp = await page.context().newCDPSession(page);
    await cdp.send('HeapProfiler.enable');
    await open(page, engine, demo + film);
    // Once round, so that everything is loaded that stays.
    for (const stream of streams) {
      await play(page, demo + stream);
      await page.waitForTimeout(600);
    }
    const before = await countLiveObjects(cdp);
    for (let change = 0; change < 50; change++) {
      await play(page, demo + streams[change % streams.length]);
      // Some are left before they have begun.
      await page.waitForTimeout(change % 7 === 0 ? 10 : 200);
    }
    const grown = async (): Promise<[string, number][]> => {
      const counts = Object.entries(await countLiveObjects(cdp));
      // Keeps what has grown, so an empty list means success and a failure shows names and counts.
      // Objects may not increase at all, while the heap may go from 40 to 45 megabytes.
      return counts.filter(([name, count]) => count > before[name] + (name === 'megabytes' ? 5 : 0));
    };
    // The first framework gives its last requests 45 seconds.
    await expect.poll(grown, { timeout: 60_000, intervals: [1000] }).toEqual([]);
    expect(faults).toEqual([]);
  });
}

test.describe('with a finger', () => {
  test.use({ hasTouch: true, isMobile: true, viewport: { width: 390, height: 844 } });

  for (const engine of ENGINES) {
    test(`${engine}: a tap on the picture hides and shows the controls`, async ({ page, demo }) => {
      await open(page, engine, `${demo}/movie/demo/demo/1.mp4`, { kind: 'film' });
      const controls = player(page).locator('app-player-controls');
      await expect.poll(() => seconds(page)).toBeGreaterThan(0);
      const box = await player(page).locator('video').boundingBox();
      // A point 60 pixels from the left edge and a third of the way down. For a box at x 0 and y
      // 90 that is 210 high, it is 60, 160. The tap goes to whatever lies there, as a finger
      // would.
      const tap = (): Promise<void> =>
        page.touchscreen.tap((box?.x ?? 0) + 60, (box?.y ?? 0) + (box?.height ?? 0) / 3);
      // The controls must have gone to rest by themselves first, or the tap would not find them in
      // the state this test starts from.
      await expect(controls).toHaveClass(/resting/);
      await tap();
      await expect(controls).not.toHaveClass(/resting/);
      await tap();
      await expect(controls).toHaveClass(/resting/);
    });
  }

  test('an iPhone mutes and fills the screen as far as it can', async ({ page, demo }) => {
    // Runs before the page's own scripts, so the player finds these limits from its first look at
    // the browser. It has to be set before the page opens.
    await page.addInitScript(() => {
      // As on an iPhone, the volume reads as 1 and setting it does nothing, so silence can only
      // come from muted.
      Object.defineProperty(HTMLMediaElement.prototype, 'volume', { get: () => 1, set: () => undefined });
      Object.defineProperty(Element.prototype, 'requestFullscreen', { value: undefined });
      // Leaves a trace in the title that the test can read, in place of the real method of the
      // iPhone.
      const webkitEnterFullscreen = (): void => void (document.title = 'filled');
      Object.assign(HTMLVideoElement.prototype, { webkitEnterFullscreen });
    });
    await open(page, 'videojs', `${demo}/movie/demo/demo/1.mp4`, { kind: 'film' });
    // Exact, because "Mute" is also contained in "Unmute" when case is ignored.
    await player(page).getByRole('button', { name: 'Mute', exact: true }).tap();
    await expect(player(page).getByRole('button', { name: 'Unmute' })).toBeVisible();
    expect(await media(page, (video) => video.muted)).toBe(true);
    // A slider would have no effect where the volume cannot be set, so none may be there.
    await expect(player(page).getByRole('slider', { name: /Volume/ })).toHaveCount(0);
    await player(page).getByRole('button', { name: 'Enter fullscreen' }).tap();
    await expect(page).toHaveTitle('filled');
  });
});
