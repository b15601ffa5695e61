import { createServer } from 'node:http';
import type { HostOptions } from './host-options.ts';
import { listen } from './pages/listen.ts';
import { limitConnections } from './pages/limit-connections.ts';
import { createPageServer, requirePages } from './pages/page-server.ts';
import type { Shutdown } from './shutdown.ts';

const BACKEND = '/api';

/** Serves the pages, and stands between them and the providers. Resolves with its address. */
export async function startWebHost(options: HostOptions, shutdown: Shutdown): Promise<string> {
  await requirePages(options.pages);
  const servePage = createPageServer(options.pages);
  let backend: ReturnType<typeof startBackend> | undefined;
  const loadBackend = () => (backend ??= startBackend(options, shutdown));
  const server = createServer(async (request, response) => {
    // No browser and no proxy asks for more on a connection before its answer has come; thousands at once would keep all
    // others waiting.
    if (!response.socket) return void request.socket.destroy();
    // Node.js would read what a client sends on after its answer, for minutes. The rest of a short body may be on its way.
    const { socket, headers } = request;
    const isShort = Number(headers['content-length']) <= options.limits.bodyBytes;
    response.once('finish', () => {
      if (!request.complete && !isShort) socket.destroy();
    });
    const isCall = /^\/api(?:[/?]|$)/.test(request.url ?? '');
    if (!isCall) return servePage(request, response);
    return (await loadBackend())(request, response);
  });
  limitConnections(server);
  const address = await listen(server, options);
  // An update may change its files at any time.
  setTimeout(() => void loadBackend(), 1000).unref();
  shutdown.add('the web server', () => {
    server.close();
    server.closeAllConnections();
  });
  return address;
}

/** Loaded after the start, so that the pages are there sooner. */
async function startBackend(options: HostOptions, shutdown: Shutdown) {
  const [{ createBackend }, { ParseThread }] = await Promise.all([
    import('./backend/backend-server.ts'),
    import('./threads/parse-thread.ts'),
  ]);
  const parseThread = new ParseThread();
  shutdown.add('reading', () => parseThread.end());
  return createBackend(BACKEND, options, parseThread);
}
