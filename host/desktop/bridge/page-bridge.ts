import type { PlainError } from '../../threads/plain-error.ts';

export interface BridgeSetup {
  /** Where the program's own pages come from. */
  origin: string;
  secret: string;
  platform: string;
  operations: readonly string[];
  pushes: readonly string[];
  /** Operations that let the user choose a file and answer its path, with the endings to choose from. */
  filePickers: Record<string, string>;
  /** The symbol under which the host finds the files whose paths the page asks for. */
  chosenFiles: string;
}

export type BridgeMessage =
  { call: number; answer: unknown } | { call: number; error: PlainError } | { push: string; event: unknown };

export const CHOSEN_FILES = 'tivox.chosen-files';

/**
 * Runs in the page before any other script and makes `tivoxDesktop`. Its source is put into the page as
 * text, so it uses nothing from outside itself.
 */
export function installBridge(setup: BridgeSetup): void {
  // Frames and pages of others get this script too.
  if (window !== window.top || location.origin !== setup.origin) return;

  const waiting = new Map<number, PromiseWithResolvers<unknown>>();
  const files = new Map<number, File>();
  const listeners = new Map<string, Set<(event: unknown) => void>>();
  let calls = 0;

  const socket = new WebSocket(`${setup.origin.replace('http', 'ws')}/bridge`, setup.secret);
  const decoder = new TextDecoder();
  socket.binaryType = 'arraybuffer';
  const opened = new Promise((resolve) => {
    socket.addEventListener('open', resolve);
    socket.addEventListener('close', resolve);
  });
  socket.onclose = () => {
    for (const { reject } of waiting.values()) reject(new Error('The program behind this window has ended'));
    waiting.clear();
  };
  socket.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
    const message = JSON.parse(textOf(data)) as BridgeMessage;
    if ('push' in message) {
      for (const listener of listeners.get(message.push) ?? []) {
        try {
          listener(message.event);
        } catch (error) {
          reportError(error);
        }
      }
      return;
    }
    const call = waiting.get(message.call);
    waiting.delete(message.call);
    if ('error' in message) call?.reject(Object.assign(new Error(message.error.message), message.error));
    else call?.resolve(message.answer);
  };

  /** In slices: Chromium takes many times as long for a text of a megabyte in one piece. */
  function textOf(data: ArrayBuffer): string {
    const length = 2 ** 17;
    let text = '';
    for (let at = 0; at < data.byteLength; at += length) {
      const slice = new Uint8Array(data, at, Math.min(length, data.byteLength - at));
      text += decoder.decode(slice, { stream: at + length < data.byteLength });
    }
    return text;
  }

  async function call(operation: string, args: unknown[]): Promise<unknown> {
    const id = ++calls;
    const sent = args.map((value) => {
      if (!(value instanceof File)) return value;
      files.set(id, value);
      return id;
    });
    const text = `${id} ${operation}\n${JSON.stringify(sent)}`;
    await opened;
    if (socket.readyState !== WebSocket.OPEN) throw new Error('The program behind this window has ended');
    const answer = Promise.withResolvers<unknown>();
    waiting.set(id, answer);
    socket.send(text);
    return answer.promise.finally(() => files.delete(id));
  }

  function chooseFile(endings: string): Promise<File | undefined> {
    return new Promise((resolve) => {
      const input = document.createElement('input');
      input.type = 'file';
      input.accept = endings;
      input.onchange = () => resolve(input.files?.[0]);
      input.oncancel = () => resolve(undefined);
      input.click();
    });
  }

  const bridge: Record<string, unknown> = { platform: setup.platform };
  for (const operation of setup.operations) {
    bridge[operation] = (...args: unknown[]) => call(operation, args);
  }
  for (const [operation, endings] of Object.entries(setup.filePickers)) {
    bridge[operation] = async () => {
      const file = await chooseFile(endings);
      return file ? call('getPathForFile', [file]) : null;
    };
  }
  for (const push of setup.pushes) {
    const subscribed = new Set<(event: unknown) => void>();
    listeners.set(push, subscribed);
    bridge[push] = (listener: (event: unknown) => void) => {
      // Subscribed twice, a function is called twice.
      const own = (event: unknown) => listener(event);
      subscribed.add(own);
      return () => void subscribed.delete(own);
    };
  }
  Object.defineProperty(window, Symbol.for(setup.chosenFiles), { value: files });
  Object.defineProperty(window, 'tivoxDesktop', { value: Object.freeze(bridge) });
}
