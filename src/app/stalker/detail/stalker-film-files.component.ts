/*
 * Shows the chosen file on a button and lists all files in the menu that it opens. The component
 * keeps no choice of its own: a click only emits the file, and the check mark moves once the
 * parent passes it back through `chosen`.
 */
import { Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import type { StalkerMovieFile } from '../protocol/stalker-links';

/** The choice between the languages and qualities in which a portal has a film. */
@Component({
  selector: 'app-stalker-film-files',
  template: `
    <button
      type="button"
      class="title-btn"
      [attr.aria-label]="('PORTALS.FILM_VERSION' | translate) + ': ' + nameOf(chosen())"
      [matMenuTriggerFor]="menu"
    >
      <span>{{ nameOf(chosen()) }}</span>
      <mat-icon>arrow_drop_down</mat-icon>
    </button>
    <mat-menu #menu>
      @for (file of files(); track file.id) {
        <button
          mat-menu-item
          role="menuitemradio"
          [attr.aria-checked]="file.id === chosen()?.id"
          (click)="fileChosen.emit(file)"
        >
          <mat-icon>{{ file.id === chosen()?.id ? 'check' : '' }}</mat-icon>
          {{ nameOf(file) }}
        </button>
      }
    </mat-menu>
  `,
  host: { style: 'display: contents' },
  imports: [MatIcon, MatMenu, MatMenuItem, MatMenuTrigger, TranslatePipe],
})
export class StalkerFilmFilesComponent {
  readonly files = input.required<readonly StalkerMovieFile[]>();
  /**
   * While it is undefined, the button has an empty name and no entry is checked.
   */
  readonly chosen = input<StalkerMovieFile>();
  /**
   * Fires for the file that is already chosen too, so the parent has to leave that case out.
   */
  readonly fileChosen = output<StalkerMovieFile>();

  /** Some portals give none. */
  protected nameOf(file: StalkerMovieFile | undefined): string {
    // A file without a name is called by its place, counted from 1: the second one becomes "2".
    // The place is found by identity, so `file` has to be an object of `files()` itself.
    return file ? file.name || `${this.files().indexOf(file) + 1}` : '';
  }
}
