import { inject, Injectable, signal } from '@angular/core';
import { xtreamAccountStatus } from '~common/portals/xtream-account-status';
import type {
  XtreamAccountInfo,
  XtreamCredentials,
  XtreamPortalStatus,
} from '~common/portals/xtream-answers';
import { withTimeLimit } from '~/core/async/time-limit';
import { createLogger } from '~/core/logging/logger';
import { portalTimeZone } from '~/core/portals/portal-time';
import { readAllowedFormats } from './stream-addresses';
import { XtreamApiService } from './xtream-api.service';

interface ServerFacts {
  status: XtreamPortalStatus;
  /** Then the server is asked again when somebody needs the details. */
  failure?: unknown;
  /** What only the server can tell. It stays when the server does not answer the next time. */
  details: Pick<XtreamCredentials, 'allowedOutputFormats' | 'serverTimezone'>;
}

/** A stream is not kept waiting longer for what the server says of the account. */
const LONGEST_WAIT_MS = 3000;

/** What the servers of Xtream accounts say of them, whatever source is open. */
@Injectable({ providedIn: 'root' })
export class XtreamAccounts {
  private readonly api = inject(XtreamApiService);
  private readonly logger = createLogger('XtreamAccounts');
  private readonly facts = signal<ReadonlyMap<string, ServerFacts>>(new Map());
  private readonly checks = new Map<string, Promise<void>>();

  /** `active` also until the server has answered. Reads a signal, as `known` does. */
  statusOf(account: XtreamCredentials): XtreamPortalStatus {
    return this.factsOf(account)?.status ?? 'active';
  }

  /** Why its server has not answered. */
  failureOf(account: XtreamCredentials): unknown {
    return this.factsOf(account)?.failure;
  }

  /** The account with what its server has said so far. */
  known(account: XtreamCredentials): XtreamCredentials {
    return { ...account, ...this.factsOf(account)?.details };
  }

  /** The same; a server that has not answered yet is asked, and waited for a moment. */
  async complete(account: XtreamCredentials): Promise<XtreamCredentials> {
    const facts = this.factsOf(account);
    if (!facts || facts.failure) {
      await withTimeLimit(this.check(account), LONGEST_WAIT_MS, 'No answer yet').catch(() => undefined);
    }
    return this.known(account);
  }

  /** As `statusOf`, after a moment where the server is being asked. */
  async settledStatusOf(account: XtreamCredentials): Promise<XtreamPortalStatus> {
    const check = this.checks.get(keyOf(account));
    if (check) await withTimeLimit(check, LONGEST_WAIT_MS, 'No answer yet').catch(() => undefined);
    return this.statusOf(account);
  }

  /** Asks the server, unless it is being asked. Never rejects. */
  check(account: XtreamCredentials): Promise<void> {
    const key = keyOf(account);
    let check = this.checks.get(key);
    if (!check) {
      check = this.ask(account).then((facts) => {
        this.checks.delete(key);
        this.facts.update((known) => new Map(known).set(key, facts));
      });
      this.checks.set(key, check);
    }
    return check;
  }

  private factsOf(account: XtreamCredentials): ServerFacts | undefined {
    return this.facts().get(keyOf(account));
  }

  private async ask(account: XtreamCredentials): Promise<ServerFacts> {
    try {
      const answer = await this.api.getAccountInfo(account, { suppressErrorLog: true });
      return { status: xtreamAccountStatus(answer), details: detailsOf(answer) };
    } catch (error) {
      this.logger.error('Error checking portal status', error);
      const { details = {} } = this.factsOf(account) ?? {};
      return { status: 'unavailable', failure: error, details };
    }
  }
}

function detailsOf({ user_info, server_info }: XtreamAccountInfo): ServerFacts['details'] {
  const allowedOutputFormats = readAllowedFormats(user_info?.allowed_output_formats);
  const serverTimezone = portalTimeZone(server_info);
  return {
    ...(allowedOutputFormats.length > 0 && { allowedOutputFormats }),
    ...(serverTimezone && { serverTimezone }),
  };
}

function keyOf({ serverUrl, username, password, userAgent }: XtreamCredentials): string {
  return JSON.stringify([serverUrl, username, password, userAgent]);
}
