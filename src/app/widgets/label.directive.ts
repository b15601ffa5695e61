import { Directive, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** What a control without text is called: read out, and shown where it is pointed at. */
@Directive({
  selector: '[appLabel]',
  host: { '[attr.aria-label]': 'appLabel()' },
  hostDirectives: [{ directive: MatTooltip, inputs: ['matTooltip: appLabel', 'matTooltipPosition'] }],
})
export class LabelDirective {
  readonly appLabel = input.required<string>();
}
