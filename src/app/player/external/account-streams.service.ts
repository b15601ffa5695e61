import { computed, effect, inject, Injectable, signal } from '@angular/core';
import { NOT_PLAYED } from '~common/players/not-played';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { breakKindOfStatus, STREAM_RETRY_MS } from '~common/players/stream-break';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { withTimeLimit } from '~/core/async/time-limit';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { SettingsStore } from '~/core/settings/settings.store';
import { readLocalJson, writeLocalJson } from '~/core/storage/local-storage';
import { AccountConnections, type StreamAccount } from '~/playlists/xtream/account-connections.service';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { PortalLinks, type PortalStream } from '../playback/portal-links.service';
import { ExternalPlaybackService } from './external-playback.service';

/** Servers go on counting a stream after its end: some for seconds, some for half a minute. */
const USUAL_COUNT_MS = 30_000;
const LONGEST_COUNT_MS = 60_000;
/** When something played last before the page was left. */
const LAST_END_KEY = 'lastStreamEnd';
/** For what an account allows, where something else would have to end. */
const LONGEST_QUESTION_MS = 5000;

/** A stream that plays in the page. */
export interface InlineStream {
  readonly streamUrl: string;
  /** What it plays, where a player of the same content would go on with this stream. */
  readonly content?: PlaybackSessionKey;
  /** Nobody watches it. Portals don't say how many streams they allow, so there it goes on until they refuse another. */
  readonly isUnwatched?: boolean;
  /** Ends its player at once, and with it the stream. */
  end(): void;
}

/** The search for the address of a stream. */
export interface AddressRequest {
  /**
   * Takes any stream of the account, ends what plays from it, and answers when the portal is to be asked again; false
   * when that is in vain, or another address is wanted by now.
   */
  waitForRoom(streamUrl: string): Promise<boolean>;
  /** To be called when there is an address, or none. */
  end(): void;
}

/** More accounts allow no more streams. */
const ENDS_KEPT = 10;

/** What an account's streams have shown. */
interface Experience {
  /** When they ended, the last one last. */
  ends: readonly number[];
  /** So long its server may count them after that. */
  countMs: number;
  /** A stream that it gave not yet, and the end of the one that was in its way. */
  refused?: { streamUrl: string; since: number };
}

/**
 * The rule for all that begins a stream: no account is asked for more than it allows, and what it refuses is asked for
 * again as long as the server may only count what has ended.
 */
@Injectable({ providedIn: 'root' })
export class AccountStreams {
  private readonly connections = inject(AccountConnections);
  private readonly windows = inject(ExternalPlaybackService);
  private readonly settings = inject(SettingsStore);
  private readonly links = inject(PortalLinks);
  private readonly inline = new Set<InlineStream>();
  private readonly begins = new WeakMap<InlineStream, number>();
  private readonly experiences = new Map<string, Partial<Experience>>();
  private readonly endBefore = Number(readLocalJson(LAST_END_KEY)) || 0;
  private readonly launches = createLatestRequestTracker();
  private readonly addresses = createLatestRequestTracker();
  private readonly openRequests = signal(0);
  /** Whether a portal is asked for an address. What played before must not ask for another one then. */
  readonly isAddressWanted = computed(() => this.openRequests() > 0);

  constructor() {
    addEventListener('pagehide', () => {
      const ends = [...this.experiences.values()].flatMap((experience) => experience.ends ?? []);
      writeLocalJson(LAST_END_KEY, this.inline.size > 0 ? Date.now() : Math.max(this.endBefore, ...ends));
    });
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

  /** To be called before a portal is asked for an address: some already refuse that while they count another stream. */
  beginAddress(): AddressRequest {
    const request = this.addresses.start();
    this.openRequests.update((count) => count + 1);
    return {
      waitForRoom: async (streamUrl) => {
        if (!this.addresses.isLatest(request)) return false;
        this.endUnwatched(streamUrl);
        await this.makeRoomFor(streamUrl);
        if (!this.isStillCounted(streamUrl)) return false;
        await new Promise((resolve) => setTimeout(resolve, STREAM_RETRY_MS));
        return this.addresses.isLatest(request);
      },
      end: () => this.openRequests.update((count) => count - 1),
    };
  }

  /** To be called when its player is closed before the address is there: then nobody goes on asking for it. */
  endAddress(): void {
    this.addresses.start();
  }

  /** To be called when a stream begins in the page. */
  add(stream: InlineStream): void {
    this.inline.add(stream);
    this.begins.set(stream, Date.now());
  }

  /** Whether the provider may have ended a stream because another one has begun: opened again, it would end that. */
  isDisplaced(stream: InlineStream): boolean {
    const isNew = (since: number): boolean => Date.now() - since < LONGEST_COUNT_MS;
    const others = [
      ...[...this.inline].filter((other) => other !== stream && isNew(this.begins.get(other) ?? 0)),
      ...this.windows.runningSessions().filter(({ updatedAt }) => isNew(Date.parse(updatedAt))),
    ];
    return others.some((other) => this.isLike(stream.streamUrl, other));
  }

  /** To be called when its player goes. False for a stream that goes on, and for one that never began. */
  remove(stream: InlineStream, hasEnded: boolean): void {
    const { streamUrl } = stream;
    const wasOpen = this.inline.delete(stream);
    // A recording goes on with the stream of its player.
    const goesOn = [...this.inline].some((other) => other.streamUrl === streamUrl);
    if (wasOpen && hasEnded && !goesOn) this.noteEnd(streamUrl);
  }

  /** For a stream that may have begun without anybody's knowledge. */
  noteEnd(streamUrl: string): void {
    const account = this.accountOf(streamUrl);
    if (account) this.learn(account, { ends: [...account.ends, Date.now()].slice(-ENDS_KEPT) });
  }

  /** Lets downloads from the same provider end, which may go on some time after `unwatch`. */
  async watch(streamUrl: string): Promise<void> {
    const hasEndedAny = await askDesktopHost('setStreamWatched', streamUrl, true).catch(() => false);
    if (hasEndedAny) this.noteEnd(streamUrl);
  }

  unwatch(streamUrl: string): void {
    askDesktopHost('setStreamWatched', streamUrl, false).catch(() => undefined);
  }

  /** Whether it comes from an account, and not from what anybody may watch. */
  hasAccount(streamUrl: string): boolean {
    return this.connections.find(streamUrl) !== undefined;
  }

  /** Whether a server may refuse a stream only because it still counts one that has ended. */
  isStillCounted(streamUrl: string): boolean {
    return this.endInTheWay(streamUrl) !== undefined;
  }

  /** Whether a stream that didn't begin may do so in a moment: after `STREAM_RETRY_MS` it is to be opened again. */
  isWorthAnotherTry(streamUrl: string): boolean {
    this.endUnwatched(streamUrl);
    const account = this.accountOf(streamUrl);
    const since = this.endInTheWay(streamUrl);
    if (!account || since === undefined) return false;
    this.learn(account, { refused: { streamUrl, since } });
    return true;
  }

  /** To be called when a stream plays: then it is known how long its server had refused it. */
  noteStart(streamUrl: string): void {
    const account = this.accountOf(streamUrl);
    if (!account?.refused) return;
    const delay = Math.min(Date.now() - account.refused.since, LONGEST_COUNT_MS);
    const isSame = account.refused.streamUrl === streamUrl;
    this.learn(account, { refused: undefined, ...(isSame && { countMs: 1.5 * delay + 5000 }) });
  }

  /**
   * Lets the server be asked about a stream, until another one starts. Undefined when that would disturb what plays, or
   * when the server may only refuse because of the stream before.
   */
  async tryOut<Answer extends { status?: number }>(
    streamUrl: string,
    ask: (streamUrl: string, signal: AbortSignal) => Promise<Answer>,
    over?: AbortSignal,
  ): Promise<Answer | undefined> {
    const playing = [...this.inline, ...this.windows.runningSessions()];
    if (playing.some((other) => this.isLike(streamUrl, other))) return undefined;
    const question = new AbortController();
    const stream = { streamUrl, end: () => question.abort() };
    over?.addEventListener('abort', stream.end);
    this.add(stream);
    let status: number | undefined;
    try {
      const answer = await ask(streamUrl, question.signal);
      ({ status } = answer);
      const isProven = !this.isStillCounted(streamUrl) || this.connections.find(streamUrl)?.hasEnded;
      return breakKindOfStatus(status) === 'refused' && !isProven ? undefined : answer;
    } finally {
      // What was refused counts for nobody.
      this.remove(stream, status !== undefined && status < 400);
    }
  }

  /** Opens a stream in mpv or VLC; again and again as long as the server still counts the one before. */
  async openWindow(
    player: ExternalPlayerSession['player'],
    { url: streamUrl, ...stream }: PortalStream & { url: string },
    open: (freshUrl?: string) => Promise<ExternalPlayerSession>,
  ): Promise<ExternalPlayerSession> {
    const launch = this.launches.start();
    const { mpvReuseInstance, vlcReuseInstance } = this.settings;
    const keepsWindow = player === 'mpv' ? mpvReuseInstance() : vlcReuseInstance();
    await this.watch(streamUrl);
    await this.endOthers(streamUrl, async (session) => {
      // A window that is used again ends its stream itself.
      if (!keepsWindow || session.player !== player) await this.windows.replaceSession(session);
    });
    let freshUrl: string | undefined;
    try {
      for (;;) {
        this.windows.repeatStream(this.isStillCounted(streamUrl) ? streamUrl : undefined);
        try {
          const session = await open(freshUrl);
          this.noteStart(streamUrl);
          return session;
        } catch (error) {
          if ((error as Error).message !== NOT_PLAYED || !this.isWorthAnotherTry(streamUrl)) throw error;
        }
        await new Promise((resolve) => setTimeout(resolve, STREAM_RETRY_MS));
        const session = this.windows.activeSession();
        const isWanted = this.launches.isLatest(launch) && session?.status !== 'closed';
        if (session && !isWanted) return { ...session, status: 'closed' };
        // The one before is good once, or has expired meanwhile.
        if (stream.portalLink) freshUrl = await this.links.find(stream).catch(() => freshUrl);
      }
    } finally {
      this.unwatch(streamUrl);
    }
  }

  private async endOthers(
    streamUrl: string,
    endWindow: (session: ExternalPlayerSession) => Promise<void>,
    content?: PlaybackSessionKey,
  ): Promise<void> {
    const question = this.connections.ask(streamUrl);
    const playing = [...this.inline, ...this.windows.runningSessions()];
    if (playing.some((other) => this.isLike(streamUrl, other)))
      await withTimeLimit(question, LONGEST_QUESTION_MS, 'No answer yet').catch(() => undefined);
    // Also those that come only now: a recording goes on when its player ends.
    for (const stream of this.inline) {
      const isContinued = content !== undefined && stream.content === content;
      const mayGoOn = stream.isUnwatched && this.connections.find(streamUrl)?.login === '';
      if (!isContinued && !mayGoOn && this.isLike(streamUrl, stream)) stream.end();
    }
    const windows = this.windows.runningSessions().filter((session) => this.isLike(streamUrl, session));
    await Promise.allSettled(
      windows.map(async (session) => {
        await endWindow(session);
        this.noteEnd(session.streamUrl);
      }),
    );
  }

  /** To be called when a stream was refused, which may also be because of one that has just ended. */
  private endUnwatched(streamUrl: string): void {
    if (this.isStillCounted(streamUrl)) return;
    for (const stream of this.inline) if (stream.isUnwatched && this.isLike(streamUrl, stream)) stream.end();
  }

  /** Whether it comes from the same account, and that allows one stream alone. */
  private isLike(streamUrl: string, other: { streamUrl: string }): boolean {
    const account = this.connections.accountOf(streamUrl);
    return account !== undefined && this.connections.accountOf(other.streamUrl) === account;
  }

  /** When that stream ended without which there would be room. Undefined where none is in the way any more. */
  private endInTheWay(streamUrl: string): number | undefined {
    const account = this.accountOf(streamUrl);
    if (!account) return undefined;
    const { key, most, ends, countMs } = account;
    const others = [...this.inline, ...this.windows.runningSessions()].filter(
      (other) => other.streamUrl !== streamUrl && this.connections.find(other.streamUrl)?.key === key,
    );
    const room = Math.max(1, most - others.length);
    return ends.filter((end) => Date.now() - end < countMs).at(-room);
  }

  private accountOf(streamUrl: string): (StreamAccount & Experience) | undefined {
    const account = this.connections.find(streamUrl);
    const usual = { ends: [this.endBefore], countMs: USUAL_COUNT_MS };
    return account && { ...usual, ...this.experiences.get(account.key), ...account };
  }

  private learn({ key }: StreamAccount, news: Partial<Experience>): void {
    this.experiences.set(key, { ...this.experiences.get(key), ...news });
  }
}
