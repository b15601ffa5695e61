/*
 * Receives the progress reports of the desktop host and keeps them in two maps by address: the
 * entries that are shown, and the last failure of each source. A report passes the generation
 * check, replaces the entry, and sets or clears the failure; finished entries leave after a delay.
 * Retrying starts from a recorded failure, so it still works once the entry has left the list. The
 * maps are replaced and never changed in place, because the signals notify only on a new value.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { EpgTrustOptions } from '~common/bridge/bridge-records';
import { normalizeHost, SECURITY_ERROR_CODES } from '~common/epg/epg-source-reference';
import type { EpgImportProgress } from '~common/guide-records';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';

const FINISHED_SHOWN_MS = 5000;

/** Whether the user can let a refused source through. */
export function isActionableSecurityError({ errorCode }: EpgImportProgress): boolean {
  // The widened element type lets the search take any text or undefined, so a report without a
  // code simply yields false.
  return Object.values<string | undefined>(SECURITY_ERROR_CODES).includes(errorCode);
}

/** The latest state of each guide import that runs, waits or has just ended, and what the user can do about it. */
@Injectable({ providedIn: 'root' })
export class EpgProgressService {
  private readonly sources = inject(EpgSourcesService);
  private readonly settings = inject(SettingsStore);

  private readonly entries = signal<ReadonlyMap<string, EpgImportProgress>>(new Map());
  /** Those that are shown. */
  readonly imports = computed(() => [...this.entries().values()]);
  /** By source, also when nobody is told any more. */
  private readonly failed = signal<ReadonlyMap<string, EpgImportProgress>>(new Map());
  readonly failures = computed(() => [...this.failed().values()]);
  readonly activeCount = computed(() => this.imports().filter(({ status }) => status === 'loading').length);
  /**
   * Entries without a position count as 0 and come first. Sorting in place is harmless here
   * because the filter has already made a new array.
   */
  readonly queuedImports = computed(() =>
    this.imports()
      .filter(({ status }) => status === 'queued')
      .sort((a, b) => (a.queuePosition ?? 0) - (b.queuePosition ?? 0)),
  );
  readonly isVisible = computed(() => this.entries().size > 0);

  constructor() {
    followHost('onEpgProgress', (progress) => this.receive(progress));
    // Read once, at construction; the same value accompanies every later check of the sources.
    const revision = this.sources.revision();
    this.sources.changed$.pipe(takeUntilDestroyed()).subscribe(() => {
      // Both maps are pruned, otherwise a source that is gone could still be listed as failed and
      // be retried.
      for (const entries of [this.entries, this.failed]) {
        const current = new Set(this.sources.retainCurrentSources([...entries().keys()], revision));
        entries.update((all) => new Map([...all].filter(([url]) => current.has(url))));
      }
    });
  }

  dismiss(url: string): void {
    // Touches only what is shown. The recorded failure stays, so the source can still be retried.
    this.entries.update((entries) => new Map([...entries].filter(([key]) => key !== url)));
  }

  dismissAll(): void {
    this.entries.set(new Map());
  }

  /** Reads a failed source again. */
  async retry(url: string): Promise<void> {
    const failed = this.failed().get(url);
    if (!failed) return;
    await this.sources.waitForReconciliation();
    // Compares the objects, not their contents: if another report arrived during the wait, this
    // failure is out of date and the try is dropped.
    if (this.failed().get(url) !== failed) return;
    this.dismiss(url);
    // Forgetting the failure before the host is asked makes a second call for the same address
    // return early instead of starting another import.
    this.note(url, null);
    try {
      await askDesktopHost('forceFetchEpg', url, this.settings.getTrustOptions());
    } catch (error) {
      // The import has not begun, so it will not report itself.
      if (!this.entries().has(url)) this.store({ ...failed, error: messageOf(error) ?? failed.error });
    }
  }

  /** Lets this very address into the private network. */
  trustPrivateNetworkSourceAndRetry(url: string): Promise<void> {
    return this.trustAndRetry(url, 'trustedPrivateNetworkEpgUrls', url.trim());
  }

  /** Accepts any certificate of the host, by default that of the address. */
  async trustInsecureTlsHostAndRetry(url: string, host?: string): Promise<void> {
    const trusted = normalizeHost(host ?? (URL.canParse(url) ? new URL(url).hostname : ''));
    if (trusted !== '') await this.trustAndRetry(url, 'trustedInsecureTlsHosts', trusted);
  }

  private async trustAndRetry(url: string, list: keyof EpgTrustOptions, entry: string): Promise<void> {
    // Remembered across both waits below, so that the retry follows only if this same failure
    // still stands. If storing fails, the rejection goes to the caller and no retry happens.
    const refused = this.failed().get(url);
    if (!refused) return;
    // The patch carries the whole list, so the settings are loaded before the current list is read
    // and extended.
    await this.settings.loadSettings();
    await this.settings.updateSettings({ [list]: uniqueTrimmed([...this.settings[list](), entry]) });
    if (this.failed().get(url) === refused) await this.retry(url);
  }

  private receive(progress: EpgImportProgress): void {
    const { url, status, generation = 0 } = progress;
    // A report of generation 1 is dropped while generation 2 is shown; an equal generation passes,
    // as several reports belong to one import. A missing entry or number counts as 0.
    if (generation < (this.entries().get(url)?.generation ?? 0)) return;
    if (status === 'cancelled') this.dismiss(url);
    else this.store(progress);
  }

  private store(progress: EpgImportProgress): void {
    this.entries.update((entries) => new Map(entries).set(progress.url, progress));
    // Any status but an error clears the failure, so a source that is queued or loading again no
    // longer counts as failed.
    this.note(progress.url, progress.status === 'error' ? progress : null);
    // A refusal that the user can lift stays until it is dismissed, replaced or its source goes.
    const stays = progress.status === 'error' && isActionableSecurityError(progress);
    if (stays || !['complete', 'error'].includes(progress.status)) return;
    // The timer is never cancelled. It checks instead that the entry is still the very object it
    // was started for, so a newer import of the same address is not removed.
    setTimeout(() => this.isCurrent(progress) && this.dismiss(progress.url), FINISHED_SHOWN_MS);
  }

  /**
   * Passing null only removes. A new failure of a known source moves to the end of the order.
   */
  private note(url: string, failure: EpgImportProgress | null): void {
    this.failed.update((all) => {
      const others = [...all].filter(([key]) => key !== url);
      return new Map(failure ? [...others, [url, failure]] : others);
    });
  }

  private isCurrent(progress: EpgImportProgress): boolean {
    return this.entries().get(progress.url) === progress;
  }
}

/**
 * Anything thrown that is not an Error gives undefined, and the retry then keeps the earlier error
 * text.
 */
function messageOf(error: unknown): string | undefined {
  return error instanceof Error ? error.message : undefined;
}
