import { Pipe, type PipeTransform } from '@angular/core';
import { formatMoment } from './formats';

/** Writes a time as the language does. */
@Pipe({ name: 'moment', pure: false })
export class MomentPipe implements PipeTransform {
  readonly transform = formatMoment;
}
