import { inject, Injectable, Injector } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';

/** What tells the stream of a portal, whatever its address is at the moment. */
export type PortalStream = Pick<ResolvedPlayback, 'place' | 'portalItem' | 'portalLink'>;

/** Finds streams of portals at a new address, where addresses are good once. It needs no page for that. */
@Injectable({ providedIn: 'root' })
export class PortalLinks {
  private readonly injector = inject(Injector);

  /** Rejects when the portal gives none. */
  async find({ place, portalItem, portalLink }: PortalStream): Promise<string> {
    const { StalkerFreshLinks } = await import('~/stalker/protocol/stalker-fresh-links.service');
    const links = this.injector.get(StalkerFreshLinks);
    return (await links.find({ playlistId: place?.playlistId ?? '', portalItem, portalLink })).url;
  }
}
