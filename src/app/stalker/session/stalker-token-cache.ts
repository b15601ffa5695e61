/** What a request to a portal carries. Simple portals have no tokens. */
export interface StalkerAccess {
  token: string | null;
  serialNumber?: string;
}

interface PendingLogin {
  readonly access: Promise<StalkerAccess>;
  /** Of the configuration that logs in. */
  readonly fingerprint: string;
}

/** Tokens and running logins by source. A token is good for the configuration that it was given to, only. */
export class StalkerTokenCache {
  private readonly tokens = new Map<string, { token: string; fingerprint: string }>();
  private readonly logins = new Map<string, PendingLogin>();
  private readonly refused = new Map<string, string>();

  get(id: string): string | null {
    return this.tokens.get(id)?.token || null;
  }

  set(id: string, token: string, fingerprint: string): void {
    this.tokens.set(id, { token, fingerprint });
  }

  clear(id: string): void {
    this.tokens.delete(id);
  }

  takeFor(id: string, fingerprint: string): string | null {
    if (this.tokens.get(id)?.fingerprint !== fingerprint) this.clear(id);
    return this.get(id);
  }

  /** Forgets a token that the portal refused, unless there is a newer one by now. */
  retireFailed(id: string, token: string | null): void {
    if (!token) return;
    this.refused.set(id, token);
    if (this.get(id) === token) this.clear(id);
  }

  /** Whether the portal refused the token last. Offered again, it might come back as good. */
  wasRefused(id: string, token: string | undefined): boolean {
    return token !== undefined && this.refused.get(id) === token;
  }

  pendingLogin(id: string): PendingLogin | undefined {
    return this.logins.get(id);
  }

  /** Lets others wait for this login until it ends. */
  shareLogin(id: string, login: PendingLogin): void {
    this.logins.set(id, login);
    const end = (): void => {
      if (this.logins.get(id) === login) this.logins.delete(id);
    };
    login.access.then(end, end);
  }

  /** Resolves when a running login of the source has ended, however it ended. */
  async loginEnded(id: string): Promise<void> {
    await this.logins.get(id)?.access.catch(() => undefined);
  }
}
