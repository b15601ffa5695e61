import { afterEach, describe, expect, it, vi } from 'vitest';
import { HostThread } from './host-thread.ts';

const port = JSON.stringify(new URL('./thread-port.ts', import.meta.url));
const script = new URL(
  `data:text/javascript,${encodeURIComponent(`
  import { serveThread, reportEvent } from ${port};
  serveThread({
    double: (numbers) => numbers.map((number) => number * 2),
    fail: () => { throw Object.assign(new Error('No access'), { status: 403, code: 'NO', host: 'a.test' }); },
    count: async (_, cancel) => {
      reportEvent('counting', 1);
      for (;;) {
        cancel.throwIfCancelled();
        await new Promise(setImmediate);
      }
    },
    die: () => process.exit(1),
  });
`)}`,
);

let thread: HostThread;
afterEach(() => thread.end());

const read = async (answer: Promise<Uint8Array>) => JSON.parse(Buffer.from(await answer).toString());

describe('HostThread', () => {
  it('gives answers as JSON, and errors with what callers read of them', async () => {
    thread = new HostThread(script);
    const answers = [thread.call('double', [1, 2]), thread.call('double', [3])];
    expect(await Promise.all(answers.map(read))).toEqual([[2, 4], [6]]);
    await expect(thread.call('fail')).rejects.toMatchObject({
      message: 'No access',
      status: 403,
      code: 'NO',
      host: 'a.test',
    });
  });

  it('reports events, and cancels what runs while others go on', async () => {
    const controller = new AbortController();
    thread = new HostThread(script, { onEvent: () => controller.abort() });
    const counting = expect(thread.call('count', undefined, controller.signal)).rejects.toMatchObject({
      name: 'AbortError',
    });
    expect(await read(thread.call('double', [1]))).toEqual([2]);
    await counting;
  });

  it('starts again after it died, and says when that happens too often', async () => {
    const onRepeatedDeath = vi.fn();
    thread = new HostThread(script, { onRepeatedDeath });
    await expect(thread.call('die')).rejects.toThrow('ended');
    expect(await read(thread.call('double', [1]))).toEqual([2]);
    expect(onRepeatedDeath).not.toHaveBeenCalled();
    await expect(thread.call('die')).rejects.toThrow('ended');
    expect(onRepeatedDeath).toHaveBeenCalledOnce();
  });
});
