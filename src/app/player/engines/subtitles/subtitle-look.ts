import type { SubtitleStyle } from '~common/players/player-records';
import { loadSubtitleStyle, saveSubtitleStyle } from '../../controller/player-preferences';
import { normalizeSubtitleStyle } from '../../controller/subtitle-style';

/** Size and colour of the subtitles of a media element, remembered for all players. */
export class SubtitleLook {
  private style = loadSubtitleStyle();

  constructor(private readonly video: HTMLMediaElement) {
    this.apply();
  }

  current(): SubtitleStyle {
    return this.style;
  }

  set(style: SubtitleStyle): void {
    this.style = normalizeSubtitleStyle(style);
    saveSubtitleStyle(this.style);
    this.apply();
  }

  /** The rules that read these are in `src/styles/base.scss`: no element can carry them itself. */
  private apply(): void {
    this.video.style.setProperty('--tvx-subtitle-size', `${this.style.sizePercent}%`);
    this.video.style.setProperty('--tvx-subtitle-color', this.style.color);
  }
}
