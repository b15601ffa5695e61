/*
 * Prepares what the card of a programme shows from the data its dialog was opened with. Start and
 * stop become milliseconds once, and the day, the times and the length all derive from them. The
 * offset is read while the card is built, so a later change of the setting does not reach an open
 * card.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { toTrimmedString } from '~common/text/loose-values';
import { programTimeMs } from '~/core/epg/program-times';
import { formatMoment, formatTimes } from '~/core/locale/formats';
import { SettingsStore } from '~/core/settings/settings.store';
import { PictureDirective } from '../picture.directive';
import type { ProgrammeDialogData, ProgrammeDialogResult } from './programme-dialog.service';
import { programmeDuration } from './programme-duration';

/**
 * Has an entry for each value `primaryAction` can name. The labels are translation keys.
 */
const PRIMARY_ACTIONS = {
  live: { label: 'EPG.TIMELINE.WATCH_LIVE', icon: 'play_arrow' },
  timeshift: { label: 'EPG.TIMELINE.WATCH_FROM_START', icon: 'replay' },
};

/** The card of one programme. It does nothing itself: whoever opened it acts on the button that closed it. */
@Component({
  selector: 'app-epg-item-description',
  templateUrl: './epg-item-description.component.html',
  styleUrl: './epg-item-description.component.scss',
  imports: [MatButton, MatDialogModule, MatIcon, PictureDirective, TranslatePipe],
})
export class EpgItemDescriptionComponent {
  /**
   * Has to stay above the fields that read it, as they are initialised in this order.
   */
  protected readonly data = inject<ProgrammeDialogData>(MAT_DIALOG_DATA);
  private readonly offset = inject(SettingsStore).resolvedEpgOffsetMinutes();
  private readonly startMs = programTimeMs(this.data.start, this.data.startTimestamp, this.offset);
  private readonly stopMs = programTimeMs(this.data.stop, this.data.stopTimestamp, this.offset);

  protected readonly channelName = this.data.channelName ?? '';
  /**
   * `||` and not `??`, because a blank logo is trimmed to an empty text and has to give way to the
   * programme's own picture.
   */
  protected readonly picture = toTrimmedString(this.data.channelLogo) || toTrimmedString(this.data.iconUrl);
  protected readonly hasPictureFailed = signal(false);

  /** Day, times, length and kind, as far as they are known. */
  protected readonly facts = computed(() => {
    const day = formatMoment(this.startMs, 'weekdayAndDay');
    const duration = programmeDuration(this.startMs, this.stopMs);
    // The filter drops what is null or empty, such as the length of a programme that stops before
    // it starts, so that no gap is left among the facts.
    return [day, formatTimes(this.startMs, this.stopMs), duration, this.data.category].filter(
      (fact) => !!fact,
    );
  });

  /**
   * Stays null or undefined if there is no main action. For 'live' it holds the result 'live' with
   * the label and icon from above. `satisfies` lets the compiler refuse an action that is not also
   * a result of the dialog.
   */
  protected readonly primary = this.data.primaryAction && {
    result: this.data.primaryAction satisfies ProgrammeDialogResult,
    ...PRIMARY_ACTIONS[this.data.primaryAction],
  };
}
