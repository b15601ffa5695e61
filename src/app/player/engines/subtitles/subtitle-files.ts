/*
 * Makes a text track of each added file and keeps every cue on it next to the one that was read. A
 * change of the delay rewrites the times of all cues from those read, for all files at once.
 */
import { normalizeSubtitleDelay } from '../../controller/subtitle-style';
import type { SubtitleCue } from './subtitle-cues';
import type { SubtitleFile } from './subtitle-file-picker';

/** Subtitle files of the user as tracks of a media element, all with one delay. */
export class SubtitleFiles {
  private readonly tracks: TextTrack[] = [];
  private readonly cues: { shown: VTTCue; read: SubtitleCue }[] = [];
  private delay = 0;

  constructor(private readonly video: HTMLMediaElement) {}

  get delaySeconds(): number {
    return this.delay;
  }

  /** Whether one of them is on the screen. */
  areShown(): boolean {
    return this.tracks.some(({ mode }) => mode === 'showing');
  }

  add(file: SubtitleFile): TextTrack {
    const track = this.video.addTextTrack('subtitles', file.name);
    this.tracks.push(track);
    for (const read of file.cues) {
      const shown = new VTTCue(read.startSeconds, read.endSeconds, read.text);
      this.cues.push({ shown, read });
      track.addCue(shown);
    }
    // New cues start with the times of the file, so the delay already set has to reach them too.
    this.setDelay(this.delay);
    return track;
  }

  setDelay(seconds: number): void {
    this.delay = normalizeSubtitleDelay(seconds);
    for (const { shown, read } of this.cues) {
      // Counted from the read time, so delays don't add up: a cue read at 10 is at 12 with a delay
      // of 2, and at 13 with 3 after that.
      shown.startTime = read.startSeconds + this.delay;
      shown.endTime = read.endSeconds + this.delay;
    }
  }
}
