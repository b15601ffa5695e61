import { computed, linkedSignal, type Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { isSamePlaybackSource } from '../../controller/resolved-playback';
import type { PlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import { playbackSourceKindOf } from '../../diagnostics/playback-source-kind';
import type { PlaybackSessionKey } from '../../playback/playback-session-key';

/** Whether a server refused a live channel as HLS that it may give as MPEG-TS. */
export function isMpegTsWorthTrying(
  { isLive, contentInfo, drm, streamUrl, liveAutoTsUrl }: ResolvedPlayback,
  { code, source, httpStatus = 0, hls }: PlaybackDiagnostic,
): boolean {
  return (
    !!liveAutoTsUrl &&
    isLive === true &&
    !contentInfo &&
    !drm &&
    playbackSourceKindOf(streamUrl) === 'hls' &&
    playbackSourceKindOf(liveAutoTsUrl) === 'mpegts' &&
    // Browsers that play HLS themselves tell no status.
    (source === 'native' ||
      (code === 'network-error' &&
        httpStatus >= 400 &&
        (!hls || ['manifest', 'level', 'segment'].includes(hls.stage))))
  );
}

/** Goes over from HLS to MPEG-TS without a word, at most once for each channel and only before it has played. */
export class LiveFormatFallback {
  /** The same while a page hands over the same stream anew. */
  private readonly origin = computed(() => this.requested(), { equal: isSamePlaybackSource });
  private readonly isSpent = linkedSignal({ source: () => this.sessionKey(), computation: () => false });
  private readonly usesMpegTs = linkedSignal({
    source: () => [this.sessionKey(), this.origin()],
    computation: () => false,
  });

  /** What is to be played: the page's own record, or its MPEG-TS form. */
  readonly playback = computed(() => {
    const playback = this.requested();
    const { liveAutoTsUrl } = playback;
    if (!liveAutoTsUrl || !this.usesMpegTs()) return playback;
    return { ...playback, streamUrl: liveAutoTsUrl, liveAutoTsUrl: undefined };
  });

  constructor(
    private readonly sessionKey: Signal<PlaybackSessionKey>,
    private readonly requested: Signal<ResolvedPlayback>,
  ) {}

  /** True: the failure is dealt with, the other form plays next. */
  takeOver(failure: PlaybackDiagnostic): boolean {
    if (this.isSpent() || !isMpegTsWorthTrying(this.playback(), failure)) return false;
    this.isSpent.set(true);
    this.usesMpegTs.set(true);
    return true;
  }

  /** It has played: from now on a failure has other reasons. */
  giveUp(): void {
    this.isSpent.set(true);
  }
}
