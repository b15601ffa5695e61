import type { XtreamContentInitBlockReason } from './content-state';

const TEXTS = {
  cancelled: 'PORTALS.ERROR_VIEW.IMPORT_CANCELLED',
  expired: 'PORTALS.ERROR_VIEW.ACCOUNT_EXPIRED',
  inactive: 'PORTALS.ERROR_VIEW.ACCOUNT_INACTIVE',
  moved: 'PORTALS.ERROR_VIEW.PORTAL_MOVED',
  protected: 'PORTALS.ERROR_VIEW.ACCESS_DENIED',
  unavailable: 'PORTALS.ERROR_VIEW.PORTAL_UNAVAILABLE',
  error: 'PORTALS.ERROR_VIEW.UNKNOWN_ERROR',
} as const satisfies Record<XtreamContentInitBlockReason, string>;

/** The group of texts, `TITLE` and `DESCRIPTION`, that says why there is no list. */
export function blockReasonTextKey(reason: XtreamContentInitBlockReason): string {
  return TEXTS[reason];
}
