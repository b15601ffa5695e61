import { Component, input } from '@angular/core';

/** One state of a widget, with a word on what is to be seen. */
@Component({
  selector: 'app-widget-state',
  template: `
    <p>{{ label() }}</p>
    <ng-content />
  `,
  styleUrl: './widget-state.component.scss',
  host: { '[style.width]': 'width()' },
})
export class WidgetStateComponent {
  readonly label = input.required<string>();
  /** As in a style. Without it the widget gets its share of the line. */
  readonly width = input<string>();
}
