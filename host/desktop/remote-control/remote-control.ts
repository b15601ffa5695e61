import type { RemoteControlStatus } from '../../../common/bridge/bridge-records.ts';
import type { RemoteControlOperations } from '../../../common/bridge/shell-operations.ts';
import type { AppSettings } from '../../../common/settings/app-settings.ts';
import { hostText } from '../../../common/text/host-texts.ts';
import { hostLog } from '../../host-log.ts';
import { localIpAddresses } from '../../net/local-network.ts';
import { HostThread } from '../../threads/host-thread.ts';
import type { HostOperations, Push } from '../bridge/host-operation.ts';
import type { PhoneCommand } from './phone-command.ts';
import type { Served } from './phone-worker.ts';
import { changeStatus, IDLE_STATUS } from './shown-status.ts';

/**
 * Lets phones control the page while the settings say so. Their server has a thread of its own: whatever the network
 * sends to it, the window doesn't wait.
 */
export class RemoteControl {
  readonly #thread: HostThread;
  /** Nothing while it is switched off. */
  #port: number | undefined;
  #status: RemoteControlStatus = IDLE_STATUS;
  #lastChange: Promise<string | undefined> = Promise.resolve(undefined);

  constructor(push: Push) {
    this.#thread = new HostThread(new URL('./phone-worker.ts', import.meta.url), {
      onEvent: (_, data) => {
        const command = data as PhoneCommand;
        if (command.type === 'channel-up') push('onChannelChange', { direction: 'up' });
        else if (command.type === 'channel-down') push('onChannelChange', { direction: 'down' });
        else push('onRemoteControlCommand', command);
      },
    });
  }

  readonly operations: HostOperations<RemoteControlOperations> = {
    updateRemoteControlStatus: (change) => this.#show(changeStatus(this.#status, change)),
    getLocalIpAddresses: () => localIpAddresses(),
  };

  follow({ remoteControl, remoteControlPort }: Readonly<AppSettings>): void {
    const port = remoteControl ? remoteControlPort : undefined;
    this.#lastChange = this.#lastChange.then((problem) =>
      port === this.#port && !problem ? undefined : this.#listen(port),
    );
  }

  /** Why phones can't be served as the last settings want it, in words for the user. */
  problem(): Promise<string | undefined> {
    return this.#lastChange;
  }

  /** The page was closed or loaded anew. */
  pageGone(): void {
    this.#show(IDLE_STATUS);
  }

  async end(): Promise<void> {
    this.#port = undefined;
    await this.#thread.end();
  }

  async #listen(port: number | undefined): Promise<string | undefined> {
    this.#port = port;
    await this.#thread.end();
    if (port === undefined) return undefined;
    try {
      await this.#serve(port);
      return undefined;
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      const problem =
        code === 'EADDRINUSE'
          ? hostText(
              'Port {{port}} is taken by another program. Choose another port for the remote control.',
              { port },
            )
          : hostText("The remote control can't use port {{port}}: {{reason}}", { port, reason: message });
      hostLog.error(problem);
      return problem;
    }
  }

  #show(status: RemoteControlStatus): void {
    this.#status = status;
    // The next status tries again.
    if (this.#port !== undefined) this.#serve(this.#port).catch(() => {});
  }

  async #serve(port: number): Promise<void> {
    const served: Served = { port, status: this.#status };
    await this.#thread.call('serve', served);
  }
}
