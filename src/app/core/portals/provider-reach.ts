import { isConnectivityGuardSkip } from '~common/portals/portal-requests';

/** What to tell users then, whatever kind of source it is. */
export const UNREACHABLE_KEY = 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.CONNECTION_ERROR';

/** Whether a request has failed since the provider doesn't answer, or only what stands before its server. */
export function isProviderUnreachable(error: unknown): boolean {
  const { status, code, message } = (error ?? {}) as Record<string, unknown>;
  return Number(status) >= 502 || /^E[A-Z]/.test(String(code)) || isConnectivityGuardSkip(message);
}

/** Asks the web backend: who has no connection to it reaches no provider either. Pages and workers share this. */
export async function fetchFromBackend(address: string, init?: RequestInit): Promise<Response> {
  try {
    return await fetch(address, init);
  } catch (cause) {
    if (init?.signal?.aborted) throw cause;
    throw Object.assign(new Error('No connection to Tivox', { cause }), { code: 'ENETUNREACH' });
  }
}
