/*
 * Starts the desktop program and stays until its window closes or the database threads give up. It
 * first makes sure that no other instance runs on the data folder, then brings up the page server,
 * the database, the players and the window, and joins them in one operation table. Pages call the
 * host through that table, and events go back to them through push. Page requests are held until
 * the bridge is installed, so the order of the steps matters. Parts that need ending are handed to
 * shutdown soon after they are created.
 */
import { mkdir } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { Server } from 'node:http';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { DatabaseThreads } from './database/database-threads.ts';
import { BridgeSocket } from './desktop/bridge/bridge-socket.ts';
import { databaseOperations } from './desktop/bridge/database-operations.ts';
import type { Push } from './desktop/bridge/host-operation.ts';
import { FILE_PICKERS, createOperationTable } from './desktop/bridge/operation-table.ts';
import { CHOSEN_FILES, installBridge } from './desktop/bridge/page-bridge.ts';
import { EmbeddedMpv } from './desktop/embedded-mpv/embedded-mpv.ts';
import { Downloads } from './desktop/downloads/downloads.ts';
import { downloadOperations } from './desktop/downloads/download-operations.ts';
import { externalPlayerOperations } from './desktop/players/external-player-operations.ts';
import { PlayerSessions } from './desktop/players/player-sessions.ts';
import { playlistOperations } from './desktop/playlist-operations.ts';
import { portalOperations } from './desktop/portal-operations.ts';
import { Recordings } from './desktop/recordings/recordings.ts';
import { RemoteControl } from './desktop/remote-control/remote-control.ts';
import { RunningRequests } from './desktop/running-requests.ts';
import { HostSettings, settingsOperations } from './desktop/settings-operations.ts';
import { StreamHeaders } from './desktop/stream-headers.ts';
import { WatchedStreams } from './desktop/watched-streams.ts';
import { AppWindow } from './desktop/window/app-window.ts';
import { CloseRequests } from './desktop/window/close-requests.ts';
import { hideBrowser } from './desktop/window/hide-browser.ts';
import { requireBrowser } from './desktop/window/launch-browser.ts';
import { programVersion } from './desktop/window/program-version.ts';
import { RunningInstance, showRunningInstance } from './desktop/window/running-instance.ts';
import { windowOperations } from './desktop/window/window-operations.ts';
import { GuideSources } from './epg/guide-sources.ts';
import { hostLog } from './host-log.ts';
import type { DesktopOptions, HostOptions } from './host-options.ts';
import { AddressRules } from './net/address-rules.ts';
import { listen } from './pages/listen.ts';
import { createPageServer, requirePages } from './pages/page-server.ts';
import type { Shutdown } from './shutdown.ts';
import { ParseThread } from './threads/parse-thread.ts';

/** Resolves when the window was closed, or when another instance has brought its own to the front. */
export async function runDesktopHost(
  options: HostOptions,
  { dataFolder, headless, debuggingPort }: DesktopOptions,
  shutdown: Shutdown,
): Promise<void> {
  requireBrowser(headless);
  await requirePages(options.pages);
  // A folder that exists is no error and keeps its mode; a new one is open to its owner only,
  // where the system knows such modes.
  await mkdir(dataFolder, { recursive: true, mode: 0o700 });

  const version = await programVersion(options.pages);
  const instance = new RunningInstance(dataFolder, version);
  const servePage = createPageServer(options.pages);
  const pagesMayCome = Promise.withResolvers<void>();
  const server = createServer(async (request, response) => {
    // Comes before the wait, so that a second start gets its answer even while this one is still
    // opening; behind it, that start would hang until the pages come.
    if (instance.answers(request, response)) return;
    // The first page waits until the window can give it the bridge.
    await pagesMayCome.promise;
    await servePage(request, response);
  });
  const address = await listenAlone(server, options, () => showRunningInstance(dataFolder, version));
  // Another instance has taken over. Nothing has been registered for shutdown yet, so there is
  // nothing to undo.
  if (!address) return;
  await instance.announce(address);
  shutdown.add('the page server', async () => {
    server.close();
    // close() only stops new connections; those that a browser keeps open would hold the server
    // up.
    server.closeAllConnections();
    await instance.withdraw();
  });

  const socket = new BridgeSocket(address);
  const push: Push = (name, event) => socket.push(name, event);
  // This promise can only reject, so in the race at the end it can break the run off with an error
  // but not finish it normally.
  const failure = Promise.withResolvers<never>();
  // It may come before anything waits for it.
  failure.promise.catch(() => {});
  const database = new DatabaseThreads({
    script: new URL('./desktop/bridge/database-worker.ts', import.meta.url),
    folder: dataFolder,
    operations: databaseOperations,
    onOperationEvent: (event) => push('onDbOperationEvent', event),
    onRepeatedDeath: failure.reject,
  });
  shutdown.add('the database', () => database.end(), 5000);
  const settings = new HostSettings(database);
  const remoteControl = new RemoteControl(push);
  // Set before settings.load() runs below, so that a change reported from then on reaches the
  // remote control.
  settings.onChange = (current) => remoteControl.follow(current);
  shutdown.add('the remote control', () => remoteControl.end());
  const parseThread = new ParseThread();
  shutdown.add('reading', () => parseThread.end());
  const watched = new WatchedStreams();
  const sessions = new PlayerSessions(database, push, watched);
  shutdown.add('the players', () => sessions.end());
  const recordings = new Recordings(database, push);
  const embeddedMpv = new EmbeddedMpv(settings, push, recordings);
  shutdown.add('the player in the page', () => embeddedMpv.end());
  const running = new RunningRequests();
  shutdown.add('requests', () => running.cancel());

  const profile = join(dataFolder, 'browser');
  // The browser and the database start side by side to save time. The window may ask for its page
  // this early because the server holds the request back, while the settings have to wait for the
  // open database.
  const [window] = await Promise.all([
    AppWindow.open(address, { profile, headless, debuggingPort }),
    database.open().then(() => settings.load()),
  ]);
  const guides = new GuideSources({
    folder: dataFolder,
    database,
    onProgress: (progress) => push('onEpgProgress', progress),
  });
  shutdown.add('the guides', () => guides.end());
  const closeRequests = new CloseRequests(window, push);
  // The instance has been answering since the server began to listen, and until here it did so
  // without a window or a way to ask for closing.
  instance.window = window;
  instance.makeWay = () => closeRequests.makeWay();
  shutdown.add('the window', () => window.close(), 5000);

  const { limits } = options;
  const rules = new AddressRules({ privateAddresses: true, allowedHosts: [] });
  const downloads = new Downloads({
    database,
    rules,
    watched,
    // Read through a function at each call, so a changed setting counts without building Downloads
    // anew.
    trustedTlsHosts: () => settings.current.trustedInsecureTlsHosts,
    onUpdate: (progress) => push('onDownloadsUpdate', progress),
    onLinkWanted: (id) => push('onDownloadLinkWanted', id),
  });
  // Both lists are loaded before the bridge exists, so a page cannot ask for them half read.
  await downloads.load();
  await recordings.load();
  shutdown.add('the downloads', () => downloads.end());
  const streamHeaders = new StreamHeaders();
  const table = createOperationTable(
    {
      ...settingsOperations(settings, remoteControl, push),
      ...playlistOperations({ database, parseThread, rules, limits: limits.playlist }),
      ...portalOperations({ database, settings, parseThread, rules, limits, running }),
      ...externalPlayerOperations(settings, sessions),
      ...embeddedMpv.operations,
      ...windowOperations(window),
      ...closeRequests.operations,
      ...remoteControl.operations,
      ...streamHeaders.operations,
      ...watched.operations,
      ...guides.operations,
      ...downloadOperations(downloads, settings),
      ...recordings.operations,
      async dbDeleteAllPlaylists() {
        // The database goes first: if it fails, the error leaves from here and downloads and
        // recordings stay. The page gets its answer only after both have been cleared too.
        const answer = await database.ask('dbDeleteAllPlaylists');
        await downloads.removeAll();
        await recordings.removeAll();
        return answer;
      },
    },
    database,
    () => {
      // Drops what was bound to the page that has gone. Downloads, external player sessions and
      // settings are not in this list, as they outlast a page.
      running.cancel();
      embeddedMpv.pageGone();
      streamHeaders.forget();
      watched.pageGone();
      remoteControl.pageGone();
    },
  );
  // Sockets need the finished table, hence so late. No page has been served yet that could have
  // tried to connect.
  server.on('upgrade', (request, connection, head) => socket.accept(request, connection, head, table));

  const { origin } = new URL(address);
  const { operations, pushes } = table;
  const setup = { origin, secret: socket.secret, platform: process.platform, operations, pushes };
  // Headers, hideBrowser and the bridge must be in place before the pages are released below; a
  // page loaded earlier would find no bridge.
  await streamHeaders.attach(window.page, origin);
  await window.runInPages(hideBrowser);
  await window.runInPages(installBridge, { ...setup, filePickers: FILE_PICKERS, chosenFiles: CHOSEN_FILES });
  const { startupWindowMode } = settings.current;
  if (startupWindowMode !== 'normal') await window.setState(startupWindowMode);
  // Lets the waiting request go on. The promise stays resolved, so later requests pass without a
  // wait.
  pagesMayCome.resolve();
  hostLog.info('Tivox is open');
  await Promise.race([window.closed, failure.promise]);
}

/** Nothing when the window of another instance was brought to the front instead, which the user is told. */
async function listenAlone(
  server: Server,
  options: HostOptions,
  showOther: () => ReturnType<typeof showRunningInstance>,
): Promise<string | undefined> {
  let failures = 0;
  // Asks anew on each round, because the other instance may be starting or closing. With 100 ms
  // between rounds, the 200th comes after 199 pauses, about 20 seconds plus the time for asking;
  // from then on it tries to listen even if the other one is not reported absent.
  for (let tries = 1; ; tries++) {
    const other = await showOther();
    if (other === 'shown' || other === 'kept') {
      hostLog.info(
        other === 'shown'
          ? 'Tivox is open already; its window is in front now'
          : 'Tivox is still open in another version. Close its window and start again to use this one.',
      );
      return undefined;
    }
    try {
      // The await is needed here: without it a failed listen would reject past the catch and end
      // the start at the first failure.
      if (other === 'absent' || tries >= 200) return await listen(server, options);
    } catch (error) {
      // Nine failures are swallowed and the tenth is thrown. Between them the loop asks again, so
      // an instance that took the address first is found and shown instead.
      if (++failures === 10) throw error;
    }
    // One that has just been started or closed needs a moment.
    await pause(100);
  }
}
