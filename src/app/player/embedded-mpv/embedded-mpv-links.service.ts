import { inject, Injectable } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { createLogger } from '~/core/logging/logger';
import { PortalLinks } from '../playback/portal-links.service';

/**
 * Gives mpv another address before it opens a lost stream again, where addresses are good once. It needs no page for
 * that, so recordings go on when nobody watches them.
 */
@Injectable({ providedIn: 'root' })
export class EmbeddedMpvLinks {
  private readonly links = inject(PortalLinks);
  private readonly logger = createLogger('EmbeddedMpvLinks');

  constructor() {
    followHost('onEmbeddedMpvLinkWanted', ({ sessionId, playback }) => void this.give(sessionId, playback));
  }

  private async give(sessionId: string, playback: ResolvedPlayback): Promise<void> {
    const url = await this.links.find(playback).catch((error: unknown) => {
      this.logger.warn('No new address for a lost stream', error);
      return null;
    });
    // The session may have ended meanwhile.
    await askDesktopHost('giveEmbeddedMpvLink', sessionId, url).catch(() => undefined);
  }
}
