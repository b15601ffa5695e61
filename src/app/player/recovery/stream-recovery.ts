import { computed, DestroyRef, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { PlayedTime } from '~common/players/played-time';
import { pauseBeforeStart, STREAM_RETRY_MS } from '~common/players/stream-break';
import { whenBackOnline } from '~/core/dom/when-back-online';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { isUnexplained, withKnownAccess } from '../diagnostics/browser-access';
import { breakKindOf, type PlaybackDiagnostic } from '../diagnostics/playback-diagnostic';
import { AccountStreams, type InlineStream } from '../external/account-streams.service';
import { keepPictureInPicture } from '../media-element/picture-in-picture';
import { askForStream, explainedBy, type StreamReply } from './stream-question';

/** Most servers let go of the stream before within some seconds. */
const USUAL_TRIES = 2;

/** One start of a player. */
export interface StreamStart {
  readonly streamUrl: string;
  /** Whether its provider makes a new address for each start. */
  readonly isRenewable: boolean;
  /** Aborted when it is over, whatever the reason. */
  readonly signal: AbortSignal;
  /** By the user. Reads signals. */
  isPaused(): boolean;
  /** Begins the same once more in its place. */
  repeat(): void;
  /** Tells the user. */
  fail(issue: PlaybackDiagnostic): void;
}

/**
 * Decides what follows when a stream breaks off or doesn't begin: another start, or a word to the user. To be made where
 * a component may inject. What was tried is forgotten with the content.
 */
export class StreamRecovery {
  private readonly accountStreams = inject(AccountStreams);
  private readonly timer = new RestartableTimer();
  private readonly played = linkedSignal({
    source: () => this.content(),
    computation: () => new PlayedTime(),
  });
  private readonly tries = linkedSignal({ source: () => this.content(), computation: () => 0 });
  /** Whether something is still done about a failure. */
  readonly isTrying = computed(() => this.tries() > 0);
  /** Whether the user should hear that the stream is asked for again and again. */
  readonly isLongAwaited = computed(() => this.tries() > USUAL_TRIES);
  /** Whether the server gave the stream just after it had failed. */
  private readonly wasGiven = linkedSignal({ source: () => this.content(), computation: () => false });
  /** The last start that has failed. */
  private failed?: StreamStart;
  /** The last one that a server has refused, or may have. */
  private refused?: StreamStart;
  /** Begins once more, as soon as the user lets it play. */
  private readonly due = signal<StreamStart | null>(null);
  private stream?: InlineStream;

  constructor(private readonly content: () => unknown) {
    effect(() => {
      const start = this.due();
      const isLeft = start?.isRenewable && this.accountStreams.isAddressWanted();
      if (!start || isLeft || start.isPaused()) return;
      untracked(() => {
        this.due.set(null);
        if (!start.signal.aborted) start.repeat();
      });
    });
    whenBackOnline(() => {
      if (this.timer.isPending) this.repeatAfter(0);
    });
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  /** Whether it begins once more by itself, when its time has come and the user wants it. */
  get isPending(): boolean {
    return this.timer.isPending || this.due() !== null;
  }

  /** Whether the browser may remember a failure. */
  get hasFailed(): boolean {
    return this.failed !== undefined;
  }

  /** To be called when the player of a start opens the stream. `end` ends that player. */
  open(start: StreamStart, end: () => void): void {
    const stream = { streamUrl: start.streamUrl, end };
    this.stream = stream;
    this.accountStreams.add(stream);
    start.signal.addEventListener('abort', () => this.accountStreams.remove(stream, start !== this.refused));
  }

  /** To be called when it plays. */
  begin({ streamUrl }: StreamStart): void {
    this.tries.set(0);
    this.accountStreams.noteStart(streamUrl);
  }

  /** To be called several times a second while it plays, and when it is paused. */
  note(isPlaying: boolean): void {
    this.played().note(isPlaying);
  }

  /** Takes what went wrong. */
  take(start: StreamStart, given: PlaybackDiagnostic): void {
    // Of several failures in a row the first one is the reason.
    if (start.signal.aborted || start === this.failed) return;
    this.failed = start;
    const issue = withKnownAccess(given);
    const played = this.played().end();
    // What has played can be read.
    const kind = played.hasPlayed && isUnexplained(issue) ? 'away' : breakKindOf(issue);
    const isRefused = kind === 'refused' || issue.sentInstead !== undefined;
    const isUnknown = !issue.withoutAddress && (kind === 'away' || isUnexplained(issue));
    const mayBeRefused = isRefused || (!played.hasPlayed && isUnknown);
    if (mayBeRefused) this.refused = start;
    const isStillCounted = mayBeRefused && this.accountStreams.isWorthAnotherTry(start.streamUrl);
    const pause = pauseBeforeStart({ ...played, kind, isRenewable: start.isRenewable, isStillCounted });
    this.tries.update((count) => count + 1);
    if (pause === null) {
      void this.explain(start, issue);
      return;
    }
    start.signal.addEventListener('abort', () => {
      this.timer.stop();
      this.due.set(null);
    });
    keepPictureInPicture(pause);
    this.repeatAfter(pause);
    if (!played.hasPlayed && issue.source === 'native' && isUnexplained(issue))
      void this.endIfGiven(start, issue);
  }

  private repeatAfter(pause: number): void {
    this.timer.start(pause, () => this.due.set(this.failed ?? null));
  }

  /** Further tries don't help against a file that the server gives and the media element can't read. */
  private async endIfGiven(start: StreamStart, issue: PlaybackDiagnostic): Promise<void> {
    if (this.stream) this.accountStreams.remove(this.stream, false);
    const reply = (await this.accountStreams.tryOut(start.streamUrl, askForStream, start.signal)) ?? {};
    if (start.signal.aborted) return;
    const explained = explainedBy(issue, reply);
    const isGiven = reply.status === 200 && !explained.sentInstead;
    // The first time the server may have changed its mind in between.
    if (isGiven && this.wasGiven()) this.fail(start, explained);
    this.wasGiven.set(isGiven);
  }

  /** How the server refuses the stream, whether it is there at all, or only forbids pages to read. */
  private async explain(start: StreamStart, issue: PlaybackDiagnostic): Promise<void> {
    const { streamUrl, signal: over } = start;
    if (!isUnexplained(issue) || !/^https?:/i.test(streamUrl)) return this.fail(start, issue);
    if (this.stream) this.accountStreams.remove(this.stream, false);
    let answers = 0;
    const ask = async (...question: Parameters<typeof askForStream>): Promise<StreamReply> => {
      const reply = await askForStream(...question);
      // A media element may have been given a file that it can't read. Then that counts by now.
      if (++answers === 1 && issue.source === 'native' && reply.status !== undefined)
        this.accountStreams.noteEnd(streamUrl);
      return reply;
    };
    for (let tries = 1; ; tries++) {
      const reply = await this.accountStreams.tryOut(streamUrl, ask, over);
      if (over.aborted) return;
      if (reply) return this.fail(start, explainedBy(issue, reply));
      // Something else plays by now, or a refusal proves nothing.
      if (answers < tries || issue.code === 'unsupported-container') return this.fail(start, issue);
      this.tries.update((count) => count + 1);
      await new Promise((resolve) => setTimeout(resolve, STREAM_RETRY_MS));
    }
  }

  /** Whatever its status, a refusal is most often about the account: that has ended, or plays elsewhere. */
  private fail(start: StreamStart, issue: PlaybackDiagnostic): void {
    this.tries.set(0);
    const isAboutAccount =
      breakKindOf(issue) === 'refused' && this.accountStreams.hasAccount(start.streamUrl);
    start.fail(isAboutAccount ? { ...issue, sentInstead: issue.sentInstead ?? 'refusal' } : issue);
  }
}
