import type { Server } from 'node:http';
import type { Socket } from 'node:net';
import { isPrivateAddress } from '../net/address-rules.ts';
import { networkOf } from '../net/local-network.ts';
import { Turns, TurnTakingConnection } from '../net/taking-turns.ts';

/** A browser opens six. */
const MOST_OF_ONE = 200;

/**
 * Reads what visitors send by turns, and leaves each one from outside so many connections: a flood keeps nobody else
 * waiting. A proxy stands for many.
 */
export function limitConnections(server: Server): void {
  const visitors = new Map<string, { connections: number; turns: Turns }>();
  const [serve] = server.listeners('connection');
  server.removeAllListeners('connection').on('connection', (socket: Socket) => {
    const { remoteAddress = '' } = socket;
    const name = networkOf(remoteAddress);
    const visitor = visitors.get(name) ?? { connections: 0, turns: new Turns() };
    if (visitor.connections === MOST_OF_ONE && !isPrivateAddress(remoteAddress)) return void socket.destroy();
    visitor.connections++;
    visitors.set(name, visitor);
    socket.once('close', () => {
      if (--visitor.connections === 0) visitors.delete(name);
    });
    serve.call(server, new TurnTakingConnection(socket, visitor.turns));
  });
}
