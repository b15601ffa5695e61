/*
 * Checks sources and keeps the last answer for each account, so that sources sharing an account
 * share its answer too. A call returns a fresh answer, joins a check that is already under way, or
 * queues a new one. That check probes by kind of source under a time limit, turns failures into
 * results and stores what it learned. Results seen elsewhere in the app enter the same store, and
 * the snapshots join it with the sources that were asked about.
 */
import { computed, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist, isXtreamPlaylist, sourceTypeOf } from '~common/playlists/playlist-kind';
import type { SourceHealth, SourceProbe } from '~common/portals/portal-requests';
import { createConcurrencyLimit } from '~/core/async/concurrency-limit';
import { withTimeLimit } from '~/core/async/time-limit';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createProbeScopedDataService } from '~/core/data/data-requests';
import { DataService } from '~/core/data/data.service';
import { HealthEvidenceService } from '~/core/health/source-health';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { PortalStatusService } from '../xtream/portal-status.service';
import { classifyProbeFailure, probeM3uSource, probeXtreamSource } from './source-probes';

export interface SourceHealthSnapshot extends Partial<Omit<SourceHealth, 'state'>> {
  /** Absent where nothing can be checked. */
  state?: SourceHealth['state'] | 'checking';
  /** Epoch milliseconds; 0 without an answer. */
  checkedAt: number;
}

const CHECKS_AT_ONCE = 3;
/** Some servers take their time over an account. */
const CHECK_TIMEOUT_MS = 30_000;
/**
 * How long an answer is reused. A doubtful one may change soon and is asked for again earlier.
 */
const SURE_ANSWER_MS = 60_000;
const UNSURE_ANSWER_MS = 15_000;

const NOT_CHECKED: SourceHealthSnapshot = { checkedAt: 0 };

/** Whether sources answer. Only the desktop host checks them; nothing here rejects. */
@Injectable({ providedIn: 'root' })
export class SourceHealthService {
  private readonly runtime = inject(RuntimeService);
  private readonly data = inject(DataService);
  private readonly statuses = inject(PortalStatusService);
  /**
   * For the Stalker checker, whose module is loaded only when such a source is probed.
   */
  private readonly injector = inject(Injector);

  /** By account, which several sources may share. */
  private readonly answers = signal<ReadonlyMap<string, SourceHealthSnapshot>>(new Map());
  /** The account of each source that somebody asked about. */
  private readonly accounts = signal<ReadonlyMap<string, string>>(new Map());
  /**
   * By account, both the checks in progress and those waiting for their turn, so that an account
   * never has two at once.
   */
  private readonly running = new Map<string, Promise<SourceHealthSnapshot>>();
  private readonly inTurn = createConcurrencyLimit(CHECKS_AT_ONCE);

  /** The last answers by source. */
  readonly snapshots = computed<ReadonlyMap<string, SourceHealthSnapshot>>(
    () =>
      new Map([...this.accounts()].map(([id, account]) => [id, this.answers().get(account) ?? NOT_CHECKED])),
  );

  /**
   * Evidence is stored for accounts that nobody has asked about as well. It doesn't show in the
   * snapshots until a source with that account is checked, which then finds the answer ready.
   */
  constructor() {
    inject(HealthEvidenceService).results.subscribe(({ playlist, result }) => {
      const account = accountOf(playlist);
      if (account) this.remember(account, { ...result, checkedAt: Date.now() });
    });
  }

  /** An effect that calls this does not follow the answers. */
  check(playlist: PlaylistMeta): Promise<SourceHealthSnapshot> {
    // Checking reads and writes the answers and accounts. An effect that followed them would be
    // run again by its own call.
    return untracked(() => this.knownOrAsked(playlist));
  }

  private async knownOrAsked(playlist: PlaylistMeta): Promise<SourceHealthSnapshot> {
    const account = accountOf(playlist);
    if (!account || !this.runtime.supportsSourceHealth) return NOT_CHECKED;
    // Comes before the look at known answers, so that a source also shows in the snapshots when
    // its account was answered for another one.
    this.accounts.update((accounts) => withEntry(accounts, playlist._id, account));
    const known = this.answers().get(account);
    // The 'checking' entry has time 0 and so isn't fresh; such a call goes on to the running
    // check.
    if (known && isFresh(known)) return known;
    let check = this.running.get(account);
    if (!check) {
      // Only a first check shows as 'checking'. Later ones leave the old answer in place until the
      // new one is there.
      if (!known) this.remember(account, { state: 'checking', checkedAt: 0 });
      // The entry goes even if the check fails, or the account could never be asked again. The
      // callback of finally runs later than the line below, so it can't come before the entry is
      // made.
      check = this.inTurn(() => this.ask(playlist, account)).finally(() => this.running.delete(account));
      this.running.set(account, check);
    }
    return check;
  }

  private async ask(playlist: PlaylistMeta, account: string): Promise<SourceHealthSnapshot> {
    // Taken when the turn comes, not when the check was queued. Stored answers are new objects, so
    // comparing identity tells whether one arrived during the probe.
    const before = this.answers().get(account);
    const result = await this.probe(playlist);
    const since = this.answers().get(account);
    // What the portal told somebody else meanwhile is surer than a check that got no answer.
    if (since && since !== before && result.state === 'unavailable') return since;
    // Any result but 'unavailable' replaces even an answer that came in meanwhile.
    return this.remember(account, { ...result, checkedAt: Date.now() });
  }

  /**
   * Turns every failure into a result. The deadline is set here, after the wait in the queue, so a
   * waiting check still gets its full 30 s.
   */
  private async probe(playlist: PlaylistMeta): Promise<SourceHealth> {
    // The host ends its requests at the deadline too.
    const probe: SourceProbe = { deadlineAt: Date.now() + CHECK_TIMEOUT_MS };
    const end = new AbortController();
    try {
      const check = this.probeByKind(playlist, probe, end.signal);
      return await withTimeLimit(check, CHECK_TIMEOUT_MS, 'Source probe timeout');
    } catch (error) {
      return classifyProbeFailure(error);
    } finally {
      // Also reached after a timeout, when the probe itself may still be going; the signal tells
      // it to stop. M3U probes don't get the signal and have only the deadline.
      end.abort();
    }
  }

  private async probeByKind(
    playlist: PlaylistMeta,
    probe: SourceProbe,
    signal: AbortSignal,
  ): Promise<SourceHealth> {
    switch (sourceTypeOf(playlist)) {
      case 'xtream': {
        // Carries the deadline and the signal into the requests, so the Xtream probe needn't pass
        // them on itself.
        const data = createProbeScopedDataService(this.data, probe, signal);
        return probeXtreamSource(playlist, data, this.statuses);
      }
      case 'stalker': {
        const { StalkerSourceHealthChecker } =
          await import('~/stalker/account/stalker-source-health-checker');
        return this.injector.get(StalkerSourceHealthChecker).check(playlist, probe, signal);
      }
      case 'm3u':
        return probeM3uSource(playlist, probe);
    }
  }

  private remember(account: string, snapshot: SourceHealthSnapshot): SourceHealthSnapshot {
    this.answers.update((answers) => withEntry(answers, account, snapshot));
    return snapshot;
  }
}

/** Sources that ask the same server for the same have one answer. Undefined: there is nothing to ask. */
function accountOf(playlist: PlaylistMeta): string | undefined {
  // An empty user name or password is allowed for here. JSON keeps the parts of an account apart:
  // "ab" and "c" don't give the same key as "a" and "bc".
  const {
    _id,
    serverUrl = '',
    username = '',
    password = '',
    portalUrl,
    macAddress,
    url,
    filePath,
  } = playlist;
  if (isXtreamPlaylist(playlist)) {
    // Different spellings of a server can meet in one account. Text that is no URL is taken as it
    // stands, since it can't be normalized as one.
    const server = URL.canParse(serverUrl) ? normalizeXtreamServerUrl(serverUrl) : serverUrl;
    return JSON.stringify([server, username.trim(), password.trim()]);
  }
  // Includes the id, so two sources with the same portal and MAC address are still checked
  // separately.
  if (isStalkerPlaylist(playlist)) return JSON.stringify([_id, portalUrl, macAddress]);
  // A list with an address goes by it, others by their file. If both are empty, the caller treats
  // the list as one that can't be checked.
  return sourceTypeOf(playlist) === 'm3u' ? url || filePath : undefined;
}

/**
 * An answer of 'expired' that isn't confirmed counts as unsure: at an age of 20 s it is stale,
 * while an 'active' one holds for 40 s more.
 */
function isFresh({ state, confirmedInactive, checkedAt }: SourceHealthSnapshot): boolean {
  const isSure = state === 'active' || confirmedInactive;
  return Date.now() - checkedAt < (isSure ? SURE_ANSWER_MS : UNSURE_ANSWER_MS);
}

function withEntry<Value>(
  map: ReadonlyMap<string, Value>,
  key: string,
  value: Value,
): ReadonlyMap<string, Value> {
  // Returning the same map lets the signal see no change, as when a source is checked again under
  // its old account. Otherwise a copy is made, and maps already handed out stay as they were.
  return map.get(key) === value ? map : new Map(map).set(key, value);
}
