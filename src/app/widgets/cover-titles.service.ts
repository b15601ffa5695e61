import { computed, DestroyRef, DOCUMENT, inject, Injectable, signal } from '@angular/core';
import { SettingsStore } from '~/core/settings/settings.store';

/** Tells cards whether covers stand alone: the user wants no titles, and the device can show them on hover. */
@Injectable({ providedIn: 'root' })
export class CoverTitlesService {
  private readonly settings = inject(SettingsStore);
  private readonly canHover = signal(true);

  readonly postersOnly = computed(() => this.settings.showCoverTitles() === false && this.canHover());

  constructor() {
    const query = inject(DOCUMENT).defaultView?.matchMedia?.('(any-hover: hover)');
    if (!query) return;
    const update = (): void => this.canHover.set(query.matches);
    update();
    query.addEventListener('change', update);
    inject(DestroyRef).onDestroy(() => query.removeEventListener('change', update));
  }
}
