import { inject, Injectable, Injector } from '@angular/core';
import { Subject } from 'rxjs';
import { createSerialQueue } from '~/core/async/request-order';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { EpgSourcesReconcileError, normalizeUrlList, PLAYLIST_EPG_URLS } from './epg-source-urls';

/** Keeps the host's guide in line with the sources of the settings. */
@Injectable({ providedIn: 'root' })
export class EpgSourcesService {
  // The playlists themselves need the settings, which need this service.
  private readonly injector = inject(Injector);
  private readonly enqueue = createSerialQueue();
  private readonly changes = new Subject<void>();

  private activeUrls = new Set<string>();
  private currentRevision = 0;
  private pending?: Promise<void>;
  private failedUrls?: string[];

  /** Emits at the end of each reconciliation, successful or not. */
  readonly changed$ = this.changes.asObservable();

  /** Another number than before: the sources have changed, or are changing. */
  revision(): number {
    return this.currentRevision;
  }

  /**
   * Tells the host which sources hold for all playlists, one call after the other. Rejects with an
   * `EpgSourcesReconcileError`. Does nothing where there is no guide.
   */
  synchronize(urls: string | readonly string[]): Promise<void> {
    if (!desktopBridge()) return Promise.resolve();
    this.currentRevision++;
    const globalUrls = normalizeUrlList(urls);
    const reconciliation = this.enqueue(() => this.reconcile(globalUrls));
    this.pending = reconciliation;
    const settle = (): void => {
      if (this.pending === reconciliation) this.pending = undefined;
    };
    reconciliation.then(settle, settle);
    return reconciliation;
  }

  async waitForReconciliation(): Promise<void> {
    while (this.pending) await this.pending.catch(() => undefined);
  }

  async retryFailedReconciliation(): Promise<void> {
    await this.waitForReconciliation();
    if (this.failedUrls) await this.synchronize(this.failedUrls);
  }

  /** Of addresses chosen under an earlier revision, those that still belong to some source list. */
  retainCurrentSources(urls: string[], revision: number): string[] {
    return revision === this.currentRevision ? urls : urls.filter((url) => this.activeUrls.has(url));
  }

  private async reconcile(globalUrls: string[]): Promise<void> {
    try {
      this.activeUrls = new Set(globalUrls);
      const playlistUrls = await this.injector.get(PLAYLIST_EPG_URLS)();
      this.activeUrls = new Set([...globalUrls, ...normalizeUrlList(playlistUrls)]);
      const result = await askDesktopHost('reconcileEpgSources', globalUrls);
      if (!result.success) throw new Error(result.message ?? 'EPG source reconciliation failed');
      this.failedUrls = undefined;
    } catch (error) {
      this.failedUrls = globalUrls;
      throw new EpgSourcesReconcileError(error);
    } finally {
      this.currentRevision++;
      this.changes.next();
    }
  }
}
