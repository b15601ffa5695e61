/*
 * Joins the film, its player and the shared film view into one page, and adds a menu of files when
 * the portal has more than one. The view reads from `film` and plays through `player`; a choice in
 * the menu is stored in the film before the player reopens. Parts below this page that renew a
 * stream reach its player through `STREAM_RENEWAL`.
 */
import { Component, inject, input, output } from '@angular/core';
import { STREAM_RENEWAL, type StreamRenewal } from '~/player/playback/stream-renewal';
import { createSimilarInPortals } from '~/portal/details/similar-in-portals';
import { FilmPlayer } from '~/portal/film/film-player';
import { FilmViewComponent } from '~/portal/film/film-view.component';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerCatalogItem } from '../items/stalker-records';
import type { StalkerMovieFile } from '../protocol/stalker-links';
import { StalkerFilm } from './stalker-film';
import { StalkerFilmFilesComponent } from './stalker-film-files.component';

/** The page of a film of the open portal. */
@Component({
  selector: 'app-stalker-film',
  template: `
    <app-film-view
      [film]="film"
      [player]="player"
      [providerOnly]="providerOnly()"
      [isFavorite]="store.isFavorite(item())"
      [similar]="similar()"
      (favoriteToggled)="store.setFavorite(item(), $event)"
      (backClicked)="backClicked.emit()"
    >
      @if (film.files().length > 1) {
        <app-stalker-film-files
          [files]="film.files()"
          [chosen]="film.file()"
          (fileChosen)="chooseFile($event)"
        />
      }
    </app-film-view>
  `,
  providers: [
    {
      provide: STREAM_RENEWAL,
      // Provided by the component, so each page renews streams with its own player. The player is
      // read only when a renewal is asked for, not when the factory runs.
      useFactory: (): StreamRenewal => {
        const page = inject(StalkerFilmComponent);
        return (playback) => page.player.renew(playback);
      },
    },
  ],
  host: { style: 'display: block; height: 100%; min-height: 0' },
  imports: [FilmViewComponent, StalkerFilmFilesComponent],
})
export class StalkerFilmComponent {
  readonly item = input.required<StalkerCatalogItem>();
  /** Plays what the provider has, whatever was downloaded. */
  readonly providerOnly = input(false);
  readonly backClicked = output();

  protected readonly store = inject(StalkerStore);
  /**
   * Takes the input itself and not its value: a required input can't be read yet while the class
   * is being built, and the film has to follow later items.
   */
  protected readonly film = new StalkerFilm(this.item);
  /**
   * Has to stay below `film` and `store`, since fields are set in the order in which they are
   * written.
   */
  readonly player = new FilmPlayer(this.film, this.store);
  protected readonly similar = createSimilarInPortals({
    type: 'movie',
    // A function, so that the item is read after the input has been set.
    recommendations: () => this.item().info.tmdb_recommendations,
  });

  /** What plays on the page goes on in the other file. */
  protected chooseFile(file: StalkerMovieFile): void {
    // Choosing the current file again would only interrupt what plays.
    if (file.id === this.film.file()?.id) return;
    // Has to come before `reopen()`, because `getPlayback` of the film reads the chosen file when
    // it asks for an address.
    this.film.file.set(file);
    this.player.reopen();
  }
}
