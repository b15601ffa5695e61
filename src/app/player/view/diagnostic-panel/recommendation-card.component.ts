/*
 * Turns one recommendation and the launch states of the external players into translation keys, a
 * player name and a launching flag for the template. All of it is derived through computed
 * signals, so a new input needs no further call. For mpv or VLC the launch state decides the
 * label; other cards only tell a change of player from a retry. A press goes back as an event
 * without a value, so the parent has to know which card it listens to.
 */
import { Component, computed, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaybackRecommendation } from '../../diagnostics/playback-recommendations';
import type { ExternalRecoveryState, ExternalRecoveryStates } from '../recovery/external-recovery';
import { externalPlayerOf } from '../recovery/view-recommendations';
import { PLAYER_NAMES } from './player-names';

const FAMILY = 'PLAYBACK_DIAGNOSTICS';

/** A way out of a failure: once more, or in another player. */
@Component({
  selector: 'app-recommendation-card',
  templateUrl: './recommendation-card.component.html',
  styleUrl: './recommendation-card.component.scss',
  imports: [MatIcon, MatProgressSpinner, TranslatePipe],
})
export class RecommendationCardComponent {
  readonly recommendation = input.required<PlaybackRecommendation>();
  readonly externalStates = input.required<ExternalRecoveryStates>();
  /** Something else is under way. */
  readonly disabled = input(false);
  readonly chosen = output();

  private readonly externalPlayer = computed(() => externalPlayerOf(this.recommendation()));
  /** Of mpv or VLC, where the card is about one of them. */
  protected readonly external = computed(() => {
    const player = this.externalPlayer();
    return player && this.externalStates()[player];
  });
  protected readonly isLaunching = computed(() => this.external()?.status === 'launching');
  protected readonly playerName = computed(() => {
    const recommendation = this.recommendation();
    return recommendation.action === 'player' ? PLAYER_NAMES[recommendation.target] : null;
  });

  /**
   * The external state is asked first, because a card for mpv has a player name too. A launching
   * mpv gives ACTION_OPENING_MPV, a player in the page ACTION_TRY_PLAYER, and a recommendation
   * without a player ACTION_RETRY.
   */
  protected readonly labelKey = computed(() => {
    const state = this.external();
    if (state) return `${FAMILY}.ACTION_${launchLabel(state)}_${this.externalPlayer()?.toUpperCase()}`;
    return `${FAMILY}.ACTION_${this.playerName() ? 'TRY_PLAYER' : 'RETRY'}`;
  });
  protected readonly reasonKey = computed(
    () => `${FAMILY}.REASON_${this.recommendation().reason.toUpperCase().replaceAll('-', '_')}`,
  );
  protected readonly statusKey = computed(() => {
    // Cards without an external player have no state and count as idle.
    const text = STATUS_TEXTS[this.external()?.status ?? 'idle'];
    return text && `${FAMILY}.EXTERNAL_${text}`;
  });

  protected choose(): void {
    if (!this.disabled()) this.chosen.emit();
  }
}

const STATUS_TEXTS: Readonly<Record<ExternalRecoveryState['status'], string>> = {
  idle: '',
  launching: 'OPENING',
  playing: 'PLAYING',
  error: 'FAILED',
};

/**
 * A player that was opened before and is idle again, with attempts at 1, reads REOPEN; with 0 it
 * reads OPEN.
 */
function launchLabel({ status, attempts }: ExternalRecoveryState): string {
  if (status === 'launching') return 'OPENING';
  if (status === 'error') return 'RETRY';
  return attempts > 0 ? 'REOPEN' : 'OPEN';
}
