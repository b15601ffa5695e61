/*
 * Supplies two lists of categories, a selection and a width to a template that shows category
 * views and resizable panels.
 */
import { Component, signal } from '@angular/core';
import { type CategoryRecord, CategoryViewComponent } from '~/widgets/categories/category-view.component';
import { ResizableDirective } from '~/widgets/panels/resizable.directive';
import { SAMPLE_NAMES } from './samples';
import { WidgetStateComponent } from './widget-state.component';

@Component({
  selector: 'app-side-panels-section',
  templateUrl: './side-panels.section.html',
  styleUrl: './side-panels.section.scss',
  imports: [CategoryViewComponent, ResizableDirective, WidgetStateComponent],
})
export class SidePanelsSection {
  /**
   * Text or number, because the ids differ: categories has '1' to '10', named has numbers from 0.
   */
  protected readonly selected = signal<string | number>(4);
  protected readonly width = signal(0);
  /**
   * The counts are spread by a remainder: News gets 97, and Music, at index 6, gets 582 % 500 =
   * 82. The first category has 0.
   */
  protected readonly categories: CategoryRecord[] = [
    'All channels',
    'News',
    'Sports',
    'Documentary',
    'Films',
    'Kids',
    'Music',
    'Regional',
    'Entertainment',
    'Radio',
  ].map((category_name, index) => ({
    category_id: `${index + 1}`,
    category_name,
    count: (index * 97) % 500,
  }));
  /**
   * Uses id and name in place of category_id and category_name, the other form a record may take.
   */
  protected readonly named: CategoryRecord[] = Object.values(SAMPLE_NAMES).map((name, id) => ({ id, name }));
  protected readonly counts = new Map([[1, 1284]]);
}
