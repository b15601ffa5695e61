import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Resolves with the address to open in a browser. Throws with one line for the user when it can't be had. */
export async function listen(
  server: Server,
  { host, port }: { host: string; port: number },
): Promise<string> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      const taken = error.code === 'EADDRINUSE';
      reject(
        taken
          ? new Error(`Port ${port} is taken. Is Tivox running already? TIVOX_PORT chooses another port.`)
          : new Error(`Listening on ${host}, port ${port}, failed: ${error.message}`),
      );
    });
    server.listen(port, host, resolve);
  });
  const { port: actual } = server.address() as AddressInfo;
  const name = host === '0.0.0.0' || host === '::' ? '127.0.0.1' : host;
  return `http://${name.includes(':') ? `[${name}]` : name}:${actual}/`;
}
