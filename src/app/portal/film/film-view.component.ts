import { Component, inject, input, output } from '@angular/core';
import { NoticesService } from '~/core/dialogs/notices.service';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import { VodSourcesChipComponent } from '~/player/movie-copies/picker/vod-sources-chip.component';
import { DetailActionsDirective } from '~/widgets/detail/detail-slots';
import { ViewInPortalActionComponent } from '~/widgets/detail/view-in-portal-action.component';
import type { SimilarTitle } from '../details/similar-titles.component';
import { TitleViewComponent } from '../details/title-view.component';
import type { FilmPlayer } from './film-player';
import { MovieActionsComponent } from './movie-actions.component';
import { MovieDownloadComponent } from './movie-download.component';
import type { ShownFilm } from './shown-film';

/** The page of a film, whatever source it is from: its facts, its player, its copies. More buttons are its content. */
@Component({
  selector: 'app-film-view',
  templateUrl: './film-view.component.html',
  host: { style: 'display: block; height: 100%; min-height: 0' },
  imports: [
    DetailActionsDirective,
    MovieActionsComponent,
    MovieDownloadComponent,
    PortalInlinePlayerComponent,
    TitleViewComponent,
    ViewInPortalActionComponent,
    VodSourcesChipComponent,
  ],
})
export class FilmViewComponent {
  protected readonly notices = inject(NoticesService);

  readonly film = input.required<ShownFilm>();
  readonly player = input.required<FilmPlayer>();
  readonly isFavorite = input(false);
  /** Shows the provider's copy alone, whatever was downloaded. */
  readonly providerOnly = input(false);
  readonly similar = input<readonly SimilarTitle[]>([]);

  /** What it is to be now. */
  readonly favoriteToggled = output<boolean>();
  readonly backClicked = output();

  protected goBack(): void {
    this.player().close();
    this.backClicked.emit();
  }
}
