import {
  computed,
  DestroyRef,
  effect,
  inject,
  linkedSignal,
  signal,
  type Signal,
  untracked,
} from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import type { ExternalPlayerTarget } from '../../diagnostics/playback-recommendations';
import { ExternalPlaybackService } from '../../external/external-playback.service';
import type { PlaybackSessionKey } from '../../playback/playback-session-key';
import {
  type ExternalRecoveryEvent,
  isExternalLaunchPending,
  NO_EXTERNAL_RECOVERY,
  stepExternalRecovery,
} from './external-recovery';

/** Slow streams take longer to open. But then something else can be tried. */
const PATIENCE_MS = 10_000;

/** What came of a launch; rejected or without a session when it failed. */
export type ExternalLaunch = Promise<ExternalPlayerSession | null | undefined>;

/**
 * Opens mpv or VLC for what failed in the page, and follows how far they come. To be made where a component is; ends
 * with it.
 */
export class ExternalPlayerRecovery {
  private readonly players = inject(ExternalPlaybackService);
  private readonly patience = new RestartableTimer();
  private readonly isSlow = signal(false);
  private launches = 0;
  private readonly current = linkedSignal({
    source: () => this.sessionKey(),
    computation: () => NO_EXTERNAL_RECOVERY,
  });

  readonly states = this.current.asReadonly();
  /** While it is, nothing else is to be launched. */
  readonly isPending = computed(() => isExternalLaunchPending(this.states()) && !this.isSlow());

  /** `onOpened` hears of each session that came of a launch here. */
  constructor(
    private readonly sessionKey: Signal<PlaybackSessionKey>,
    private readonly onOpened: (session: ExternalPlayerSession) => void,
  ) {
    effect(() => {
      const session = this.players.activeSession();
      if (session) untracked(() => this.step({ type: 'session', session }));
    });
    inject(DestroyRef).onDestroy(() => this.patience.stop());
  }

  /**
   * Ends what runs in an external player, then calls `open`. That gives false when the launch is no longer wanted, else
   * it passes on what comes of it. Rejected, the launch has failed.
   */
  async launch(
    target: ExternalPlayerTarget,
    open: (track: (opening: ExternalLaunch) => void) => Promise<boolean>,
  ): Promise<void> {
    if (this.isPending()) return;
    const launch = ++this.launches;
    const fail = (): void => this.step({ type: 'failed', launch });
    this.step({ type: 'launch', launch, target });
    this.isSlow.set(false);
    this.patience.start(PATIENCE_MS, () => this.isSlow.set(true));

    if (!(await this.endActiveSession())) fail();
    const state = this.states()[target];
    if (state.launch !== launch || state.status !== 'launching') return;
    const track = (opening: ExternalLaunch): void => {
      opening.then((session) => (session ? this.follow(launch, session) : fail()), fail);
    };
    try {
      if (!(await open(track))) this.step({ type: 'cancelled', launch });
    } catch {
      fail();
    }
  }

  /** Whether the place is free now. */
  private async endActiveSession(): Promise<boolean> {
    const session = this.players.activeSession();
    if (!isExternalSessionActive(session)) return true;
    if (!session?.canClose) return false;
    try {
      await this.players.closeSession(session);
    } catch {
      return false;
    }
    return !isExternalSessionActive(this.players.activeSession());
  }

  private follow(launch: number, session: ExternalPlayerSession): void {
    this.step({ type: 'opened', launch, session });
    if (session.status === 'playing' && this.states()[session.player].launch === launch)
      this.onOpened(session);
  }

  private step(event: ExternalRecoveryEvent): void {
    this.current.update((states) => stepExternalRecovery(states, event));
  }
}
