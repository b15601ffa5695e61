import { dirname } from 'node:path';
import type { ContentPlace } from '../../../common/content-place.ts';
import type {
  EmbeddedMpvRecordingState,
  EmbeddedMpvSession,
} from '../../../common/players/player-records.ts';
import { redactForLog } from '../../../common/text/redaction.ts';
import { usualDownloadFolder } from '../downloads/downloads.ts';
import { fileFailureText } from '../downloads/file-place.ts';
import type { RecordingFile } from '../recordings/recording-file.ts';
import type { RecordingRequest, Recordings } from '../recordings/recordings.ts';
import type { MpvProperties } from './mpv-messages.ts';
import type { MpvPlayer } from './mpv-player.ts';

/** So often in a row mpv may send nothing before the stream counts as one that can't be recorded. */
const MOST_EMPTY_PARTS = 5;
/** In seconds, as all times of mpv. */
export const LEFT_AHEAD = 4;
const LONGEST_STEP_BACK = 5;
/** Sound and picture of the same moment come nearer to each other. */
const LONGEST_LAG = 3;
/** What a jump has changed shows some time later. */
const MOVE_MS = 3000;
const STREAM_ENDED = 'The stream has ended';
/** Later than all that mpv has read. */
const FROM_NOW_ON = 1e9;

interface Running {
  id: number;
  file: RecordingFile;
  /** mpv sends at the moment. */
  isSending: boolean;
  /** Of what mpv has read, nothing is in the file yet. */
  isNewStream: boolean;
  /** Negative where the clock of the channel was set back to before its first picture. */
  readUntil: number;
  /** The time of what mpv has read last, and the latest one since it began to send. */
  lastRead: number;
  latestRead: number;
  movedAt: number;
  emptyParts: number;
}

interface RecordedSession {
  recordingChanged(): void;
  /** The channel was lost while it is paused. False: it is over. */
  loadAgain(): boolean;
}

/**
 * Records what a player shows. mpv sends the packets that it has read, so the provider sees one connection. It stops by
 * itself when the stream is lost or gets other tracks; what comes then is added to the same file.
 */
export class SessionRecorder {
  place: ContentPlace | undefined;
  state: EmbeddedMpvRecordingState = { active: false };
  readonly #player: Pick<MpvPlayer, 'command'>;
  readonly #recordings: Recordings;
  readonly #session: RecordedSession;
  #running: Running | undefined;
  #change: Promise<void> = Promise.resolve();

  constructor(player: Pick<MpvPlayer, 'command'>, recordings: Recordings, session: RecordedSession) {
    this.#player = player;
    this.#recordings = recordings;
    this.#session = session;
  }

  start(request: Omit<RecordingRequest, 'place'>): Promise<void> {
    return this.#inTurn(async () => {
      if (this.#running) return;
      // The error of the one before is over, also when the same one follows.
      this.#show({ active: false });
      try {
        const { place } = this;
        const { id, file, startedAt } = await this.#recordings.begin({ ...request, place }, () => this.end());
        file.onFailure = (error) => void this.end(failureText(error, dirname(file.path)));
        this.#running = {
          id,
          file,
          isSending: false,
          isNewStream: true,
          readUntil: -Infinity,
          lastRead: -Infinity,
          latestRead: -Infinity,
          movedAt: 0,
          emptyParts: 0,
        };
        this.#show({ active: true, targetPath: file.path, startedAt });
      } catch (error) {
        const folder = request.directory || usualDownloadFolder();
        this.#show({ active: false, error: failureText(error, folder) });
      }
    });
  }

  /** Without a reason it is complete, as the user wants it. */
  end(reason?: string): Promise<void> {
    return this.#inTurn(async () => {
      const running = this.#running;
      if (!running) return;
      this.#running = undefined;
      if (running.isSending) this.#stopSending();
      const status = reason === undefined ? 'completed' : 'interrupted';
      await this.#recordings.end(running.id, { status, errorMessage: reason });
      this.#show({ ...this.state, active: false, error: reason });
    });
  }

  /** Is told each state of the session. */
  follow({ status, error, lost }: EmbeddedMpvSession, properties: MpvProperties): void {
    const running = this.#running;
    if (!running) return;
    if (status === 'ended' || status === 'error') {
      // What mpv says of a lost stream would mean nothing here.
      const end = running.file.size > 0 ? STREAM_ENDED : 'Nothing was received';
      void this.end(lost || !error ? end : error);
      return;
    }
    // At first mpv tells neither.
    const position = Number(properties['time-pos'] ?? 0);
    const cache = JSON.parse(properties['demuxer-cache-state'] ?? '{}') as Record<string, number | undefined>;
    const { 'cache-end': readUntil = NaN, 'debug-ts-last': lastRead = NaN } = cache;
    if (!running.isSending) {
      running.readUntil = -Infinity;
      running.latestRead = -Infinity;
      if (status === 'loading') running.isNewStream = true;
      else void this.#send(running, running.isNewStream ? position : FROM_NOW_ON);
    } else if (
      readUntil < running.readUntil - LONGEST_STEP_BACK ||
      readsOlder(running, readUntil, lastRead)
    ) {
      // The clock of the channel was set back, and mpv sends nothing that is older than what it has sent.
      running.emptyParts = 0;
      this.#stopSending();
    } else if (!Number.isNaN(readUntil)) running.readUntil = readUntil;
    const isIdle = properties['demuxer-cache-idle'] === 'yes';
    if (status === 'paused' && isIdle && readUntil) this.#moveOn(running, readUntil - position);
  }

  /** While the picture is paused, mpv has read all that it can keep, or all that there is. */
  #moveOn(running: Running, ahead: number): void {
    if (Date.now() - running.movedAt < MOVE_MS) return;
    running.movedAt = Date.now();
    // A picture that is paused for long jumps, or the recording would have a gap.
    if (ahead > LEFT_AHEAD + 1)
      this.#player.command('seek', String(ahead - LEFT_AHEAD), 'relative+exact').catch(() => {});
    else if (!this.#session.loadAgain()) void this.end(STREAM_ENDED);
  }

  async #send(running: Running, from: number): Promise<void> {
    const { file } = running;
    const { size } = file;
    running.isSending = true;
    await this.#player.command('dump-cache', String(from), 'no', file.address).catch(() => {});
    running.isSending = false;
    if (file.size > size) {
      running.isNewStream = false;
      running.emptyParts = 0;
    } else if (++running.emptyParts === MOST_EMPTY_PARTS && running === this.#running)
      await this.end('This stream can not be recorded');
  }

  #stopSending(): void {
    this.#player.command('dump-cache', '0', 'no', '').catch(() => {});
  }

  #inTurn(change: () => Promise<void>): Promise<void> {
    return (this.#change = this.#change.then(change));
  }

  #show(state: EmbeddedMpvRecordingState): void {
    this.state = state;
    this.#session.recordingChanged();
  }
}

/** Where a clock is set back by less than ten seconds, mpv goes on telling the latest time that it has read. */
function readsOlder(running: Running, readUntil: number, lastRead: number): boolean {
  const hasRead = lastRead !== running.lastRead;
  running.lastRead = lastRead;
  running.latestRead = Math.max(running.latestRead, lastRead || -Infinity);
  return hasRead && readUntil <= running.readUntil && lastRead < running.latestRead - LONGEST_LAG;
}

const failureText = (error: unknown, folder: string): string =>
  fileFailureText(error, folder) ?? redactForLog((error as Error).message);
