import { Component, computed, input } from '@angular/core';
import { watchStateFromPercent } from '~/library/positions/watch-state';

/** How much of a title has been watched, as a bar along the lower edge of its cover. */
@Component({
  selector: 'app-progress-capsule',
  template: `<span class="fill" [style.width.%]="progress()"></span>`,
  styleUrl: './progress-capsule.component.scss',
  host: { '[class.progress-capsule--watched]': 'isWatched()' },
})
export class ProgressCapsuleComponent {
  /** In percent. */
  readonly progress = input.required<number>();
  protected readonly isWatched = computed(() => watchStateFromPercent(this.progress()) === 'watched');
}
