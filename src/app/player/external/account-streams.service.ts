import { effect, inject, Injectable } from '@angular/core';
import { NOT_PLAYED } from '~common/players/not-played';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { SettingsStore } from '~/core/settings/settings.store';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { ExternalPlaybackService } from './external-playback.service';

/** Servers go on counting a stream after its end: some for seconds, some for half a minute. */
const LONGEST_COUNT_MS = 30_000;
/** Between two tries. */
export const STREAM_RETRY_MS = 2000;

/** A stream that plays in the page. */
export interface InlineStream {
  readonly streamUrl: string;
  /** What it plays, where a player of the same content would go on with this stream. */
  readonly content?: PlaybackSessionKey;
  /** Ends its player at once, and with it the stream. */
  end(): void;
}

/** Keeps accounts that allow one stream at a time from being asked for two. */
@Injectable({ providedIn: 'root' })
export class AccountStreams {
  private readonly accounts = inject(AccountConnections);
  private readonly windows = inject(ExternalPlaybackService);
  private readonly settings = inject(SettingsStore);
  private readonly inline = new Set<InlineStream>();
  /** When the last stream of an account has ended. */
  private readonly lastEnds = new Map<string, number>();
  private readonly launches = createLatestRequestTracker();

  constructor() {
    let open: readonly ExternalPlayerSession[] = [];
    effect(() => {
      const now = this.windows.runningSessions();
      for (const { id, status, streamUrl } of open)
        if (status !== 'launching' && !now.some((session) => session.id === id)) this.noteEnd(streamUrl);
      open = now;
    });
  }

  /**
   * To be awaited before a stream starts: ends whatever else plays from an account that allows only one, but for what the
   * next player goes on with.
   */
  async makeRoomFor(streamUrl: string, content?: PlaybackSessionKey): Promise<void> {
    await this.endOthers(streamUrl, (session) => this.windows.closeSession(session), content);
  }

  /** To be called when a stream begins in the page. */
  add(stream: InlineStream): void {
    this.inline.add(stream);
  }

  /** To be called when its player goes. False for a stream that goes on, and for one that never began. */
  remove(stream: InlineStream, hasEnded: boolean): void {
    if (this.inline.delete(stream) && hasEnded) this.noteEnd(stream.streamUrl);
  }

  /** Whether its account allows no other stream beside it. */
  allowsOneStream(streamUrl: string): boolean {
    return this.accounts.accountOf(streamUrl) !== undefined;
  }

  /** Whether a server may refuse a stream only because it still counts the one before. */
  isStillCounted(streamUrl: string): boolean {
    const account = this.accounts.accountOf(streamUrl);
    if (!account) return false;
    // Something may have played until the page was loaded anew.
    const end = this.lastEnds.get(account) ?? performance.timeOrigin;
    return Date.now() - end < LONGEST_COUNT_MS;
  }

  /**
   * Lets the server be asked about a stream. Undefined when that would disturb what plays, or when the server may only
   * refuse because of the stream before.
   */
  async tryOut<Answer extends { status: number }>(
    streamUrl: string,
    ask: () => Promise<Answer>,
  ): Promise<Answer | undefined> {
    const playing = [...this.inline, ...this.windows.runningSessions()];
    if (playing.some((other) => this.isLike(streamUrl, other))) return undefined;
    const isStillCounted = this.isStillCounted(streamUrl);
    const answer = await ask();
    this.noteEnd(streamUrl);
    return isStillCounted && answer.status >= 400 ? undefined : answer;
  }

  /** Opens a stream in mpv or VLC; again and again as long as the server still counts the one before. */
  async openWindow(
    player: ExternalPlayerSession['player'],
    streamUrl: string,
    open: () => Promise<ExternalPlayerSession>,
  ): Promise<ExternalPlayerSession> {
    const launch = this.launches.start();
    const { mpvReuseInstance, vlcReuseInstance } = this.settings;
    const keepsWindow = player === 'mpv' ? mpvReuseInstance() : vlcReuseInstance();
    await this.endOthers(streamUrl, async (session) => {
      // A window that is used again ends its stream itself.
      if (!keepsWindow || session.player !== player) await this.windows.replaceSession(session);
    });
    for (;;) {
      const isRepeated = this.isStillCounted(streamUrl);
      this.windows.repeatStream(isRepeated ? streamUrl : undefined);
      try {
        return await open();
      } catch (error) {
        if (!isRepeated || (error as Error).message !== NOT_PLAYED) throw error;
      }
      await new Promise((resolve) => setTimeout(resolve, STREAM_RETRY_MS));
      const session = this.windows.activeSession();
      const isWanted = this.launches.isLatest(launch) && session?.status !== 'closed';
      if (session && !isWanted) return { ...session, status: 'closed' };
    }
  }

  private async endOthers(
    streamUrl: string,
    endWindow: (session: ExternalPlayerSession) => Promise<void>,
    content?: PlaybackSessionKey,
  ): Promise<void> {
    // Also those that come only now: a recording goes on when its player ends.
    for (const stream of this.inline) {
      const isContinued = content !== undefined && stream.content === content;
      if (!isContinued && this.isLike(streamUrl, stream)) stream.end();
    }
    const windows = this.windows.runningSessions().filter((session) => this.isLike(streamUrl, session));
    await Promise.allSettled(windows.map(endWindow));
  }

  /** Whether it comes from the same account, and that allows one stream alone. */
  private isLike(streamUrl: string, other: { streamUrl: string }): boolean {
    const account = this.accounts.accountOf(streamUrl);
    return account !== undefined && this.accounts.accountOf(other.streamUrl) === account;
  }

  private noteEnd(streamUrl: string): void {
    const account = this.accounts.accountOf(streamUrl);
    if (account) this.lastEnds.set(account, Date.now());
  }
}
