import type { RemoteControlStatus } from '../../../common/bridge/bridge-records.ts';
import { reportEvent, serveThread } from '../../threads/thread-port.ts';
import { PhoneServer } from './phone-server.ts';

export interface Served {
  port: number;
  status: RemoteControlStatus;
}

const server = new PhoneServer((command) => reportEvent('command', command));
let listening: Promise<unknown> | undefined;

serveThread({
  /** Shows the status, and begins to listen where that has not happened yet. */
  async serve({ port, status }: Served) {
    server.show(status);
    listening ??= server.listen(port);
    await listening.catch((error: unknown) => {
      listening = undefined;
      throw error;
    });
  },
});
