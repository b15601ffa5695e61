/*
 * Prepares what the notice shows about a stream that lacks its sound or picture: the codec names,
 * a button for each recommended player, and the state of the copy button. The diagnostic decides
 * which half is meant and which codecs are looked up, while the playback record supplies a
 * declared audio codec and the address to copy. The component changes no player itself; it emits
 * the requested target or the wish to close, and the parent acts on it.
 */
import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { StreamAddressCopies } from '~/library/parental-lock/stream-address-copies.service';
import type { PlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import type {
  PlaybackRecommendation,
  RecommendationTarget,
} from '../../diagnostics/playback-recommendations';
import { detectedCodecLabels } from '../../diagnostics/stream-facts';
import { unsupportedAudioCodecLabel } from '../../playback/declared-audio-codec';
import { PLAYER_NAMES } from '../diagnostic-panel/player-names';
import { externalPlayerOf } from '../recovery/view-recommendations';

/** Stays over a stream that plays without its sound or its picture, says why, and offers players that have both. */
@Component({
  selector: 'app-missing-half-notice',
  templateUrl: './missing-half-notice.component.html',
  styleUrl: './missing-half-notice.component.scss',
  host: { class: 'dark-theme', '[class.unfolded]': 'isUnfolded()' },
  imports: [MatButton, MatIcon, MatIconButton, TranslatePipe],
})
export class MissingHalfNoticeComponent {
  readonly diagnostic = input.required<PlaybackDiagnostic>();
  readonly recommendations = input.required<readonly PlaybackRecommendation[]>();
  readonly playback = input.required<ResolvedPlayback>();
  readonly playerRequested = output<RecommendationTarget>();
  readonly closed = output();

  protected readonly isSound = computed(() => this.diagnostic().missing === 'sound');
  /** The formats of the missing half that browsers lack, where the stream or its provider names them. */
  protected readonly codecs = computed(() => {
    // Only the codecs of the missing half are passed on, the other list being left empty, so the
    // notice does not blame a format that plays.
    const { videoCodecs, audioCodecs } = this.diagnostic();
    if (!this.isSound()) return detectedCodecLabels({ videoCodecs, audioCodecs: [] }).join(', ');
    const labels = detectedCodecLabels({ videoCodecs: [], audioCodecs });
    // What was found in the stream comes first; the codec declared in the playback record is asked
    // only when that gives no label.
    return labels.join(', ') || unsupportedAudioCodecLabel(this.playback().declaredAudioCodec);
  });
  protected readonly players = computed(() =>
    this.recommendations().flatMap((way) => {
      // An empty array makes flatMap drop the entry, so a retry gets no button here.
      if (way.action !== 'player') return [];
      const { target } = way;
      // For mpv the key ends in ACTION_OPEN_MPV. Players in the page share ACTION_TRY_PLAYER, so
      // the name is handed over beside it.
      const action = externalPlayerOf(way) ? `OPEN_${target.toUpperCase()}` : 'TRY_PLAYER';
      return { target, player: PLAYER_NAMES[target], labelKey: `PLAYBACK_DIAGNOSTICS.ACTION_${action}` };
    }),
  );
  /** On small pictures the notice is its title until the user wants more. */
  protected readonly isUnfolded = signal(false);
  /**
   * Falls back to false with each new diagnostic, so an earlier copy is not shown as done for
   * another failure.
   */
  protected readonly isCopied = linkedSignal({ source: this.diagnostic, computation: () => false });
  private readonly copies = inject(StreamAddressCopies);

  protected async copyUrl(): Promise<void> {
    const { streamUrl, place } = this.playback();
    // Set only after the copy has been answered; a result other than 'copied' also takes back an
    // earlier success.
    this.isCopied.set((await this.copies.copy(streamUrl, place?.playlistId)) === 'copied');
  }
}
