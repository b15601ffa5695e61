/*
 * Supplies fixed sample data to a template that draws content cards: four types, the sample names,
 * and pictures that fail to load or are far larger than a card.
 */
import { Component, signal } from '@angular/core';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { BROKEN_PICTURE, SAMPLE_NAMES, samplePicture } from './samples';
import { WidgetStateComponent } from './widget-state.component';

@Component({
  selector: 'app-content-cards-section',
  templateUrl: './content-cards.section.html',
  styleUrl: './section.scss',
  host: { style: '--state-width: 172px' },
  imports: [ContentCardComponent, WidgetStateComponent],
})
export class ContentCardsSection {
  protected readonly types = ['movie', 'series', 'live', 'radio'];
  /**
   * Pairs such as ['empty', '']: the key still tells which sample it is when the name itself has
   * no text.
   */
  protected readonly names = Object.entries(SAMPLE_NAMES);
  protected readonly picture = samplePicture;
  protected readonly pictures = [
    { label: 'Broken picture', url: BROKEN_PICTURE },
    { label: 'Huge picture', url: samplePicture(5, 9000, 3000) },
  ];
  /**
   * Months count from zero here, so this is 5 March 2027, 14:07 in the browser's own time zone.
   */
  protected readonly date = new Date(2027, 2, 5, 14, 7);
  protected readonly lastEvent = signal('');
}
