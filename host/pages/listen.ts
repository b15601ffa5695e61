import { once } from 'node:events';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { localIpAddresses } from '../net/local-network.ts';

/** Resolves with the address to open in a browser, on other devices too where they are let in. Throws with one line for the user when it can't be had. */
export async function listen(
  server: Server,
  { host, port }: { host: string; port: number },
): Promise<string> {
  try {
    await once(server.listen(port, host), 'listening');
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    throw new Error(
      code === 'EADDRINUSE'
        ? `Port ${port} is taken. Is Tivox running already? TIVOX_PORT chooses another port.`
        : `Listening on ${host}, port ${port}, failed: ${message}`,
      { cause: error },
    );
  }
  const { port: actual } = server.address() as AddressInfo;
  const isForAll = host === '0.0.0.0' || host === '::';
  const name = isForAll ? (localIpAddresses()[0] ?? '127.0.0.1') : host;
  return `http://${name.includes(':') ? `[${name}]` : name}:${actual}/`;
}
