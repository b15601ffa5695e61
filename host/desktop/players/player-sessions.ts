import type { ExternalPlayerSession, PlaybackPosition } from '../../../common/players/player-records.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import { hostLog } from '../../host-log.ts';
import type { Push } from '../bridge/host-operation.ts';
import type { WatchedStreams } from '../watched-streams.ts';
import { CLOSED, REPLACED } from './player-process.ts';
import type { ExternalPlayer, PlayedStream, PlayerName } from './player-process.ts';

const SAVE_EVERY_MS = 5000;

interface Session {
  record: ExternalPlayerSession;
  player: ExternalPlayer;
  position?: Pick<PlaybackPosition, 'positionSeconds' | 'durationSeconds'>;
  isSaved: boolean;
  isClosing: boolean;
  /** Resolves when the last position is stored and the end reported. */
  over: PromiseWithResolvers<void>;
}

/** What runs in external players. The page shows the newest of these sessions. */
export class PlayerSessions {
  readonly #database: DatabaseThreads;
  readonly #push: Push;
  readonly #watched: WatchedStreams;
  readonly #sessions = new Map<string, Session>();

  constructor(database: DatabaseThreads, push: Push, watched: WatchedStreams) {
    this.#database = database;
    this.#push = push;
    this.#watched = watched;
  }

  /**
   * Resolves when the stream plays, and follows it to its end. Rejects when it does not open, unless it was closed or
   * had to make room for another one before.
   */
  async play(
    name: PlayerName,
    player: ExternalPlayer,
    stream: PlayedStream,
    about: Partial<Pick<ExternalPlayerSession, 'streamUrl' | 'thumbnail' | 'contentInfo' | 'place'>>,
  ): Promise<ExternalPlayerSession> {
    const { contentInfo } = about;
    const record: ExternalPlayerSession = {
      streamUrl: stream.url,
      ...about,
      id: crypto.randomUUID(),
      player: name,
      status: 'launching',
      canClose: true,
      title: stream.title,
      updatedAt: '',
    };
    const over = Promise.withResolvers<void>();
    const session: Session = { record, player, isSaved: true, isClosing: false, over };
    this.#sessions.set(record.id, session);
    this.#report(session, {});
    const timer = setInterval(() => void this.#savePosition(session), SAVE_EVERY_MS);
    const end = async (error: string | undefined) => {
      clearInterval(timer);
      this.#watched.end(record.id);
      await this.#savePosition(session);
      const canClose = error !== undefined && player.isRunning;
      this.#report(session, { status: error === undefined ? 'closed' : 'error', error, canClose });
      if (!canClose) this.#sessions.delete(record.id);
      over.resolve();
    };
    try {
      await this.#watched.begin(record.id, stream.url);
      const { ended } = await player.play(stream, (seconds, duration) => {
        // Players begin at 0 before they jump to the start time.
        if (!contentInfo || seconds < 1) return;
        session.position = {
          positionSeconds: Math.floor(seconds),
          durationSeconds: duration && Math.floor(duration),
        };
        session.isSaved = false;
      });
      const opened = this.#report(session, { status: 'playing' });
      void ended.then(async (reason) => {
        // A player that does not listen is killed, which is no failure then.
        const error = session.isClosing ? undefined : reason;
        await end(error);
        if (error !== undefined) this.#push('onPlayerError', { player: name.toUpperCase(), error });
      });
      return opened;
    } catch (error) {
      const { message } = error as Error;
      const isFailure = !session.isClosing && message !== REPLACED && message !== CLOSED;
      await end(isFailure ? message : undefined);
      if (isFailure) throw error;
      return session.record;
    }
  }

  /** The newest last. */
  get open(): ExternalPlayerSession[] {
    return [...this.#sessions.values()].map(({ record }) => record);
  }

  /** Whether a player has a stream, or is opening one. */
  isBusy(player: ExternalPlayer): boolean {
    return [...this.#sessions.values()].some(
      (session) => session.player === player && session.record.status !== 'error',
    );
  }

  /** Null for one that has ended already. */
  async close(id: string): Promise<ExternalPlayerSession | null> {
    const session = this.#sessions.get(id);
    if (!session) return null;
    session.isClosing = true;
    await session.player.close();
    await session.over.promise;
    this.#sessions.delete(id);
    if (session.record.status === 'closed') return session.record;
    return this.#report(session, { status: 'closed', canClose: false, error: undefined });
  }

  /** The players go on when the program ends, but for those that show nothing yet. */
  async end(): Promise<void> {
    const isLaunching = ({ status }: ExternalPlayerSession) => status === 'launching';
    await Promise.all([
      this.savePositions(),
      ...this.open.filter(isLaunching).map(({ id }) => this.close(id)),
    ]);
  }

  async savePositions(): Promise<void> {
    await Promise.all([...this.#sessions.values()].map((session) => this.#savePosition(session)));
  }

  #report(session: Session, changes: Partial<ExternalPlayerSession>): ExternalPlayerSession {
    session.record = { ...session.record, ...changes, updatedAt: new Date().toISOString() };
    this.#push('onExternalPlayerSessionUpdate', session.record);
    return session.record;
  }

  async #savePosition(session: Session): Promise<void> {
    const { position, isSaved, record } = session;
    if (!position || isSaved || !record.contentInfo) return;
    session.isSaved = true;
    const saved = { ...record.contentInfo, ...position, updatedAt: new Date().toISOString() };
    try {
      await this.#database.ask('dbSavePlaybackPosition', saved.playlistId, saved);
      this.#push('onPlaybackPositionUpdate', saved);
    } catch (error) {
      hostLog.error('A playback position was not stored', error);
    }
  }
}
