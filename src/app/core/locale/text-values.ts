import { Injectable } from '@angular/core';
import { TranslateDefaultParser } from '@ngx-translate/core';
import { formatNumber } from './formats';

/** Writes numbers in texts as the language does. */
@Injectable()
export class TextValues extends TranslateDefaultParser {
  protected override formatValue(value: unknown): string | undefined {
    return typeof value === 'number' ? formatNumber(value) : super.formatValue(value);
  }
}
