import { inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { EpgChannelMetadata, EpgProgram } from '~common/guide-records';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { NoticesService } from '~/core/dialogs/notices.service';
import { normalizeUrlList } from '~/core/epg-sources/epg-source-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { subtractEpgOffset } from './epg-clock';

/** What the guides of the desktop host say about many channels at once. Nothing here rejects. */
@Injectable({ providedIn: 'root' })
export class EpgService {
  private readonly settings = inject(SettingsStore);
  private readonly sources = inject(EpgSourcesService);
  private readonly notices = inject(NoticesService);
  private readonly logger = createLogger('EpgService');
  private readonly changeCount = signal(0);

  /** Another number than before: a guide was read or dropped, and channels may have other programmes. */
  readonly changes = this.changeCount.asReadonly();

  constructor() {
    const count = (): void => this.changeCount.update((changes) => changes + 1);
    this.sources.changed$.pipe(takeUntilDestroyed()).subscribe(count);
    followHost('onEpgProgress', ({ status }) => {
      if (status === 'complete') count();
    });
  }

  /** Has the host read the sources that are not fresh. Each import reports itself, also how it fails. */
  async fetchEpg(urls: readonly string[]): Promise<void> {
    if (!desktopBridge()) return;
    const chosenUnder = this.sources.revision();
    await this.settings.loadSettings();
    await this.sources.waitForReconciliation();
    const current = this.sources.retainCurrentSources(normalizeUrlList(urls), chosenUnder);
    if (current.length === 0) return;
    try {
      await askDesktopHost('fetchEpg', current, this.settings.getTrustOptions());
    } catch (error) {
      this.logger.error('EPG fetch error:', error);
      this.notices.show('EPG.ERROR', { action: 'CLOSE', duration: 3000, error: true, atStart: true });
    }
  }

  /** What is on now, by channel; null where nothing is. Without source addresses all guides count. */
  getCurrentProgramsForChannels(
    channelIds: readonly string[],
    sourceUrls?: string[],
  ): Promise<Map<string, EpgProgram | null>> {
    const nowMs = subtractEpgOffset(Date.now(), untracked(this.settings.resolvedEpgOffsetMinutes));
    return this.lookUp(channelIds, (ids) =>
      askDesktopHost('getCurrentProgramsBatch', ids, { sourceUrls, nowMs }),
    );
  }

  /** Their logos. */
  getChannelMetadataForChannels(
    channelIds: readonly string[],
    sourceUrls?: string[],
  ): Promise<Map<string, EpgChannelMetadata | null>> {
    return this.lookUp(channelIds, (ids) => askDesktopHost('getEpgChannelMetadata', ids, { sourceUrls }));
  }

  /** Empty after a failure. */
  private async lookUp<Answer>(
    channelIds: readonly string[],
    ask: (ids: string[]) => Promise<Record<string, Answer>>,
  ): Promise<Map<string, Answer>> {
    const ids = uniqueTrimmed(channelIds);
    if (ids.length === 0 || !desktopBridge()) return new Map();
    try {
      return new Map(Object.entries(await ask(ids)));
    } catch (error) {
      this.logger.error('The guide gave no answer:', error);
      return new Map();
    }
  }
}
