import { inject, Injectable, Injector } from '@angular/core';
import { xtreamAccountStatus } from '~common/portals/xtream-account-status';
import type { XtreamAccountInfo, XtreamCredentials } from '~common/portals/xtream-answers';
import { safeDecodeUriComponent } from '~common/text/loose-values';
import { portalTimeZone } from '~/core/portals/portal-time';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';

/** Whom a provider counts streams for. */
export interface StreamAccount {
  /** Names it. */
  readonly key: string;
  /** Of its streams. */
  readonly host: string;
  /** As it stands in their addresses; empty for portals, whose addresses say nothing of the kind. */
  readonly login: string;
  /** How many streams it allows at a time. One where nobody says. */
  readonly most: number;
  /** Of its server, where that has told. */
  readonly timeZone?: string;
  /** Whether the server has said that the account is over, or is locked. */
  readonly hasEnded?: boolean;
}

/** The address of a stream that a portal has made. */
interface PortalStream {
  readonly streamUrl: string;
  readonly sourceId: string;
  readonly host: string;
}

const UNLIMITED = 1000;
/** Nobody watches more of them before the program is closed, or the first ones have ended long ago. */
const PORTAL_STREAMS_KEPT = 100;
const TITLE = /^\/(?:live|movie|series|timeshift)\/([^/]+)\/([^/]+)\/(?:[^/]+\/)*\d+(?:\.\w+)?$/;
const SHORT_TITLE = /^\/(?!live\/|movie\/|series\/)([^/]+)\/([^/]+)\/\d+(?:\.\w+)?$/;

/** Knows which account a stream belongs to, whatever source and page it comes from, and what that allows. */
@Injectable({ providedIn: 'root' })
export class AccountConnections {
  private readonly injector = inject(Injector);
  private readonly accounts = new Map<string, StreamAccount>();
  private readonly questions = new Map<string, Promise<void>>();
  /** Addresses that portals have made, the last one last. */
  private portalStreams: readonly PortalStream[] = [];

  note({ serverUrl, username, password }: XtreamCredentials, answer: XtreamAccountInfo): void {
    const { user_info, server_info } = answer;
    const host = URL.parse(normalizeXtreamServerUrl(serverUrl))?.host ?? '';
    const login = loginPath(username.trim(), password.trim());
    const most = parseInt(String(user_info?.max_connections));
    this.keep({
      ...accountAt(host, login, most === 0 ? UNLIMITED : most),
      timeZone: portalTimeZone(server_info),
      hasEnded: ['expired', 'inactive'].includes(xtreamAccountStatus(answer)),
    });
  }

  /** Takes an address that a portal has made for a stream. */
  notePortal(streamUrl: string, sourceId = ''): void {
    const host = URL.parse(streamUrl)?.host;
    if (!host) return;
    const others = this.portalStreams.filter((stream) => stream.streamUrl !== streamUrl);
    this.portalStreams = [...others, { streamUrl, sourceId, host }].slice(-PORTAL_STREAMS_KEPT);
  }

  /** Some stream of a portal's account, if it has made one. */
  streamOfPortal(sourceId: string): string | undefined {
    return this.portalStreams.findLast((stream) => stream.sourceId === sourceId)?.streamUrl;
  }

  /** Undefined for streams that anybody may watch, as far as their address tells. */
  find(streamUrl: string): StreamAccount | undefined {
    const url = URL.parse(streamUrl);
    if (!url) return undefined;
    const { host, pathname, searchParams } = url;
    const login = readLogin(url);
    const path = searchParams.has('username') ? (login?.path ?? '') : pathname;
    const known = [...this.accounts.values()].find((one) => one.host === host && path.includes(one.login));
    return known ?? this.findPortal(streamUrl, host) ?? (login && accountAt(host, login.path));
  }

  /** Portals spread their streams over several servers, and several boxes may have streams of one. */
  private findPortal(streamUrl: string, host: string): StreamAccount | undefined {
    const streams = this.portalStreams;
    const stream =
      streams.findLast((one) => one.streamUrl === streamUrl) ?? streams.findLast((one) => one.host === host);
    return stream && { key: `portal ${stream.sourceId}`, host, login: '', most: 1 };
  }

  /** Names the account of a stream if it allows only one. */
  accountOf(streamUrl: string): string | undefined {
    const account = this.find(streamUrl);
    return account?.most === 1 ? account.key : undefined;
  }

  /** Undefined where nobody can say so. */
  maxConnectionsOf(streamUrl: string): number | undefined {
    return this.find(streamUrl)?.most;
  }

  /** Lets the server say what the login in an address allows, unless somebody has asked already. Never rejects. */
  async ask(streamUrl: string): Promise<void> {
    const url = URL.parse(streamUrl);
    const login = url && readLogin(url);
    const account = this.find(streamUrl);
    // What looks like a login in a portal's address is none.
    if (!login || !account?.login || this.accounts.has(account.key)) return;
    const question = this.questions.get(account.key) ?? this.askServer(url.origin, login, account);
    this.questions.set(account.key, question);
    await question;
  }

  private async askServer(serverUrl: string, login: Login, account: StreamAccount): Promise<void> {
    try {
      const { XtreamApiService } = await import('./xtream-api.service');
      // It notes the answer here.
      await this.injector
        .get(XtreamApiService)
        .getAccountInfo({ serverUrl, ...login }, { suppressErrorLog: true });
    } catch (error) {
      // Then these were folders of a public server.
      const isNone = login.isShort && (error as { status?: unknown }).status === 404;
      if (isNone) this.keep({ ...account, most: UNLIMITED });
    }
  }

  private keep(account: StreamAccount): void {
    this.accounts.set(account.key, account);
  }
}

const accountAt = (host: string, login: string, most = 1): StreamAccount => ({
  key: host + login,
  host,
  login,
  most: most || 1,
});

interface Login {
  username: string;
  password: string;
  path: string;
  /** Without a word before it that tells what it is. */
  isShort: boolean;
}

function readLogin({ pathname, searchParams }: URL): Login | undefined {
  const short = SHORT_TITLE.exec(pathname);
  const [, inPath = '', password = ''] = TITLE.exec(pathname) ?? short ?? [];
  const username = searchParams.get('username') ?? safeDecodeUriComponent(inPath);
  const login = { username, password: searchParams.get('password') ?? safeDecodeUriComponent(password) };
  if (!login.username || !login.password) return undefined;
  return { ...login, path: loginPath(login.username, login.password), isShort: short !== null };
}

/** As it stands in the addresses of streams. */
function loginPath(username: string, password: string): string {
  return `/${encodeURIComponent(username)}/${encodeURIComponent(password)}/`;
}
