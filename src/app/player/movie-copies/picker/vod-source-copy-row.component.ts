import { Component, computed, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { itemAudioLanguage } from '~/library/matching/title-keys';
import { LabelDirective } from '~/widgets/label.directive';
import type { VodSourceEntry } from '../vod-source';
import { buildVodSourceDiffTags, probeStatusTag } from './vod-source-chips';
import { VodSourceFrameComponent } from './vod-source-frame.component';

/** One of several copies in the same playlist, by what it has of its own. */
@Component({
  selector: 'app-vod-source-copy-row',
  templateUrl: './vod-source-copy-row.component.html',
  imports: [LabelDirective, MatIcon, MatIconButton, TranslatePipe, VodSourceFrameComponent],
})
export class VodSourceCopyRowComponent {
  readonly source = input.required<VodSourceEntry>();
  /** The copy that stands for all of them. */
  readonly primary = input.required<VodSourceEntry>();
  readonly playbackLive = input(false);

  /** Both with the id of the copy. */
  readonly playRequested = output<string>();
  readonly checkRequested = output<string>();

  protected readonly title = computed(() => this.source().rawTitle || `#${this.source().contentId}`);
  protected readonly language = computed(() => itemAudioLanguage(this.source()));
  protected readonly isPrimary = computed(() => this.source().id === this.primary().id);
  protected readonly tags = computed(() =>
    this.isPrimary() ? probeStatusTag(this.source()) : buildVodSourceDiffTags(this.source(), this.primary()),
  );
}
