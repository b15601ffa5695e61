import { Component, computed, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { LabelDirective } from '~/widgets/label.directive';
import type { VodSourceEntry } from '../vod-source';
import { buildVodSourceTags, sourceInitials, vodSourceNeedsProbe } from './vod-source-chips';
import { VodSourceFrameComponent } from './vod-source-frame.component';

/** A copy of a film by its playlist. */
@Component({
  selector: 'app-vod-source-row',
  templateUrl: './vod-source-row.component.html',
  styleUrl: './vod-source-row.component.scss',
  // A player around it would take the click for its own.
  host: { '(click)': '$event.stopPropagation()' },
  imports: [LabelDirective, MatIcon, MatIconButton, TranslatePipe, VodSourceFrameComponent],
})
export class VodSourceRowComponent {
  readonly source = input.required<VodSourceEntry>();
  readonly showPin = input(true);
  /** Whether a picture runs: the active copy is then the playing one. */
  readonly playbackLive = input(false);

  /** All with the id of the copy. */
  readonly playRequested = output<string>();
  readonly pinRequested = output<string>();
  readonly checkRequested = output<string>();

  protected readonly name = computed(() =>
    sanitizePlaylistTitle(this.source().playlistName, this.source().playlistId),
  );
  protected readonly initials = computed(() => sourceInitials(this.name()));
  protected readonly tags = computed(() => buildVodSourceTags(this.source()));
  protected readonly needsCheck = computed(() => vodSourceNeedsProbe(this.source()));
}
