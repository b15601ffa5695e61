import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { LabelDirective } from '~/widgets/label.directive';
import type { VodSourceTagChip } from './vod-source-chips';
import { VodSourceTagListComponent } from './vod-source-tag-list.component';

/** What all rows of copies look like. Inside stand facts, and buttons with the attribute `action`. */
@Component({
  selector: 'app-vod-source-frame',
  templateUrl: './vod-source-frame.component.html',
  styleUrl: './vod-source-frame.component.scss',
  host: { role: 'group', '[attr.aria-label]': 'name()', '[class.active]': 'isActive()' },
  imports: [LabelDirective, MatIcon, MatIconButton, TranslatePipe, VodSourceTagListComponent],
})
export class VodSourceFrameComponent {
  readonly name = input.required<string>();
  /** A few letters before the name. */
  readonly mark = input<string | null>();
  readonly tags = input.required<readonly VodSourceTagChip[]>();
  readonly isActive = input(false);
  /** Whether a picture runs: the active copy is then the playing one. */
  readonly playbackLive = input(false);
  /** Whether a dialog around it begins with the play button. */
  readonly takesFocus = input(false);

  readonly played = output();
}
