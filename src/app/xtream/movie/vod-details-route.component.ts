/*
 * Turns the category and title id of the route into one film model, and hands that same instance
 * to the player, the page state and the list of similar titles. All of them follow the route
 * through signals, so new inputs reach them without the component being built again.
 */
import { Component, computed, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { CountKeyPipe } from '~/core/locale/count-key';
import { isProviderOnlyPresentation } from '~/library/links/history-state';
import { FilmViewComponent } from '~/portal/film/film-view.component';
import { createSimilarTitles } from '../details/similar-titles';
import { XtreamTitlePage } from '../details/title-page';
import { MultiSourceService } from '../movie-copies/multi-source.service';
import { XtreamFilmPlayer } from './xtream-film-player';
import { XtreamMovie } from './xtream-movie';

/** The page of a film of an Xtream source. */
@Component({
  selector: 'app-vod-details-route',
  templateUrl: './vod-details-route.component.html',
  styleUrl: './vod-details-route.component.scss',
  providers: [MultiSourceService],
  imports: [CountKeyPipe, FilmViewComponent, MatIcon, TranslatePipe],
})
export class VodDetailsRouteComponent {
  /** These two are parameters of the route. */
  readonly categoryId = input('');
  readonly titleId = input('');

  /**
   * An id that is missing or no number becomes 0, which `providerOnly` takes for no film; '12'
   * becomes 12.
   */
  private readonly vodId = computed(() => Number(this.titleId()) || 0);
  protected readonly movie = new XtreamMovie(this.vodId, this.categoryId);
  /** Handed over with the address, which is new for each film. */
  protected readonly providerOnly = computed(
    () => !!this.vodId() && isProviderOnlyPresentation(history.state),
  );
  /**
   * Has to stay below `movie`: fields are set from top to bottom, and both this and `page` take
   * the finished instance.
   */
  protected readonly player = new XtreamFilmPlayer(this.movie);
  protected readonly page = new XtreamTitlePage(this.movie, this.categoryId);
  protected readonly similar = createSimilarTitles({
    type: 'movie',
    xtreamId: this.vodId,
    recommendations: () => this.movie.info()?.tmdb_recommendations,
  });
}
