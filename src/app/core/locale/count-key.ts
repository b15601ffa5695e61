import { Pipe, type PipeTransform } from '@angular/core';

/**
 * The key of a text that has a form for one and a form for all other numbers, from its beginning:
 * `X_` becomes `X_ONE` or `X_OTHER`. The number may be a text, as "12+".
 */
export function countKey(beginning: string, count: number | string): string {
  return beginning + (String(count) === '1' ? 'ONE' : 'OTHER');
}

@Pipe({ name: 'countKey' })
export class CountKeyPipe implements PipeTransform {
  readonly transform = countKey;
}
