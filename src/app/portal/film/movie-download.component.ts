import { Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { FilmDownload } from './film-download';

/** Of the ring around the button: its length is 100. */
const RING_RADIUS = 50 / Math.PI;

/** Downloads a film, shows how far it is, and leads to the file. */
@Component({
  selector: 'app-movie-download',
  templateUrl: './movie-download.component.html',
  styleUrl: './movie-download.component.scss',
  host: { style: 'display: contents' },
  imports: [MatIcon, MatTooltip, TranslatePipe],
})
export class MovieDownloadComponent {
  readonly download = input.required<FilmDownload>();

  protected readonly radius = RING_RADIUS;
}
