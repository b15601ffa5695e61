import type { XtreamRequest } from '~common/portals/portal-requests';
import type { HostText } from '~common/text/host-texts';

/** Pages do without the answers to these, or say themselves what is missing. */
const BACKGROUND_ACTIONS = new Set([
  'get_account_info',
  'get_live_categories',
  'get_vod_categories',
  'get_series_categories',
  'get_short_epg',
  'get_simple_data_table',
  'get_simple_date_table',
]);

const UNKNOWN_REASON: HostText = 'Failed to connect to Xtream server';

export interface XtreamFailure {
  status: number;
  message: string;
  code?: string;
  /** Whether the user is spared the message. */
  isBackground: boolean;
}

export function readXtreamFailure(
  error: unknown,
  { params, suppressErrorLog, silent }: XtreamRequest,
): XtreamFailure {
  const { status, code } = (error ?? {}) as { status?: unknown; code?: unknown };
  return {
    status: typeof status === 'number' ? status : 500,
    message: messageOf(error),
    ...(isText(code) && { code }),
    isBackground:
      suppressErrorLog === true ||
      silent === true ||
      (error instanceof Error && error.name === 'AbortError') ||
      BACKGROUND_ACTIONS.has(params['action'] ?? ''),
  };
}

function messageOf(failure: unknown): string {
  if (typeof failure === 'string') return failure || UNKNOWN_REASON;
  const { message, statusText, error } = (failure ?? {}) as Record<string, unknown>;
  // A record that was made a text on its way: what it said may lie beside it.
  if (isText(message) && message.includes('[object Object]')) {
    const inner = isText(error) ? error : (error as { message?: unknown } | undefined)?.message;
    return isText(inner) ? inner : UNKNOWN_REASON;
  }
  return [message, statusText].find(isText) ?? UNKNOWN_REASON;
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
