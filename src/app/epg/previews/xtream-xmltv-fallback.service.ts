import { inject, Injectable } from '@angular/core';
import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { EpgService } from '~/core/epg/epg.service';
import { createLogger } from '~/core/logging/logger';
import { toXtreamEpgListing } from './xtream-epg-entries';

/** Takes programmes of portal channels from the guides that the host has imported. Without any it has none. */
@Injectable({ providedIn: 'root' })
export class XtreamXmltvFallback {
  private readonly epg = inject(EpgService);
  private readonly logger = createLogger('XtreamXmltvFallback');

  async getProgramsForChannel(channelId: string): Promise<XtreamEpgListing[]> {
    const id = channelId.trim();
    if (id === '') return [];
    try {
      const programs = (await desktopBridge()?.getChannelPrograms(id)) ?? [];
      return programs.map((program) => toXtreamEpgListing(program, id));
    } catch (error) {
      this.logger.error(`Failed to load XMLTV programs for ${id}`, error);
      return [];
    }
  }

  /** What is on now, by channel id. */
  async getCurrentProgramsBatch(channelIds: readonly string[]): Promise<Record<string, XtreamEpgListing>> {
    const programs = await this.epg.getCurrentProgramsForChannels(channelIds);
    return Object.fromEntries(
      [...programs].flatMap(([id, program]) => (program ? [[id, toXtreamEpgListing(program, id)]] : [])),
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
}
