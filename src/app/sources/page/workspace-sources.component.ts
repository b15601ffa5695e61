/*
 * Brings together the stored sources, the chosen types, the search text and the sort order into
 * the list that is shown. All four are signals, so a change of one rebuilds the list. The same
 * signals drive the health checks and the refresh of expiry facts, whose results the items read
 * from the services.
 */
import { Component, computed, effect, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import { DATED_LIST_ORDERS, SortChoice } from '~/core/sort-choice';
import { SortMenuComponent } from '~/widgets/sort-menu.component';
import { CountKeyPipe } from '~/core/locale/count-key';
import { SourceExpiryService } from '~/playlists/health/source-expiry.service';
import { SourceHealthService } from '~/playlists/health/source-health.service';
import { selectAllPlaylists, selectSelectedFilters } from '~/playlists/store/playlist.selectors';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { SourceDialogsService } from '../source-dialogs.service';
import { PlaylistListComponent } from './playlist-list.component';
import { listSources } from './source-listing';
import { SourcesWelcomeComponent } from './sources-welcome.component';

/** The page with all sources. */
@Component({
  selector: 'app-workspace-sources',
  templateUrl: './workspace-sources.component.html',
  styleUrl: './workspace-sources.component.scss',
  imports: [
    CountKeyPipe,
    EmptyStateComponent,
    MatButton,
    MatIcon,
    PlaylistListComponent,
    SortMenuComponent,
    SourcesWelcomeComponent,
    TranslatePipe,
  ],
})
export class WorkspaceSourcesComponent {
  /** The search text, from the address. */
  readonly q = input('', { transform: (value: unknown) => (typeof value === 'string' ? value : '') });

  private readonly store = inject(Store);
  private readonly types = this.store.selectSignal(selectSelectedFilters);
  protected readonly dialogs = inject(SourceDialogsService);

  protected readonly sort = new SortChoice('sources-sort-mode', DATED_LIST_ORDERS);

  /**
   * Unfiltered, unlike the list below: an empty result there may just mean that nothing matches
   * the filters.
   */
  protected readonly all = this.store.selectSignal(selectAllPlaylists);
  protected readonly shown = computed(() =>
    listSources(this.all(), { types: this.types(), query: this.q(), sort: this.sort.mode() }),
  );

  /**
   * Effects and inject() need an injection context, which the constructor provides.
   */
  constructor() {
    const health = inject(SourceHealthService);
    const expiry = inject(SourceExpiryService);
    // Only sources that are shown are checked. This runs again whenever the list is rebuilt, also
    // while the search text changes.
    effect(() => this.shown().forEach((playlist) => void health.check(playlist)));
    // Covers filtered-out sources too, and so doesn't depend on the search or the types.
    effect(() => void expiry.refresh(this.all()));
  }
}
