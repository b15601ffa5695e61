import type { DesktopPushes, PushName } from '../../../common/bridge/desktop-bridge.ts';

/** An answer that is JSON already, such as a portal's. Its pieces go to the page as they are. */
export class FinishedJson {
  readonly pieces: Uint8Array[];

  constructor(...pieces: Uint8Array[]) {
    this.pieces = pieces;
  }
}

/** An operation of the bridge as the host runs it. */
export type HostOperation<Operation> = Operation extends (...args: infer Args) => Promise<infer Answer>
  ? (...args: Args) => Answer | FinishedJson | Promise<Answer | FinishedJson>
  : never;

export type HostOperations<Family> = { [Name in keyof Family]: HostOperation<Family[Name]> };

/** Reports something to the page. It arrives before the answers to calls that are still running. */
export type Push = <Name extends PushName>(name: Name, event: DesktopPushes[Name]) => void;
