import type { Server } from 'node:net';
import { isPrivateAddress } from '../net/address-rules.ts';
import { networkOf } from '../net/local-network.ts';

/** A browser opens six. */
const MOST_OF_ONE = 200;

/** Leaves each visitor from outside so many connections: thousands would keep the host busy. A proxy stands for many. */
export function limitConnections(server: Server): void {
  const open = new Map<string, number>();
  server.on('connection', (socket) => {
    const { remoteAddress = '' } = socket;
    if (isPrivateAddress(remoteAddress)) return;
    const visitor = networkOf(remoteAddress);
    const count = open.get(visitor) ?? 0;
    if (count === MOST_OF_ONE) return void socket.destroy();
    open.set(visitor, count + 1);
    socket.once('close', () => {
      const left = (open.get(visitor) ?? 1) - 1;
      if (left > 0) open.set(visitor, left);
      else open.delete(visitor);
    });
  });
}
