import { inject, Injectable, Injector } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';

/**
 * Gives mpv another address before it opens a lost stream again, where addresses are good once. It needs no page for
 * that, so recordings go on when nobody watches them.
 */
@Injectable({ providedIn: 'root' })
export class EmbeddedMpvLinks {
  private readonly injector = inject(Injector);
  private readonly logger = createLogger('EmbeddedMpvLinks');

  constructor() {
    // Lives as long as the page, as the subscription does.
    desktopBridge()?.onEmbeddedMpvLinkWanted?.(
      ({ sessionId, playback }) => void this.give(sessionId, playback),
    );
  }

  private async give(sessionId: string, playback: ResolvedPlayback): Promise<void> {
    const url = await this.find(playback).catch((error: unknown) => {
      this.logger.warn('No new address for a lost stream', error);
      return null;
    });
    // The session may have ended meanwhile.
    await askDesktopHost('giveEmbeddedMpvLink', sessionId, url).catch(() => undefined);
  }

  private async find({ place, portalItem, portalLink }: ResolvedPlayback): Promise<string> {
    const { StalkerFreshLinks } = await import('~/stalker/protocol/stalker-fresh-links.service');
    return this.injector
      .get(StalkerFreshLinks)
      .find({ playlistId: place?.playlistId ?? '', portalItem, portalLink });
  }
}
