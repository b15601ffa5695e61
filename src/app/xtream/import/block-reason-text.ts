/*
 * Turns the reason for a missing list into a title and description, from translated texts or the
 * provider's own words.
 */
import type { Translator } from '~/core/locale/translator';
import { type MessageTexts, messageTexts, unreachableTexts } from '~/widgets/states/message-texts';
import type { XtreamContentInitBlockReason } from './content-state';

const ERROR = 'PORTALS.ERROR_VIEW.UNKNOWN_ERROR';
/**
 * `satisfies` makes the compiler ask for a key when a new word joins the reasons; `unavailable` is
 * left out because it is answered before the lookup.
 */
const TEXTS = {
  cancelled: 'PORTALS.ERROR_VIEW.IMPORT_CANCELLED',
  expired: 'PORTALS.ERROR_VIEW.ACCOUNT_EXPIRED',
  inactive: 'PORTALS.ERROR_VIEW.ACCOUNT_INACTIVE',
  moved: 'PORTALS.ERROR_VIEW.PORTAL_MOVED',
  protected: 'PORTALS.ERROR_VIEW.ACCESS_DENIED',
  error: ERROR,
} as const satisfies Record<Exclude<Extract<XtreamContentInitBlockReason, string>, 'unavailable'>, string>;

/** Says why there is no list. */
export function blockReasonTexts(reason: XtreamContentInitBlockReason, translate: Translator): MessageTexts {
  if (reason === 'unavailable') return unreachableTexts(translate);
  if (typeof reason === 'string') return messageTexts(TEXTS[reason], translate);
  // Only the title is translated here.
  return { title: translate(`${ERROR}.TITLE`), description: reason.says };
}
