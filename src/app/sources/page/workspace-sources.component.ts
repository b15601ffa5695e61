import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import { CountKeyPipe } from '~/core/locale/count-key';
import { SourceExpiryService } from '~/playlists/health/source-expiry.service';
import { SourceHealthService } from '~/playlists/health/source-health.service';
import { selectAllPlaylists, selectSelectedFilters } from '~/playlists/store/playlist.selectors';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { SourceDialogsService } from '../source-dialogs.service';
import { PlaylistListComponent } from './playlist-list.component';
import {
  listSources,
  readSourcesSortMode,
  SOURCE_SORT_MODES,
  type SourceSortMode,
  writeSourcesSortMode,
} from './source-listing';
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
    MatIconButton,
    MatMenuModule,
    MatTooltip,
    PlaylistListComponent,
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

  protected readonly sortModes = Object.entries(SOURCE_SORT_MODES) as [SourceSortMode, string][];
  protected readonly sort = signal(readSourcesSortMode());
  protected readonly sortKey = computed(() => SOURCE_SORT_MODES[this.sort()]);

  protected readonly all = this.store.selectSignal(selectAllPlaylists);
  protected readonly shown = computed(() =>
    listSources(this.all(), { types: this.types(), query: this.q(), sort: this.sort() }),
  );

  constructor() {
    const health = inject(SourceHealthService);
    const expiry = inject(SourceExpiryService);
    effect(() => this.shown().forEach((playlist) => void health.check(playlist)));
    effect(() => void expiry.refresh(this.all()));
  }

  protected sortBy(mode: SourceSortMode): void {
    this.sort.set(mode);
    writeSourcesSortMode(mode);
  }
}
