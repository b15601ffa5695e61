/*
 * Checks what the host around the page does: storing data, closing, running once, handing over to
 * another version, and setting headers for streams. Most steps call window.tivoxDesktop inside the
 * page or speak to the browser over its own protocol, then look at the page, the host process or a
 * small local server. A start replaces desktop.page and desktop.host, so a test that needs the
 * earlier ones takes them beforehand. Several listeners are set up before the action they wait
 * for, as the event could otherwise be missed.
 */
import { once } from 'node:events';
import { symlink } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, resolve } from 'node:path';
import { pagesFolder, root } from '../support/start-servers.ts';
import { expect, test } from '../support/desktop.ts';
import { storeSettings } from '../support/settings.ts';

const TRUST = { trustedPrivateNetworkEpgUrls: [], trustedInsecureTlsHosts: [] };

test('keeps sources and settings when the page is loaded anew and the window is opened again', async ({
  desktop,
  demo,
}) => {
  // The listener and the answer write into one order, which shows that the new channel is
  // announced before updateSettings resolves.
  const events = await desktop.page.evaluate(async () => {
    const order: string[] = [];
    window.tivoxDesktop.onAppUpdateStatusChange(({ channel }) => order.push(channel));
    await window.tivoxDesktop.updateSettings({ updateChannel: 'nightly' });
    localStorage.setItem('own', 'kept');
    return [...order, 'answered'];
  });
  expect(events).toEqual(['nightly', 'answered']);

  // The page gives the host its own settings at each start.
  await storeSettings(desktop.page, { updateChannel: 'nightly' });
  await desktop.page.reload();
  const list = await desktop.page.evaluate(
    ([url, trust]) => window.tivoxDesktop.importPlaylist({ url, title: 'Demo' }, trust),
    [`${demo}/playlist.m3u`, TRUST] as const,
  );
  expect(list.count).toBeGreaterThan(1);

  await desktop.page.close();
  // Code 0 means that the program ended by itself after its window was closed.
  expect(await desktop.ended()).toBe(0);
  await desktop.start();
  // The three values come from three places: the title from the database, the channel from the
  // host and "own" from the storage of the page.
  const kept = await desktop.page.evaluate(async () => {
    const [{ title }] = await window.tivoxDesktop.dbGetAppPlaylists();
    const { channel } = await window.tivoxDesktop.getAppUpdateStatus();
    return { title, channel, own: localStorage.getItem('own') };
  });
  expect(kept).toEqual({ title: 'Demo', channel: 'nightly', own: 'kept' });
});

test('leaves the question about unsaved changes to the page', async ({ desktop }) => {
  const { page } = desktop;
  await page.evaluate(async () => {
    addEventListener('beforeunload', (event) => event.preventDefault());
    // The title of the document keeps the number of the request, so that the test can read from
    // outside how often it was asked.
    window.tivoxDesktop.onWindowCloseRequested((request) => (document.title = `asked ${request}`));
    await window.tivoxDesktop.setWindowCloseGuard(true);
  });
  // Chromium lets a page hold it back only after it was used.
  await page.mouse.click(5, 5);
  page.on('dialog', () => {});
  const browser = await page.context().newCDPSession(page);

  // Waits for the dialog that the reload brings up to be closed. The listener stands before the
  // reload, and Page.enable is needed for the browser to send such events.
  const answered = new Promise((resolve) => browser.once('Page.javascriptDialogClosed', resolve));
  await browser.send('Page.enable');
  await browser.send('Page.reload');
  await answered;
  // A round trip to the host gives a close request, if there were one, time to reach the page
  // before the title is read.
  await page.evaluate(() => window.tivoxDesktop.getAppUpdateStatus());
  expect(await page.title(), 'loading anew is no request to close').not.toContain('asked');

  await browser.send('Page.close');
  await expect(page).toHaveTitle('asked 1');
  // The second request arrives although the first was never answered, so an open question doesn't
  // block the next one.
  await browser.send('Page.close');
  await expect(page).toHaveTitle('asked 2');

  // The window goes before it could answer.
  await page.evaluate(() => void setTimeout(() => void window.tivoxDesktop.confirmWindowClose()));
  expect(await desktop.ended()).toBe(0);
});

test('runs once, and leaves no browser behind when it is killed', async ({ desktop }) => {
  // The second start gives up with a message and leaves the first one running.
  expect(await desktop.startAgain()).toContain('open already');
  // SIGKILL can't be caught, so the host has no chance to end the browser itself. The browser
  // still has to go.
  desktop.host.kill('SIGKILL');
  const browser = () =>
    fetch(`${desktop.browserAddress}/json/version`).then(
      () => 'there',
      () => 'gone',
    );
  // The address of the browser is polled, because its end comes some time after that of the host.
  await expect.poll(browser).toBe('gone');
  // A start after the kill must work too, so nothing left over may pass for a running program.
  await desktop.start();
});

test('makes way for another version, and asks first while something plays', async ({ desktop }) => {
  const { page, host } = desktop;
  const update = test.info().outputPath('pages');
  // The link leads to the same pages under another path, which is enough to be taken for another
  // version.
  await symlink(resolve(root, pagesFolder), update);
  await page.evaluate(async () => {
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('2d');
    const video = document.createElement('video');
    // A video fed from a canvas needs no file or server. The canvas is painted every 50 ms to keep
    // new pictures coming.
    video.srcObject = canvas.captureStream();
    document.body.append(video);
    setInterval(() => context?.fillRect(0, 0, 9, 9), 50);
    await video.play();
  });
  const question = page.getByRole('dialog', { name: 'Tivox was updated' });
  // Not awaited yet: the second start waits for the answer to the question, which is given in the
  // next line.
  const refused = desktop.startAgain(update);
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(await refused).toContain('still open in another version');

  // Here too the start goes on only after "Restart", so it is awaited after the click.
  const started = desktop.start(update);
  await question.getByRole('button', { name: 'Restart' }).click();
  await started;
  await expect.poll(() => host.exitCode).toBe(0);
  await expect(desktop.page.getByRole('main')).toBeVisible();

  // Nothing plays there.
  const next = desktop.host;
  await desktop.start();
  await expect.poll(() => next.exitCode).toBe(0);
});

test('gives streams the headers of their provider, and lets the page read them', async ({ desktop }) => {
  // Answers with the headers it received, so the page can read what was really sent. The address
  // is declared further down, which works because no request comes before that.
  const provider = createServer(({ url, headers }, response) => {
    // The redirect goes to the same server under the name localhost, which counts as another host.
    if (url === '/away') response.writeHead(302, { Location: address.replace('127.0.0.1', 'localhost') });
    response.end(JSON.stringify(headers));
  });
  await once(provider.listen(0, '127.0.0.1'), 'listening');
  const address = `http://127.0.0.1:${(provider.address() as AddressInfo).port}/`;
  const answers = await desktop.page.evaluate(async (url) => {
    const ask = async (path: string) => (await fetch(url + path)).json() as Promise<Record<string, string>>;
    const values = { cookie: 'mac=1', authorization: 'Bearer 2' };
    await window.tivoxDesktop.setUserAgent('Box', 'http://portal.test/', `${url}live.m3u8`, values);
    // Both requests are made while the headers are set, the second one by way of the redirect.
    const during = [await ask('segment.ts'), await ask('away')];
    // Without a user agent the call takes the headers back, and the next request has the one of
    // the browser again.
    await window.tivoxDesktop.setUserAgent(undefined, undefined, `${url}live.m3u8`);
    const after = await ask('segment.ts');
    // Set once more and left so, to see that loading the page anew clears it.
    await window.tivoxDesktop.setUserAgent('Box', undefined, `${url}live.m3u8`);
    return [...during, after];
  }, address);
  await desktop.page.reload();
  answers.push(await desktop.page.evaluate(async (url) => (await fetch(url)).json(), address));
  provider.close();

  const shared = { 'user-agent': 'Box', referer: 'http://portal.test/' };
  expect(answers[0]).toMatchObject({ ...shared, cookie: 'mac=1', authorization: 'Bearer 2' });
  // The user agent and the referer go along to the other host, while the cookie and the
  // authorization stay behind.
  expect(answers[1]).toMatchObject(shared);
  expect(answers[1]).not.toHaveProperty('cookie');
  expect(answers[1]).not.toHaveProperty('authorization');
  expect(answers[2]['user-agent']).toContain('Chrome');
  expect(answers[3]['user-agent'], 'after the page was loaded anew').toContain('Chrome');
});

test('comes back from a page of somebody else, which reads no other servers', async ({ desktop, demo }) => {
  const { page } = desktop;
  const home = page.url();
  // What the page may read of a server that forbids it.
  const read = `fetch('${demo}/playlist.m3u?fail=no-cors').then(() => 'read', () => 'refused')`;
  expect(await page.evaluate(read)).toBe('read');
  const evil = createServer((_, response) =>
    response
      .setHeader('Content-Type', 'text/html')
      .end(`<script>${read}.then((answer) => fetch('/' + answer))</script>`),
  ).listen(0, '127.0.0.1');
  await once(evil, 'listening');
  const asked: string[] = [];
  evil.on('request', ({ url = '' }) => asked.push(url));
  const { port } = evil.address() as AddressInfo;
  await page.evaluate((url) => location.assign(url), `http://127.0.0.1:${port}/`);
  // The first entry is the page itself, so the window was really there before it is expected back
  // at its own origin.
  await expect.poll(() => asked.length).toBeGreaterThan(0);
  await expect(page).toHaveURL(new RegExp(`^${new URL(home).origin}/`));
  await expect(page.getByRole('main').getByRole('button').first()).toBeVisible();
  expect(asked).not.toContain('/read');
  evil.close();
});

test('tells the page where a chosen file lies', async ({ desktop }) => {
  const { page } = desktop;
  const file = join(root, 'package.json');
  await page.evaluate(() => {
    const input = Object.assign(document.createElement('input'), { type: 'file', id: 'chosen' });
    document.body.append(input);
  });
  const browser = await page.context().newCDPSession(page);
  // An element with an id is a global of the same name, so "chosen" gives the input. Its object id
  // tells the browser which field gets the file.
  const { result } = await browser.send('Runtime.evaluate', { expression: 'chosen' });
  await browser.send('DOM.setFileInputFiles', { files: [file], objectId: result.objectId });
  const paths = await page.evaluate(async () => {
    const [chosen] = document.querySelector<HTMLInputElement>('#chosen')?.files ?? [];
    const { getPathForFile } = window.tivoxDesktop;
    // The second file is made by the script and lies nowhere on disk, so its path is null.
    return [await getPathForFile(chosen), await getPathForFile(new File([], 'made up'))];
  });
  expect(paths).toEqual([file, null]);
});

test('offers the menu of the browser for texts only, and none of its windows', async ({ desktop }) => {
  // dispatchEvent returns false when a listener called preventDefault. So false means that the app
  // held the browser's own action back, and true that it let it through.
  const offered = await desktop.page.evaluate(() => {
    const field = document.body.appendChild(document.createElement('input'));
    const has = { bubbles: true, cancelable: true };
    // Ctrl is held unless told otherwise, so F1 has to switch it off.
    const key = (name: string, ctrlKey = true) =>
      new KeyboardEvent('keydown', { key: name, ctrlKey, ...has });
    return {
      page: document.body.dispatchEvent(new MouseEvent('contextmenu', has)),
      field: field.dispatchEvent(new MouseEvent('contextmenu', has)),
      window: document.body.dispatchEvent(key('n')),
      help: document.body.dispatchEvent(key('F1', false)),
      copy: document.body.dispatchEvent(key('c')),
    };
  });
  // The menu stays for the input and copying still works, while the page menu, a new window and
  // the help are held back.
  expect(offered).toEqual({ page: false, field: true, window: false, help: false, copy: true });
});

test('leads on by links whose addresses nobody gets to see', async ({ desktop }) => {
  const { page } = desktop;
  const link = page.getByRole('navigation').getByRole('link', { name: 'Sources' });
  // Read before the mouse comes near, to compare with once it has left.
  const address = await link.getAttribute('href');
  // Chromium shows any other one in the window's corner.
  const isShown = () => link.evaluate((one: HTMLAnchorElement) => URL.canParse(one.href));
  const opened: unknown[] = [];
  // A middle click or Ctrl+click would normally open another page. Such pages are collected here,
  // and the list must be empty at the end.
  page.context().on('page', (other) => opened.push(other));
  await link.hover();
  // Under the mouse the link has no address that parses as a full one, yet a click still has to
  // lead on.
  expect(await isShown()).toBe(false);
  await link.click({ button: 'middle' });
  await link.click({ modifiers: ['Control'] });
  await link.click();
  await expect(page).toHaveTitle(/^Sources/);
  expect(await isShown()).toBe(false);
  await page.getByRole('main').hover();
  // Once the mouse is elsewhere, the link has its first address back.
  await expect(link).toHaveAttribute('href', address ?? '');
  await page.goBack();
  // The link may still hold the focus from the click, and focusing it again would then raise no
  // event. Blurring first makes sure that it does.
  await link.blur();
  await link.focus();
  expect(await isShown()).toBe(false);
  await page.keyboard.press('Enter');
  await expect(page).toHaveTitle(/^Sources/);
  expect(opened).toEqual([]);
});
