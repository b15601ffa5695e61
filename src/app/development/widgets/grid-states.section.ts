/*
 * Supplies the items of two grids, films and channels, that cover filled, missing and broken
 * fields between them.
 */
import { Component, signal } from '@angular/core';
import type { GridItem } from '~/widgets/grid/grid-item';
import { GridListComponent } from '~/widgets/grid/grid-list.component';
import { BROKEN_PICTURE, SAMPLE_NAMES, sampleLogo, samplePicture } from './samples';
import { WidgetStateComponent } from './widget-state.component';

@Component({
  selector: 'app-grid-states-section',
  templateUrl: './grid-states.section.html',
  styleUrl: './section.scss',
  host: { style: '--state-width: 600px' },
  imports: [GridListComponent, WidgetStateComponent],
})
export class GridStatesSection {
  /**
   * The ratings come as a number, as text with a scale and as 'N/A', the picture under poster_url
   * or cover, and 'in-progress' both with and without a progress. The sample names start at
   * picture 6, so their colours differ from those of 1 to 3.
   */
  protected readonly films: GridItem[] = [
    { title: 'Harbour lights', poster_url: samplePicture(1), rating_imdb: '8.25/10', watchState: 'watched' },
    {
      title: 'Second orbit',
      poster_url: samplePicture(2),
      rating: 7,
      watchState: 'in-progress',
      progress: 40,
    },
    { title: 'Monsoon road', poster_url: samplePicture(3), watchState: 'in-progress' },
    { title: 'Without a picture', rating: 'N/A' },
    { title: 'With a broken picture', cover: BROKEN_PICTURE },
    ...Object.values(SAMPLE_NAMES).map((title, index) => ({ title, cover: samplePicture(index + 6) })),
  ];
  /**
   * Only the first channel has an archive. Its flag is a number while its duration is text.
   */
  protected readonly channels: GridItem[] = [
    { name: 'River HD', stream_icon: sampleLogo('RIV'), tv_archive: 1, tv_archive_duration: '7' },
    { name: 'Channel One', stream_icon: sampleLogo('ONE') },
    { name: 'Without a logo' },
    { name: 'With a broken logo', stream_icon: BROKEN_PICTURE },
  ];
  protected readonly lastEvent = signal('');
}
