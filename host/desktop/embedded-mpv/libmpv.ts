import koffi from 'koffi';
import { hostText } from '../../../common/text/host-texts.ts';

/** Where libmpv lies when it is installed; the first that loads is taken. `TIVOX_LIBMPV` names another one. */
const PLACES: Partial<Record<NodeJS.Platform, string[]>> = {
  linux: ['libmpv.so.2', 'libmpv.so.1'],
  darwin: [
    '/opt/homebrew/lib/libmpv.2.dylib',
    '/usr/local/lib/libmpv.2.dylib',
    '/opt/local/lib/libmpv.2.dylib',
  ],
  win32: ['libmpv-2.dll'],
};

const Param = koffi.struct({ type: 'int', data: 'void *' });
const Event = koffi.struct({ id: 'int', error: 'int', call: 'uint64_t', data: 'void *' });
const Property = koffi.struct({ name: 'char *', format: 'int', data: 'void *' });
const EndFile = koffi.struct({ reason: 'int', error: 'int' });
const LogMessage = koffi.struct({ prefix: 'char *', level: 'char *', text: 'char *' });

const FORMAT_STRING = 1;
const EVENT = { shutdown: 1, log: 2, commandReply: 5, endFile: 7, playbackRestart: 21, property: 22 };
/** Of an end; the others are wanted, or show in `eof-reached`. */
const REASON_ERROR = 4;
const PARAM = { api: 1, noWait: 12, skip: 13, size: 17, format: 18, stride: 19, pixels: 20 };
const NEW_FRAME = 1;

type MpvEvent =
  | { type: 'property'; name: string; value: string | undefined }
  /** The stream can't be played, or not any more. */
  | { type: 'failure'; error: string }
  | { type: 'log'; text: string }
  | { type: 'started' }
  | { type: 'shutdown' };

/** mpv in this process. Nothing waits for it: after each `change` one asks for events and for a new frame. */
export class Mpv {
  readonly #api = loadApi();
  readonly #changes = new Semaphore();
  readonly #handle: bigint;
  readonly #renderer: bigint;
  readonly #calls = new Map<number, PromiseWithResolvers<void>>();
  #lastCall = 0;

  constructor(options: Record<string, string>) {
    const api = this.#api;
    this.#handle = api.create();
    if (!this.#handle) throw new Error('mpv needs LC_NUMERIC=C');
    for (const [option, value] of Object.entries(options)) {
      const error = api.setOption(this.#handle, option, value);
      if (error < 0)
        throw new Error(
          hostText('{{program}}: the option {{option}} is refused', { program: 'mpv', option }),
        );
    }
    this.#check(api.initialize(this.#handle), 'initialize');
    const renderer: [bigint | null] = [null];
    // Before the first stream: without a renderer there is no picture.
    this.#check(api.createRenderer(renderer, this.#handle, params([PARAM.api, text('sw')])), 'renderer');
    this.#renderer = renderer[0] ?? 0n;
    api.onEvent(this.#handle, ...this.#changes.callback);
    api.onFrame(this.#renderer, ...this.#changes.callback);
  }

  /** Resolves when there are new events or a new frame. */
  change(): Promise<void> {
    return this.#changes.posted();
  }

  command(...args: string[]): Promise<void> {
    const answer = Promise.withResolvers<void>();
    const call = ++this.#lastCall;
    const error = this.#api.command(this.#handle, call, [...args, null]);
    if (error < 0) answer.reject(new Error(this.#api.errorText(error)));
    else this.#calls.set(call, answer);
    return answer.promise;
  }

  /** A damaged stream writes thousands of lines a second. */
  log(level: 'warn' | 'no'): void {
    this.#api.requestLog(this.#handle, level);
  }

  /** Numbers and lists come as texts too, lists in JSON. */
  observe(name: string): void {
    this.#api.observe(this.#handle, 0, name, FORMAT_STRING);
  }

  *events(): Generator<MpvEvent> {
    for (;;) {
      const { id, error, call, data } = koffi.decode(this.#api.waitEvent(this.#handle, 0), Event);
      if (id === 0) return;
      if (id === EVENT.commandReply) {
        const answer = this.#calls.get(Number(call));
        this.#calls.delete(Number(call));
        if (error < 0) answer?.reject(new Error(this.#api.errorText(error)));
        else answer?.resolve();
      } else if (id === EVENT.property) {
        const { name, format, data: value } = koffi.decode(data, Property);
        yield {
          type: 'property',
          name,
          value: format === FORMAT_STRING ? koffi.decode(value, 'char *') : undefined,
        };
      } else if (id === EVENT.endFile) {
        const end = koffi.decode(data, EndFile);
        if (end.reason === REASON_ERROR) yield { type: 'failure', error: this.#api.errorText(end.error) };
      } else if (id === EVENT.log) yield { type: 'log', text: koffi.decode(data, LogMessage).text.trim() };
      else if (id === EVENT.playbackRestart) yield { type: 'started' };
      else if (id === EVENT.shutdown) yield { type: 'shutdown' };
    }
  }

  hasNewFrame(): boolean {
    return (Number(this.#api.update(this.#renderer)) & NEW_FRAME) !== 0;
  }

  /** Draws the newest frame, also once more. Lines have no space between them. */
  draw(pixels: Uint8Array, width: number, height: number): void {
    const list = params(
      [PARAM.size, Int32Array.of(width, height)],
      [PARAM.format, text('rgba')],
      [PARAM.stride, BigUint64Array.of(BigInt(width * 4))],
      [PARAM.pixels, pixels],
      [PARAM.noWait, Int32Array.of(0)],
    );
    this.#check(this.#api.render(this.#renderer, list), 'render');
  }

  /** mpv waits up to 0.2 s for each frame that nobody takes. */
  skipFrame(): void {
    this.#api.render(
      this.#renderer,
      params([PARAM.skip, Int32Array.of(1)], [PARAM.noWait, Int32Array.of(0)]),
    );
  }

  /** The renderer has to go first. */
  destroy(): void {
    this.#api.freeRenderer(this.#renderer);
    this.#api.destroy(this.#handle);
  }

  #check(error: number, what: string): void {
    if (error < 0) throw new Error(`mpv: ${what}: ${this.#api.errorText(error)}`);
  }
}

function loadApi() {
  const lib = loadLibrary();
  const paramList = koffi.pointer(Param);
  return {
    create: lib.func('mpv_create', 'void *', []),
    initialize: lib.func('mpv_initialize', 'int', ['void *']),
    destroy: lib.func('mpv_terminate_destroy', 'void', ['void *']),
    setOption: lib.func('mpv_set_option_string', 'int', ['void *', 'str', 'str']),
    command: lib.func('mpv_command_async', 'int', ['void *', 'uint64_t', 'str *']),
    observe: lib.func('mpv_observe_property', 'int', ['void *', 'uint64_t', 'str', 'int']),
    onEvent: lib.func('mpv_set_wakeup_callback', 'void', ['void *', 'void *', 'void *']),
    waitEvent: lib.func('mpv_wait_event', 'void *', ['void *', 'double']),
    requestLog: lib.func('mpv_request_log_messages', 'int', ['void *', 'str']),
    errorText: lib.func('mpv_error_string', 'str', ['int']),
    createRenderer: lib.func('mpv_render_context_create', 'int', [koffi.out('void **'), 'void *', paramList]),
    onFrame: lib.func('mpv_render_context_set_update_callback', 'void', ['void *', 'void *', 'void *']),
    update: lib.func('mpv_render_context_update', 'uint64_t', ['void *']),
    render: lib.func('mpv_render_context_render', 'int', ['void *', paramList]),
    freeRenderer: lib.func('mpv_render_context_free', 'void', ['void *']),
  };
}

/**
 * mpv calls back on threads of its own, which can't run JavaScript. So the callback is a function in C that is
 * there anyway: libuv, which every Node.js brings along, can post a semaphore.
 */
class Semaphore {
  static readonly #uv = koffi.load(null);
  readonly #memory = koffi.alloc('char', 64);
  readonly #post = Semaphore.#uv.func('uv_sem_post', 'void', ['void *']);
  readonly #wait = Semaphore.#uv.func('uv_sem_wait', 'void', ['void *']);
  readonly #tryWait = Semaphore.#uv.func('uv_sem_trywait', 'int', ['void *']);
  /** The function and its argument. */
  readonly callback: [bigint, bigint] = [Semaphore.#uv.symbol('uv_sem_post'), this.#memory];

  constructor() {
    Semaphore.#uv.func('uv_sem_init', 'int', ['void *', 'uint'])(this.#memory, 0);
    // Node.js does not exit while one of its threads waits.
    process.on('exit', () => this.#post(this.#memory));
  }

  posted(): Promise<void> {
    return new Promise((resolve) => {
      this.#wait.async(this.#memory, () => {
        while (this.#tryWait(this.#memory) === 0);
        resolve();
      });
    });
  }
}

function loadLibrary() {
  const chosen = process.env['TIVOX_LIBMPV'];
  const places = chosen ? [chosen] : (PLACES[process.platform] ?? []);
  const failures: string[] = [];
  for (const place of places) {
    try {
      return koffi.load(place);
    } catch (error) {
      failures.push((error as Error).message);
    }
  }
  throw new Error(`libmpv was not found: ${failures.join('; ')}`);
}

function params(...list: [type: number, data: ArrayBufferView][]) {
  return [...list.map(([type, data]) => ({ type, data })), { type: 0, data: null }];
}

function text(value: string): Buffer {
  return Buffer.from(`${value}\0`);
}
