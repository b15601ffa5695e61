import { Injectable } from '@angular/core';
import type { XtreamAccountInfo, XtreamCredentials } from '~common/portals/xtream-answers';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';

/** The accounts that allow one stream at a time, as far as their servers have said so. */
@Injectable({ providedIn: 'root' })
export class SingleStreamAccounts {
  private readonly accounts = new Map<string, { host: string; login: string }>();

  note({ serverUrl, username, password }: XtreamCredentials, { user_info }: XtreamAccountInfo): void {
    const host = URL.parse(normalizeXtreamServerUrl(serverUrl))?.host ?? '';
    const login = loginPath(username.trim(), password.trim());
    const key = host + login;
    if (Number(user_info?.max_connections) === 1) this.accounts.set(key, { host, login });
    else this.accounts.delete(key);
  }

  /** Names the account among these that a stream belongs to, whatever source and page it comes from. */
  accountOf(streamUrl: string): string | undefined {
    const url = URL.parse(streamUrl);
    if (!url || this.accounts.size === 0) return undefined;
    const { host, pathname, searchParams } = url;
    const username = searchParams.get('username');
    const path = username ? loginPath(username, searchParams.get('password') ?? '') : pathname;
    for (const [key, account] of this.accounts)
      if (account.host === host && path.includes(account.login)) return key;
    return undefined;
  }
}

/** As it stands in the addresses of streams. */
function loginPath(username: string, password: string): string {
  return `/${encodeURIComponent(username)}/${encodeURIComponent(password)}/`;
}
