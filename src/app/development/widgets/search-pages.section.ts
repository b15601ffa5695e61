/*
 * Supplies names, artwork and titles to a template that shows search pages.
 */
import { Component } from '@angular/core';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { SearchLayoutComponent } from '~/widgets/search/search-layout.component';
import { SAMPLE_NAMES, samplePicture } from './samples';
import { WidgetStateComponent } from './widget-state.component';

@Component({
  selector: 'app-search-pages-section',
  templateUrl: './search-pages.section.html',
  styleUrl: './search-pages.section.scss',
  imports: [ContentCardComponent, SearchLayoutComponent, WidgetStateComponent],
})
export class SearchPagesSection {
  protected readonly names = SAMPLE_NAMES;
  protected readonly picture = samplePicture;
  /**
   * Each holds "north" in some case, at the start, at the end or inside a longer word, so one
   * search term fits all five.
   */
  protected readonly titles = ['The long way north', 'North Sea', 'Northern lights', 'True north', 'Norther'];
}
