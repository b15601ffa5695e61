/*
 * Presents one programme row and derives its texts from the inputs. The outputs carry no value, so
 * the parent has to know which row it bound them to. The host attribute with the row's time state
 * is also what the scroll controller searches for to find the programme on air.
 */
import { Component, computed, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { minutesLeft } from '~/core/epg/program-times';
import { formatTimes } from '~/core/locale/formats';
import type { EpgListRow } from './epg-list-rows';

/** A programme in the list of a day. It only reports what the user does. */
@Component({
  selector: 'app-epg-list-view-row',
  templateUrl: './epg-list-view-row.component.html',
  styleUrl: './epg-list-view-row.component.scss',
  host: {
    class: 'g-row',
    '[attr.data-when]': 'row().when',
    '[class.sel]': 'selected()',
    '[class.playing]': 'isPlaying()',
  },
  imports: [MatIcon, TranslatePipe],
})
export class EpgListViewRowComponent {
  readonly row = input.required<EpgListRow>();
  readonly selected = input(false);
  readonly nowMs = input(0);

  readonly activate = output();
  readonly watch = output();
  readonly info = output();

  /**
   * An active row counts as playing only once it is past; a current programme does not get this
   * mark.
   */
  protected readonly isPlaying = computed(() => this.row().isActive && this.row().when === 'past');
  protected readonly times = computed(() => formatTimes(this.row().startMs, this.row().stopMs));
  protected readonly minutesLeft = computed(() => minutesLeft(this.row().stopMs, this.nowMs()));
}
