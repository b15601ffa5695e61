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

interface Session {
  readonly token: string;
  /** Of the configuration that it was given to, and good for no other. */
  readonly fingerprint: string;
  readonly start: number;
  /** Whether the portal has answered a request with it. */
  hasWorked: boolean;
}

/** A session that works and ends sooner was ended by another login. */
const SHORTEST_SESSION_MS = 10_000;
const RIVALRY = 3;

/** Tokens and running logins by source. */
export class StalkerTokenCache {
  private readonly sessions = new Map<string, Session>();
  private readonly logins = new Map<string, PendingLogin>();
  /** Some portals hand back any token as good, also one that they refused before. */
  private readonly refused = new Set<string>();
  /** How many sessions in a row another device has ended. */
  private readonly lostSessions = new Map<string, number>();

  get(id: string): string | null {
    return this.sessions.get(id)?.token || null;
  }

  set(id: string, token: string, fingerprint: string): void {
    if (this.get(id) === token && this.sessions.get(id)?.fingerprint === fingerprint) return;
    this.sessions.set(id, { token, fingerprint, start: Date.now(), hasWorked: false });
  }

  clear(id: string): void {
    this.sessions.delete(id);
  }

  takeFor(id: string, fingerprint: string): string | null {
    if (this.sessions.get(id)?.fingerprint !== fingerprint) this.clear(id);
    return this.get(id);
  }

  noteAnswer(id: string, token: string | null): void {
    const session = this.sessions.get(id);
    if (!session || session.token !== token) return;
    session.hasWorked = true;
    if (Date.now() - session.start > SHORTEST_SESSION_MS) this.lostSessions.delete(id);
  }

  /** Forgets a token that the portal refused, unless there is a newer one by now. */
  retireFailed(id: string, token: string | null): void {
    if (!token) return;
    this.refused.add(token);
    const session = this.sessions.get(id);
    if (session?.token !== token) return;
    this.clear(id);
    if (!session.hasWorked) return;
    const wasShort = Date.now() - session.start < SHORTEST_SESSION_MS;
    this.lostSessions.set(id, wasShort ? (this.lostSessions.get(id) ?? 0) + 1 : 0);
  }

  wasRefused(token: string | undefined): boolean {
    return token !== undefined && this.refused.has(token);
  }

  /** Whether another device logs in again and again, and each login of ours would throw it out. */
  isContested(id: string): boolean {
    return (this.lostSessions.get(id) ?? 0) >= RIVALRY;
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
