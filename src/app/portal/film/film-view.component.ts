/*
 * Joins the parts of a film's page: the film and its player come from the parent, while the
 * download is made here from the film. The facts shown are those of the film's view, extended by a
 * tag when a finished download counts. Going back ends the player and is then left to the parent.
 */
import { Component, computed, input, output } from '@angular/core';
import { injectTranslator } from '~/core/locale/translator';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import { VodSourcesChipComponent } from '~/player/movie-copies/picker/vod-sources-chip.component';
import { DetailActionsDirective } from '~/widgets/detail/detail-slots';
import { ViewInPortalActionComponent } from '~/widgets/detail/view-in-portal-action.component';
import type { SimilarTitle } from '../details/similar-titles.component';
import { type ShownTitle, TitleViewComponent } from '../details/title-view.component';
import { FilmDownload } from './film-download';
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
  private readonly translate = injectTranslator();

  readonly film = input.required<ShownFilm>();
  readonly player = input.required<FilmPlayer>();
  readonly isFavorite = input(false);
  /** Plays what the provider has, whatever was downloaded. */
  readonly providerOnly = input(false);
  readonly similar = input<readonly SimilarTitle[]>([]);

  /** What it is to be now. */
  readonly favoriteToggled = output<boolean>();
  /**
   * Only reports the wish, as no navigation happens here.
   */
  readonly backClicked = output();

  /**
   * Gets the input signal itself, not its value: a required input cannot be read yet while fields
   * are set up, and the signal lets the download follow a change of film. It has to stand below
   * the film input.
   */
  protected readonly download = new FilmDownload(this.film);
  protected readonly shown = computed((): ShownTitle => {
    const view = this.film().view();
    if (this.providerOnly() || !this.download.finished()) return view;
    // Builds a new list and leaves the film's own view untouched, so repeated runs can't pile up
    // tags. A film without tags gets just this one.
    return { ...view, moreTags: [...(view.moreTags ?? []), this.translate('DOWNLOADS.OFFLINE')] };
  });

  protected goBack(): void {
    // Comes first, so that playback, or a start still under way, has ended before the parent
    // reacts.
    this.player().close();
    this.backClicked.emit();
  }
}
