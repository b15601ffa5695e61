import type { Translator } from '~/core/locale/translator';

/** What a message says, translated. */
export interface MessageTexts {
  readonly title: string;
  readonly description: string;
}

/** Those of a group with `TITLE` and `DESCRIPTION`. */
export function messageTexts(group: string, translate: Translator): MessageTexts {
  return { title: translate(`${group}.TITLE`), description: translate(`${group}.DESCRIPTION`) };
}
