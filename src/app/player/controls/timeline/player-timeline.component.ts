/*
 * Turns the state and clock of a player into what a seek bar shows, and a drag of its knob into a
 * seek. The shown position comes from the first of three sources that applies: the held knob, the
 * seek just asked for, the clock. The times, the progress and the chapter fills derive from that
 * position. A drag runs through take and hold and ends in letGo, or in putDown when the knob is
 * back at its start.
 */
import { Component, computed, input, linkedSignal, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { TimelineSegment } from '../../controller/hosted-player';
import type { ControlledPlayer, PlaybackClock } from '../controlled-player';
import { formatPlaybackTime, formatRemainingTime } from '../player-labels';
import {
  layoutTimelineSegments,
  pointerToSeconds,
  segmentAtSeconds,
  segmentFillPercent,
} from './timeline-segments';

/** Time, seek bar with chapters, remaining time or live badge, and the state of a recording. */
@Component({
  selector: 'app-player-timeline',
  templateUrl: './player-timeline.component.html',
  styleUrl: './player-timeline.component.scss',
  imports: [MatIcon, TranslatePipe],
})
export class PlayerTimelineComponent {
  readonly player = input.required<ControlledPlayer>();
  readonly chapters = input<readonly TimelineSegment[] | null>(null);
  /** While nobody sees it, the time stands still. */
  readonly isShown = input(true);

  protected readonly formatPlaybackTime = formatPlaybackTime;

  /**
   * Hiding turns the source into null, and the computation then keeps the last clock, so what
   * derives from it stands still; before the first clock both numbers are zero.
   */
  private readonly clock = linkedSignal<PlaybackClock | null, PlaybackClock>({
    source: () => (this.isShown() ? this.player().clock() : null),
    computation: (clock, before) => clock ?? before?.value ?? { positionSeconds: 0, recordedSeconds: 0 },
  });
  protected readonly hasBar = computed(() => this.player().capabilities().seek);
  protected readonly canSeek = computed(() => this.player().canSeek());
  protected readonly isLive = computed(() => this.player().state().isLive);
  /**
   * Null, NaN, infinite and negative lengths become 0, which the percentages and the chapter
   * layout take as unknown.
   */
  protected readonly duration = computed(() => {
    const { durationSeconds } = this.player().state();
    return durationSeconds && Number.isFinite(durationSeconds) ? Math.max(0, durationSeconds) : 0;
  });

  /** Where the user holds the knob, and where it was let go until the player has got there. */
  private readonly held = linkedSignal<boolean, number | null>({
    source: this.canSeek,
    // Each change of canSeek drops the held knob, so a hold doesn't outlive the ability to seek.
    computation: () => null,
  });
  private takenFrom = 0;
  /**
   * Counts for as long as the clock is the very object it was at letGo; the next clock object ends
   * it, wherever the player is then.
   */
  private readonly asked = signal<{ seconds: number; at: PlaybackClock } | null>(null);
  protected readonly position = computed(() => {
    const clock = this.clock();
    const asked = this.asked();
    const seconds = this.held() ?? (asked?.at === clock ? asked.seconds : clock.positionSeconds);
    // Limited by the player's own duration, not by duration(): its 0 for an unknown length would
    // pin the position to 0.
    return Math.min(Math.max(0, seconds), this.player().state().durationSeconds ?? Infinity);
  });
  protected readonly time = computed(() => formatPlaybackTime(this.position()));
  protected readonly remaining = computed(() =>
    this.canSeek() ? formatRemainingTime(this.position(), this.duration()) : null,
  );
  protected readonly progress = computed(() => (this.canSeek() ? this.percentOf(this.position()) : 0));
  protected readonly segments = computed(() => {
    const segments = layoutTimelineSegments(this.chapters(), this.duration());
    // With 200 s, a chapter from 50 to 150 starts at 25 and is 100 / 200 = 50 percent wide;
    // without a length the single empty stretch takes the full width.
    return segments.map((segment) => ({
      start: this.percentOf(segment.startSeconds),
      width: this.duration() > 0 ? this.percentOf(segment.endSeconds - segment.startSeconds) : 100,
      ...segment,
    }));
  });
  protected readonly fills = computed(() =>
    this.segments().map((segment) => (this.canSeek() ? segmentFillPercent(segment, this.position()) : 0)),
  );

  private readonly pointedAt = signal<number | null>(null);
  protected readonly hover = computed(() => {
    const seconds = this.pointedAt();
    if (seconds === null || !this.canSeek()) return null;
    return {
      percent: this.percentOf(seconds),
      time: formatPlaybackTime(seconds),
      title: segmentAtSeconds(this.segments(), seconds)?.title,
    };
  });

  protected readonly isRecording = computed(() => this.player().state().recording.active);
  protected readonly recordingStatus = computed(() => {
    if (!this.player().capabilities().recording) return null;
    return this.isRecording()
      ? `REC ${formatPlaybackTime(this.clock().recordedSeconds)}`
      : this.player().state().recording.failure;
  });

  protected point({ pointerType, clientX, currentTarget }: PointerEvent): void {
    const bar = (currentTarget as Element).getBoundingClientRect();
    // A touch clears the mark instead of setting one, so no hover label stays behind after a tap.
    this.pointedAt.set(pointerType === 'touch' ? null : pointerToSeconds(clientX, bar, this.duration()));
  }

  protected leave(): void {
    this.pointedAt.set(null);
  }

  protected take(seconds: number): void {
    this.takenFrom = seconds;
  }

  protected hold(seconds: number): void {
    this.held.set(seconds);
  }

  /** A slider that is back where it was taken from tells of no change. */
  protected putDown(seconds: number): void {
    if (seconds === this.takenFrom) this.held.set(null);
  }

  protected letGo(seconds: number): void {
    this.held.set(null);
    if (!this.canSeek()) return;
    // Noted with the current clock, so that the knob stays at the target instead of jumping back
    // until the clock moves on.
    this.asked.set({ seconds, at: this.clock() });
    this.player().commands.seekTo(seconds);
  }

  private percentOf(seconds: number): number {
    return this.duration() > 0 ? Math.min(100, (seconds / this.duration()) * 100) : 0;
  }
}
