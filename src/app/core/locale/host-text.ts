import { Pipe, type PipeTransform } from '@angular/core';
import { readHostText } from '~common/text/host-texts';
import { injectTranslator, type Translator } from './translator';

/** An error of the host in the language of the interface. What the host only passes on stays as it is. */
export function translateHostText(text: string, translate: Translator): string {
  const known = readHostText(text);
  return known ? translate(known.key, known.params) : text;
}

@Pipe({ name: 'hostText', pure: false })
export class HostTextPipe implements PipeTransform {
  private readonly translate = injectTranslator();

  transform(text: string): string {
    return translateHostText(text, this.translate);
  }
}
