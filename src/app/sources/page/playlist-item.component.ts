/*
 * Presents one source and lets the user open it. The summary and the warning are derived from the
 * playlist input and from what the expiry and health services hold, so they follow changes of
 * either. The parent supplies the time, which lets the warning advance without a timer here.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { SourceExpiryService } from '~/playlists/health/source-expiry.service';
import { SourceHealthService } from '~/playlists/health/source-health.service';
import { SourceDialogsService } from '../source-dialogs.service';
import { SourceIconComponent } from '../source-icon.component';
import { SourceMenuComponent } from '../source-menu.component';
import { SourceSummaries } from '../source-summaries.service';
import { sourceWarning } from './source-warning';

/** One source: what it is, how it is, and its menu. */
@Component({
  selector: 'app-playlist-item',
  templateUrl: './playlist-item.component.html',
  styleUrl: './playlist-item.component.scss',
  host: { role: 'listitem' },
  imports: [SourceIconComponent, SourceMenuComponent, TranslatePipe],
})
export class PlaylistItemComponent {
  readonly playlist = input.required<PlaylistMeta>();
  /** Epoch milliseconds, for how long a subscription still lasts. */
  readonly now = input.required<number>();
  /** Whether the source can be exported and removed here. */
  readonly canManage = input(true);

  private readonly context = inject(PlaylistContextService);
  private readonly summaries = inject(SourceSummaries);
  private readonly expiry = inject(SourceExpiryService);
  private readonly health = inject(SourceHealthService);
  protected readonly dialogs = inject(SourceDialogsService);

  protected readonly summary = computed(() => this.summaries.of(this.playlist()));
  /**
   * Both lookups go by the id of the source. With no entry in either, sourceWarning gets undefined
   * twice and there is nothing to warn of. Reading now() here makes the remaining days count on as
   * the parent's clock moves.
   */
  protected readonly warning = computed(() => {
    const { _id } = this.playlist();
    return sourceWarning(this.expiry.facts().get(_id), this.health.snapshots().get(_id), this.now());
  });

  /**
   * Passes the whole record to the playlist context, which takes over from there.
   */
  protected openSource(): void {
    this.context.selectPlaylist(this.playlist());
  }
}
