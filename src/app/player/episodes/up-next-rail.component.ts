/*
 * Draws a list of episodes as buttons and hands a click on to the parent. The entries come in
 * ready made, with the mark for the playing one and the progress, so nothing is worked out or kept
 * here. The playing entry gets `aria-current`, its own icon and a note; on the others the
 * attribute is left out, because null removes it. After a click the list stays as it is until the
 * parent hands in another.
 */
import { Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { PictureDirective } from '~/widgets/picture.directive';
import type { UpNextEpisode } from './up-next-episodes';

/** The playing episode and the next ones, beside the player. */
@Component({
  selector: 'app-up-next-rail',
  template: `
    <h2 id="up-next-title">{{ 'PORTALS.UP_NEXT' | translate }}</h2>
    <ul>
      @for (item of items(); track item.id) {
        <li>
          <button
            type="button"
            class="episode"
            [attr.aria-current]="item.isPlaying || null"
            (click)="item.isPlaying || episodeSelected.emit(item)"
          >
            <span class="picture">
              @if (!item.isPlaying) {
                <mat-icon>smart_display</mat-icon>
              }
              @if (item.thumbnailUrl; as address) {
                <img alt="" [appPicture]="address" />
              }
              @if (item.isPlaying) {
                <mat-icon class="playing">equalizer</mat-icon>
              }
              @if (item.progressPercent; as percent) {
                <u [style.width.%]="percent"></u>
              }
            </span>
            <span class="text">
              <small>
                {{ item.label }}
                @if (item.isPlaying) {
                  <em>{{ 'PORTALS.NOW_PLAYING' | translate }}</em>
                }
              </small>
              <b dir="auto">{{ item.title }}</b>
            </span>
          </button>
        </li>
      }
    </ul>
  `,
  styleUrls: ['./episode-entry.scss', './up-next-rail.component.scss'],
  host: { role: 'complementary', 'aria-labelledby': 'up-next-title' },
  imports: [MatIcon, PictureDirective, TranslatePipe],
})
export class UpNextRailComponent {
  /**
   * Ids must differ within a list, as rows are tracked by them. A progress of 0 draws no bar.
   */
  readonly items = input.required<readonly UpNextEpisode[]>();
  /**
   * Not sent for the playing entry: its `isPlaying ||` stops before the emit.
   */
  readonly episodeSelected = output<UpNextEpisode>();
}
