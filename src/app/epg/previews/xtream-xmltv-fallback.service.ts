import { inject, Injectable } from '@angular/core';
import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { subtractEpgOffset } from '~/core/epg/epg-clock';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { toXtreamEpgListing } from './xtream-epg-entries';

/** Takes programmes of portal channels from the guides that the host has imported. Without any it has none. */
@Injectable({ providedIn: 'root' })
export class XtreamXmltvFallback {
  private readonly bridge = inject(EpgBridgeService);
  private readonly sources = inject(EpgSourcesService);
  private readonly settings = inject(SettingsStore);
  private readonly logger = createLogger('XtreamXmltvFallback');

  async getProgramsForChannel(channelId: string): Promise<XtreamEpgListing[]> {
    const id = channelId.trim();
    if (id === '') return [];
    const programs = await this.ask(
      () => this.bridge.getChannelPrograms(id),
      `Failed to load XMLTV programs for ${id}`,
    );
    return (programs ?? []).map((program) => toXtreamEpgListing(program, id));
  }

  /** What is on now, by channel id. */
  async getCurrentProgramsBatch(channelIds: readonly string[]): Promise<Record<string, XtreamEpgListing>> {
    const ids = uniqueTrimmed(channelIds);
    if (ids.length === 0) return {};
    const nowMs = subtractEpgOffset(Date.now(), this.settings.resolvedEpgOffsetMinutes());
    const programs = await this.ask(
      () => this.bridge.getCurrentProgramsBatch(ids, { nowMs }),
      'Failed to load XMLTV current-programs batch',
    );
    return Object.fromEntries(
      Object.entries(programs ?? {}).flatMap(([id, program]) =>
        program ? [[id, toXtreamEpgListing(program, id)]] : [],
      ),
    );
  }

  /** The portal's entries, or the imported ones where it has none; the other way round when those are preferred. */
  async resolveCurrentEpg({
    epgChannelId,
    preferUploaded,
    fetchProvider,
  }: {
    epgChannelId: string | null | undefined;
    preferUploaded: boolean;
    fetchProvider: () => Promise<XtreamEpgListing[]>;
  }): Promise<XtreamEpgListing[]> {
    const fetchImported = (): Promise<XtreamEpgListing[]> => this.getProgramsForChannel(epgChannelId ?? '');
    const [first, second] = preferUploaded ? [fetchImported, fetchProvider] : [fetchProvider, fetchImported];
    const listings = await first();
    return listings.length > 0 ? listings : second();
  }

  /** Nothing after a failure, and when the guide sources have changed meanwhile. */
  private async ask<Answer>(request: () => Promise<Answer | null>, failure: string): Promise<Answer | null> {
    const revision = this.sources.revision();
    try {
      const answer = await request();
      return this.sources.revision() === revision ? answer : null;
    } catch (error) {
      this.logger.error(failure, error);
      return null;
    }
  }
}
