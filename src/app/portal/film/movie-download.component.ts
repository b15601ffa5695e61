import { Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { LabelDirective } from '~/widgets/label.directive';
import type { FilmDownload } from './film-download';

/** Of the ring around the button: its length is 100. */
const RING_RADIUS = 50 / Math.PI;

/** Downloads a film, shows how far it is, and leads to the file. */
@Component({
  selector: 'app-movie-download',
  templateUrl: './movie-download.component.html',
  styleUrl: './movie-download.component.scss',
  host: { style: 'display: contents' },
  imports: [LabelDirective, MatIcon, TranslatePipe],
})
export class MovieDownloadComponent {
  readonly download = input.required<FilmDownload>();

  protected readonly radius = RING_RADIUS;
}
