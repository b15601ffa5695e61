import { Injectable } from '@angular/core';
import type { XtreamAccountInfo, XtreamCredentials } from '~common/portals/xtream-answers';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';

/** How many streams accounts allow at a time, as far as their servers have said so. */
@Injectable({ providedIn: 'root' })
export class AccountConnections {
  private readonly accounts = new Map<string, { host: string; login: string; most: number }>();

  note({ serverUrl, username, password }: XtreamCredentials, { user_info }: XtreamAccountInfo): void {
    const host = URL.parse(normalizeXtreamServerUrl(serverUrl))?.host ?? '';
    const login = loginPath(username.trim(), password.trim());
    const key = host + login;
    const most = Number(user_info?.max_connections);
    if (most > 0) this.accounts.set(key, { host, login, most });
    else this.accounts.delete(key);
  }

  /** Names the account of a stream, whatever source and page it comes from, if it allows only one. */
  accountOf(streamUrl: string): string | undefined {
    const [key, account] = this.find(streamUrl) ?? [];
    return account?.most === 1 ? key : undefined;
  }

  /** Undefined where nobody has said so. */
  maxConnectionsOf(streamUrl: string): number | undefined {
    return this.find(streamUrl)?.[1].most;
  }

  private find(streamUrl: string) {
    const url = URL.parse(streamUrl);
    if (!url || this.accounts.size === 0) return undefined;
    const { host, pathname, searchParams } = url;
    const username = searchParams.get('username');
    const path = username ? loginPath(username, searchParams.get('password') ?? '') : pathname;
    return [...this.accounts].find(([, account]) => account.host === host && path.includes(account.login));
  }
}

/** As it stands in the addresses of streams. */
function loginPath(username: string, password: string): string {
  return `/${encodeURIComponent(username)}/${encodeURIComponent(password)}/`;
}
