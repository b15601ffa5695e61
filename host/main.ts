/*
 * Starts the host in the mode that the options choose. Signals, npm, a finished desktop run and
 * failures meet in `end`, which awaits the shutdown before it exits, as `process.exit` would cut
 * off pending work.
 */
import { endWithNpm } from './end-with-npm.ts';
import { hostLog } from './host-log.ts';
import { readHostOptions } from './host-options.ts';
import { Shutdown } from './shutdown.ts';

const shutdown = new Shutdown();

async function end(exitCode: number): Promise<void> {
  await shutdown.run();
  process.exit(exitCode);
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, () => void end(0));
endWithNpm(() => void end(0));

try {
  const options = readHostOptions(process.argv.slice(2), process.env);
  if (options.desktop) {
    const { dataFolder } = options.desktop;
    const { runDesktopHost } = await import('./desktop-host.ts');
    const { nameFullDisk } = await import('./database/full-disk.ts');
    await runDesktopHost(options, options.desktop, shutdown).catch((error: unknown) => {
      throw nameFullDisk(error, dataFolder);
    });
    // The desktop run is over here, whereas the web branch goes on serving after its promise has
    // resolved.
    await end(0);
  } else {
    const { startWebHost } = await import('./web-host.ts');
    hostLog.info(`Tivox is ready: ${await startWebHost(options, shutdown)}`);
  }
} catch (error) {
  hostLog.error(`Tivox: ${error instanceof Error ? error.message : error}`);
  await end(1);
}
