import { EventEmitter } from 'node:events';
import type { Server } from 'node:net';
import { expect, it } from 'vitest';
import { limitConnections } from './limit-connections.ts';

it('closes what one visitor opens beyond his share, and counts a network of IPv6 as one', () => {
  const server = new EventEmitter();
  limitConnections(server as Server);
  const open = (remoteAddress: string) => {
    const socket = Object.assign(new EventEmitter(), { remoteAddress, isOpen: true });
    const destroy = () => void (socket.isOpen = false);
    server.emit('connection', Object.assign(socket, { destroy }));
    return socket;
  };
  const countOpen = (address: (index: number) => string) =>
    Array.from({ length: 300 }, (_, index) => open(address(index))).filter(({ isOpen }) => isOpen).length;

  const first = open('8.8.8.8');
  expect(countOpen(() => '8.8.8.8')).toBe(199);
  expect(open('8.8.4.4').isOpen).toBe(true);
  first.emit('close');
  expect([open('8.8.8.8').isOpen, open('8.8.8.8').isOpen]).toEqual([true, false]);
  expect(countOpen((index) => `2a01:5::${index.toString(16)}`)).toBe(200);
  expect(countOpen(() => '192.168.1.2')).toBe(300);
});
