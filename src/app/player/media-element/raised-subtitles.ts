/** As in the styles by which other browsers do the same. */
const CONTROLS_PX = 80;
/** Of a line, as a part of the picture's height. */
const LINE_HEIGHT = 0.06;

/** Whether styles reach the subtitles of media elements. In Firefox they don't. */
export function areSubtitlesStyled(): boolean {
  return CSS.supports('selector(::-webkit-media-text-track-container)');
}

/** Keeps subtitles above the controls where they have to be moved one by one. */
export class RaisedSubtitles {
  private readonly raised = new Set<VTTCue>();
  private areControlsShown = false;

  constructor(
    private readonly video: HTMLVideoElement,
    signal: AbortSignal,
  ) {
    const follow = (track: TextTrack | null): void =>
      track?.addEventListener('cuechange', () => this.raise(), { signal });
    for (const track of video.textTracks) follow(track);
    video.textTracks.addEventListener('addtrack', ({ track }) => follow(track), { signal });
  }

  makeRoom(areControlsShown: boolean): void {
    this.areControlsShown = areControlsShown;
    for (const cue of this.raised) cue.line = 'auto';
    this.raised.clear();
    this.raise();
  }

  /** Those that have a place of their own stay there. */
  private raise(): void {
    if (!this.areControlsShown) return;
    const line = -1 - Math.ceil(CONTROLS_PX / (this.video.clientHeight * LINE_HEIGHT));
    for (const { activeCues } of this.video.textTracks) {
      for (const cue of (activeCues ?? []) as Iterable<VTTCue>) {
        if (cue.line !== 'auto') continue;
        cue.line = line;
        this.raised.add(cue);
      }
    }
  }
}
