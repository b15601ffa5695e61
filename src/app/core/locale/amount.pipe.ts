import { Pipe, type PipeTransform } from '@angular/core';
import { formatNumber } from './formats';

/** Writes a number as the language does. Texts do so by themselves with what they are given. */
@Pipe({ name: 'amount', pure: false })
export class AmountPipe implements PipeTransform {
  transform(value: number): string {
    return formatNumber(value);
  }
}
