import { inject, Injectable } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';
import { findHeaderValue } from '../controller/resolved-playback';
import { AccountStreams } from '../external/account-streams.service';

/** Tells the desktop host which headers the requests for a stream need. Whoever plays a stream passes itself along. */
@Injectable({ providedIn: 'root' })
export class DesktopStreamHeaders {
  private readonly logger = createLogger('DesktopStreamHeaders');
  private readonly accountStreams = inject(AccountStreams);
  private readonly requests = createLatestRequestTracker();
  /** What each player plays. A view and the one that takes its place may play the same for a moment. */
  private readonly streams = new Map<object, string>();

  /**
   * Answers when the headers are in place, and then whether the stream is still wanted: false when another one was
   * begun meanwhile, by any player. Undefined when there is nothing to wait for.
   */
  apply(playback: ResolvedPlayback, player: object): Promise<boolean> | undefined {
    if (!desktopBridge()) return undefined;
    if (this.streams.get(player) !== playback.streamUrl) this.clear(player);
    this.streams.set(player, playback.streamUrl);
    const ticket = this.requests.start();
    return this.send(playback).then(() => this.requests.isLatest(ticket) && this.streams.has(player));
  }

  /** The player has ended. The headers stay while another one plays the same stream. */
  clear(player: object): void {
    const streamUrl = this.streams.get(player);
    this.streams.delete(player);
    if (streamUrl === undefined || [...this.streams.values()].includes(streamUrl)) return;
    askDesktopHost('setUserAgent', undefined, undefined, streamUrl).catch(() => undefined);
    this.accountStreams.unwatch(streamUrl);
  }

  private async send({ streamUrl, headers, userAgent, referer }: ResolvedPlayback): Promise<void> {
    const cookie = findHeaderValue(headers, 'Cookie');
    const authorization = findHeaderValue(headers, 'Authorization');
    await this.accountStreams.watch(streamUrl);
    try {
      await askDesktopHost(
        'setUserAgent',
        userAgent ?? findHeaderValue(headers, 'User-Agent'),
        referer ?? findHeaderValue(headers, 'Referer'),
        streamUrl,
        cookie || authorization ? { authorization, cookie } : undefined,
      );
    } catch (error) {
      // Many streams play without them.
      this.logger.warn('Failed to set the request headers of a stream:', error);
    }
  }
}
