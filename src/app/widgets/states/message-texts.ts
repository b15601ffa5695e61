import type { Translator } from '~/core/locale/translator';
import { UNREACHABLE_KEY } from '~/core/portals/provider-reach';

/** What a message says, translated. */
export interface MessageTexts {
  readonly title: string;
  readonly description: string;
}

/** Those of a group with `TITLE` and `DESCRIPTION`. */
export function messageTexts(group: string, translate: Translator): MessageTexts {
  return { title: translate(`${group}.TITLE`), description: translate(`${group}.DESCRIPTION`) };
}

/** Of a source that doesn't answer. */
export function unreachableTexts(translate: Translator): MessageTexts {
  return {
    title: translate('PORTALS.ERROR_VIEW.PORTAL_UNAVAILABLE.TITLE'),
    description: translate(UNREACHABLE_KEY),
  };
}
