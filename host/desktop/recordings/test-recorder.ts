/*
 * Wires a real database, the recordings and the embedded player together for tests. `open` starts
 * the database threads and loads the list before it hands out the recorder. `record` then takes a
 * stream through session, playback and recording, while `session` follows what the player pushes.
 * `end` has to be called last to shut everything down.
 */
import type { EmbeddedMpvSession } from '../../../common/players/player-records.ts';
import { DatabaseThreads } from '../../database/database-threads.ts';
import { databaseOperations } from '../bridge/database-operations.ts';
import type { Push } from '../bridge/host-operation.ts';
import { EmbeddedMpv } from '../embedded-mpv/embedded-mpv.ts';
import { Recordings } from './recordings.ts';

/** A host that plays and records one channel, with its database in the folder. */
export class TestRecorder {
  /**
   * The session as last pushed, replaced by each update; undefined until the first one.
   */
  session: EmbeddedMpvSession | undefined;
  readonly recordings: Recordings;
  readonly mpv: EmbeddedMpv['operations'];
  readonly #player: EmbeddedMpv;
  readonly #threads: DatabaseThreads;

  static async open(folder: string, reconnects = true): Promise<TestRecorder> {
    const threads = new DatabaseThreads({
      folder,
      script: new URL('../bridge/database-worker.ts', import.meta.url),
      operations: databaseOperations,
      onOperationEvent: () => undefined,
    });
    await threads.open();
    const recorder = new TestRecorder(threads, reconnects);
    await recorder.recordings.load();
    return recorder;
  }

  private constructor(threads: DatabaseThreads, embeddedMpvAutoReconnect: boolean) {
    // Events with other names are dropped, those about the list of recordings among them.
    const push: Push = (name, event) => {
      if (name === 'onEmbeddedMpvSessionUpdate') this.session = event as EmbeddedMpvSession;
    };
    // `ao=null` has mpv play without a sound device, which a test machine may lack.
    const current = { embeddedMpvExtraOptions: 'ao=null', embeddedMpvAutoReconnect };
    this.#threads = threads;
    this.recordings = new Recordings(threads, push);
    // Gets the same `recordings` that the tests look at, so what the player records shows up
    // there.
    this.#player = new EmbeddedMpv({ current }, push, this.recordings);
    this.mpv = this.#player.operations;
  }

  /** Resolves with the session when the recording has begun, or has failed to. */
  async record(streamUrl: string, directory: string): Promise<EmbeddedMpvSession> {
    const { mpv } = this;
    const { id } = (await mpv.createEmbeddedMpvSession(
      { width: 0, height: 0 },
      'News',
      0,
    )) as EmbeddedMpvSession;
    await mpv.loadEmbeddedMpvPlayback(id, { streamUrl, title: 'News', isLive: true });
    return (await mpv.startEmbeddedMpvRecording(id, { directory, title: 'News' })) as EmbeddedMpvSession;
  }

  async end(): Promise<void> {
    // The player goes first, so the database is still there to store how a running recording
    // ended.
    await this.#player.end();
    await this.#threads.end();
  }
}
