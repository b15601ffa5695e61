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
  #lastChange: Promise<unknown> = Promise.resolve();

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
    getRemoteControlProblem: () => this.problem(),
  };

  follow({ remoteControl, remoteControlPort }: Readonly<AppSettings>): void {
    const port = remoteControl ? remoteControlPort : undefined;
    this.#lastChange = this.#lastChange.then(async () => {
      if (port === this.#port) return;
      this.#port = port;
      await this.#thread.end();
      const problem = await this.#problemNow();
      if (problem) hostLog.error(problem);
    });
  }

  /**
   * Why phones can't be served as the last settings want it, in words for the user. Tries once more: the program that
   * had the port may have ended.
   */
  async problem(): Promise<string | undefined> {
    await this.#lastChange;
    return this.#problemNow();
  }

  /** The page was closed or loaded anew. */
  pageGone(): void {
    this.#show(IDLE_STATUS);
  }

  async end(): Promise<void> {
    this.#port = undefined;
    await this.#thread.end();
  }

  async #problemNow(): Promise<string | undefined> {
    if (this.#port === undefined) return undefined;
    try {
      await this.#serve(this.#port);
      return undefined;
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      return code === 'EADDRINUSE'
        ? hostText('Port {{port}} is taken by another program. Choose another port for the remote control.', {
            port: this.#port,
          })
        : hostText("The remote control can't use port {{port}}: {{reason}}", {
            port: this.#port,
            reason: message,
          });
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
