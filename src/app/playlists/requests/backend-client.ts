import type { XtreamAnswer, XtreamRequest } from '~common/portals/portal-requests';
import { fetchFromBackend } from '~/core/portals/provider-reach';

// No Angular here: pages and workers share this file.

/** What the backend answers: the portal's JSON as `payload`, or why there is none. */
export type BackendAnswer = XtreamAnswer & { targetId?: string; reset?: boolean; host?: string };

export class BackendError extends Error {
  override readonly name = 'BackendError';

  constructor(
    message: string,
    readonly status?: number,
    readonly code?: string,
    /** Where a portal is now that has moved, or that the backend may not ask. */
    readonly host?: string,
  ) {
    super(message);
  }
}

/** Asks the web backend, which may ask what a browser may not. */
export class BackendClient {
  /** Under which the backend knows a server or portal, by its address. */
  private readonly targetIds = new Map<string, Promise<string>>();

  constructor(private readonly backendUrl: string) {}

  async askXtream({ url, params, userAgent, connectionTest }: XtreamRequest): Promise<XtreamAnswer> {
    const { response, body } = await this.get('/xtream', {
      targetId: await this.targetIdOf(url),
      ...params,
      ...(userAgent && { userAgent }),
      ...(connectionTest && { connectionTest: 'true' }),
    });
    if ('payload' in body || (connectionTest && response.ok)) return body;
    throw new BackendError(body.message ?? response.statusText, body.status ?? response.status, body.code);
  }

  targetIdOf(url: string): Promise<string> {
    let targetId = this.targetIds.get(url);
    if (!targetId) {
      targetId = this.requestTargetId(url);
      this.targetIds.set(url, targetId);
      targetId.catch(() => this.targetIds.delete(url));
    }
    return targetId;
  }

  get(path: string, query: Record<string, string>): Promise<{ response: Response; body: BackendAnswer }> {
    return this.ask(`${path}?${new URLSearchParams(query)}`);
  }

  post(
    path: string,
    body: { url: string },
    signal?: AbortSignal,
  ): Promise<{ response: Response; body: BackendAnswer }> {
    const headers = { 'Content-Type': 'application/json' };
    return this.ask(path, { method: 'POST', headers, body: JSON.stringify(body), signal });
  }

  private async requestTargetId(url: string): Promise<string> {
    const { response, body } = await this.post('/provider-targets', { url });
    if (response.ok && body.targetId) return body.targetId;
    throw new BackendError(body.message ?? response.statusText, response.status);
  }

  /** An error page of something in between counts as an answer without content. */
  private async ask(path: string, init?: RequestInit): Promise<{ response: Response; body: BackendAnswer }> {
    const response = await fetchFromBackend(this.backendUrl + path, init);
    const body: unknown = await response.json().catch(() => undefined);
    return { response, body: typeof body === 'object' && body ? body : {} };
  }
}
