import { isConnectivityGuardSkip } from '~common/portals/portal-requests';

/** Whether a request has failed since the provider doesn't answer, or only what stands before its server. */
export function isProviderUnreachable(error: unknown): boolean {
  const { status, code, message } = (error ?? {}) as Record<string, unknown>;
  return Number(status) >= 502 || /^E[A-Z]/.test(String(code)) || isConnectivityGuardSkip(message);
}
