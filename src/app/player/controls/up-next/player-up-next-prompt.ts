/*
 * Decides from the player's state, clock and chapters whether to hand out the next item, and keeps
 * the label that was dismissed or folded. Because labels are kept instead of flags, both answers
 * lapse with the next episode, without a reset.
 */
import { computed, signal } from '@angular/core';
import type { PlayerUpNextItem, TimelineSegment } from '../../controller/hosted-player';
import type { ControlledPlayer } from '../controlled-player';
import { upNextThreshold } from './up-next-threshold';

/** Whether the next episode is offered now, and what the user has said to it. */
export class PlayerUpNextPrompt {
  private readonly dismissed = signal<string | null>(null);
  private readonly folded = signal<string | null>(null);

  /** Null when it is not known. */
  private readonly duration = computed(() => {
    const { durationSeconds } = this.player.state();
    return durationSeconds && durationSeconds > 0 && durationSeconds < Infinity ? durationSeconds : null;
  });
  private readonly threshold = computed(() => {
    const duration = this.duration();
    return duration && upNextThreshold(this.segments(), duration);
  });
  readonly remainingSeconds = computed(() =>
    Math.max(0, (this.duration() ?? 0) - Math.max(0, this.player.clock().positionSeconds)),
  );

  readonly item = computed(() => {
    const item = this.next();
    const threshold = this.threshold();
    const { isLive, status } = this.player.state();
    // An unknown length also gives 0 remaining seconds, so the threshold needs its own test for
    // null.
    const isOffered =
      threshold !== null &&
      this.remainingSeconds() <= threshold &&
      item?.label !== this.dismissed() &&
      !isLive &&
      status !== 'ended' &&
      this.player.capabilities().seriesNavigation;
    return isOffered ? item : null;
  });
  /**
   * Without an offer this compares undefined with null or a label, which is false.
   */
  readonly collapsed = computed(() => this.item()?.label === this.folded());

  /**
   * The computed fields read these when first asked, after the constructor has set them.
   */
  constructor(
    private readonly player: ControlledPlayer,
    private readonly next: () => PlayerUpNextItem | null,
    private readonly segments: () => readonly TimelineSegment[] | null,
  ) {}

  /**
   * The label comes from item(), so this has to be called while the offer stands.
   */
  dismiss(): void {
    this.dismissed.set(this.item()?.label ?? null);
  }

  collapse(): void {
    this.folded.set(this.item()?.label ?? null);
  }
}
