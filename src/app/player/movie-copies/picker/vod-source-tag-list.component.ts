/*
 * Draws the chips in the given order, each as a span whose class is the chip's tone. A spinner
 * takes the place of the icon, and a label key, once translated, takes the place of the plain
 * text.
 */
import { Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { VodSourceTagChip } from './vod-source-chips';

/** The facts about a copy. They lie in the line of their parent. */
@Component({
  selector: 'app-vod-source-tag-list',
  template: `
    @for (tag of tags(); track tag.id) {
      <span [class]="tag.tone">
        @if (tag.spinner) {
          <mat-progress-spinner mode="indeterminate" diameter="12" aria-hidden="true" />
        } @else if (tag.icon) {
          <mat-icon>{{ tag.icon }}</mat-icon>
        }
        {{ tag.prefix }}{{ tag.labelKey ? (tag.labelKey | translate) : tag.text }} {{ tag.suffix }}
      </span>
    }
  `,
  styleUrl: './vod-source-tag-list.component.scss',
  imports: [MatIcon, MatProgressSpinner, TranslatePipe],
})
export class VodSourceTagListComponent {
  /**
   * Ids should differ within one list, since the loop tells the chips apart by them.
   */
  readonly tags = input.required<readonly VodSourceTagChip[]>();
}
