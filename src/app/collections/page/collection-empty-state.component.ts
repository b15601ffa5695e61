/*
 * Chooses icon, title and text for an empty collection page from its mode and from what is
 * missing, and offers a way to the dashboard where that is shown.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import type { CollectionLoadRequest } from '~/library/collections/collection-item';
import { StartupPreferencesService } from '~/navigation/start-page/startup-preferences.service';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { COLLECTION_LABELS } from './collection-labels';

/** Says how favourites or the history come about, for those who have none, or no sources yet. */
@Component({
  selector: 'app-collection-empty-state',
  template: `
    <app-empty-state
      type="no-data"
      [icon]="labels().emptyIcon"
      [titleKey]="key() + '_TITLE'"
      [descriptionKey]="key() + '_BODY'"
      [secondaryActionLabelKey]="hasDashboard() ? 'WORKSPACE.SHELL.GO_TO_DASHBOARD' : undefined"
      (secondaryActionClicked)="goToDashboard()"
    />
  `,
  host: { style: 'display: grid; place-items: center; height: 100%' },
  imports: [EmptyStateComponent],
})
export class CollectionEmptyStateComponent {
  readonly mode = input.required<CollectionLoadRequest['mode']>();
  /**
   * Goes into the translation key as it is, so a new value needs texts of its own.
   */
  readonly missing = input.required<'ITEMS' | 'PLAYLISTS'>();

  private readonly router = inject(Router);
  protected readonly hasDashboard = inject(StartupPreferencesService).showDashboard;
  protected readonly labels = computed(() => COLLECTION_LABELS[this.mode()]);
  /**
   * For favourites without items this is WORKSPACE.GLOBAL_FAVORITES.NO_ITEMS; the template adds
   * _TITLE and _BODY.
   */
  protected readonly key = computed(() => `${this.labels().emptyKey}.NO_${this.missing()}`);

  protected goToDashboard(): void {
    void this.router.navigate(['/workspace/dashboard']);
  }
}
