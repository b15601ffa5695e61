// Serves the page with all shared widgets: `npm run widgets`. It has a port of its own, and so its own settings.
import { readHostOptions } from '../host/host-options.ts';
import { Shutdown } from '../host/shutdown.ts';
import { startWebHost } from '../host/web-host.ts';

try {
  const options = readHostOptions(['--pages', 'dist/pages-development'], {
    TIVOX_PORT: '8486',
    ...process.env,
  });
  console.log(`All widgets: ${await startWebHost(options, new Shutdown())}dev/widgets`);
} catch (error) {
  console.error(`Tivox: ${error instanceof Error ? error.message : error}`);
  process.exitCode = 1;
}
