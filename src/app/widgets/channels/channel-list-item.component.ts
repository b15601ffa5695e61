import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { EpgProgram } from '~common/guide-records';
import { formatClockTime, programStartMs, programStopMs } from '~/core/epg/program-times';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { RowFocusDirective } from '~/tv/focus/row-focus.directive';
import { LabelDirective } from '../label.directive';
import { PictureDirective } from '../picture.directive';
import { ProgrammeDialogService } from '../programme-dialog/programme-dialog.service';
import { catchupLabel } from './xtream-catchup';

/**
 * One row of a channel list, 68 px high, or 52 px without the programme. It only reports what the user does; the list
 * decides what that means. Lists reuse rows for other channels.
 */
@Component({
  selector: 'app-channel-list-item',
  templateUrl: './channel-list-item.component.html',
  styleUrl: './channel-list-item.component.scss',
  imports: [LabelDirective, MatIcon, MatTooltip, PictureDirective, TranslatePipe],
})
export class ChannelListItemComponent {
  private readonly settings = inject(SettingsStore);
  private readonly translate = injectTranslator();
  private readonly programmeDialog = inject(ProgrammeDialogService);
  /** Lists that lead from row to row themselves are one tab stop. */
  protected readonly tabIndex = inject(RowFocusDirective, { optional: true })?.controlTabIndex ?? null;

  /** Whether it has a handle, by which lists with `appRowOrder` let it be moved. */
  readonly isDraggable = input(false);
  readonly logo = input('');
  /** As the source gives it. */
  readonly name = input('');
  /** Where the name alone doesn't tell the row from others. */
  readonly sourceName = input<string>();
  /** The place in the list, shown before the name. */
  readonly number = input<number>();
  readonly showFavoriteButton = input(false);
  readonly showAuxActionButton = input(false);
  /** Whether the row takes the context menu gesture over from the browser. */
  readonly showDetailsContextMenu = input(false);
  readonly isFavorite = input(false);
  readonly selected = input(false);
  readonly showEpg = input(true);
  readonly isRadio = input(false);
  readonly catchupAvailable = input(false);
  readonly catchupDays = input(0);
  /** What is on air now. */
  readonly epgProgram = input<EpgProgram | null>();
  readonly progressPercentage = input(0);
  /** Already translated. */
  readonly auxActionTooltip = input('');

  /** A single click. */
  readonly clicked = output();
  /** A double click, after the `clicked` of its first half. */
  readonly activated = output();
  readonly keyboardActivated = output();
  readonly favoriteToggled = output<MouseEvent>();
  readonly auxActionClicked = output<MouseEvent>();
  readonly contextMenuRequested = output<MouseEvent>();

  protected readonly displayName = computed(() =>
    channelDisplayName(this.name(), this.settings.stripCountryPrefix()),
  );
  /** Episodes of a series differ in their end alone, which stays when there is no room for the whole name. */
  protected readonly nameParts = computed(() => {
    const name = this.displayName();
    const end = name.search(/\s+S\d+\s?E\d+$/i);
    return end < 0 ? { name, episode: '' } : { name: name.slice(0, end), episode: name.slice(end) };
  });
  protected readonly catchupLabel = computed(() => catchupLabel(this.catchupDays(), this.translate));
  /** Read out after the name, which alone names the row. */
  protected readonly description = computed(() => {
    if (!this.showEpg()) return '';
    const texts = [this.epgProgram()?.title, this.catchupAvailable() && this.catchupLabel()];
    return texts.filter((text) => !!text).join('. ');
  });
  protected readonly times = computed(() => {
    const program = this.epgProgram();
    if (!program) return null;
    const offset = this.settings.resolvedEpgOffsetMinutes();
    return {
      start: formatClockTime(programStartMs(program, offset)),
      stop: formatClockTime(programStopMs(program, offset)),
    };
  });

  protected readonly logoFailed = linkedSignal({ source: this.logo, computation: () => false });
  protected readonly picture = computed(() => (this.logoFailed() ? '' : this.logo()));

  protected onClick({ detail }: MouseEvent): void {
    if (detail === 0) this.keyboardActivated.emit();
    else if (detail === 1) this.clicked.emit();
  }

  protected onContextMenu(event: MouseEvent): void {
    if (!this.showDetailsContextMenu()) return;
    event.preventDefault();
    event.stopPropagation();
    this.contextMenuRequested.emit(event);
  }

  protected showProgramDescription(): void {
    const program = this.epgProgram();
    if (program) this.programmeDialog.open(program);
  }
}
