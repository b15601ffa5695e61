import { Component, signal } from '@angular/core';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { type SearchFilter, SearchFormComponent } from '~/widgets/search/search-form.component';
import { SearchLayoutComponent } from '~/widgets/search/search-layout.component';
import { samplePicture } from './samples';
import { WidgetStateComponent } from './widget-state.component';

const TITLES = [
  'The long way north',
  'North Sea',
  'Northern lights',
  'True north',
  'North by night',
  'Norther',
];

@Component({
  selector: 'app-search-pages-section',
  templateUrl: './search-pages.section.html',
  styleUrl: './search-pages.section.scss',
  imports: [ContentCardComponent, SearchFormComponent, SearchLayoutComponent, WidgetStateComponent],
})
export class SearchPagesSection {
  protected readonly term = signal('');
  protected readonly picture = samplePicture;
  protected readonly filters: SearchFilter[] = [
    { key: 'live', label: 'Live' },
    { key: 'movie', label: 'Movies' },
  ];
  protected readonly ticked = signal<Readonly<Record<string, boolean>>>({ live: true, movie: false });

  protected found(): string[] {
    const term = this.term().toLowerCase();
    return term.length < 3 ? [] : TITLES.filter((title) => title.toLowerCase().includes(term));
  }
}
