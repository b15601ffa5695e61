import { inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { STREAM_RETRY_MS } from '~common/players/stream-break';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import { programStartMs, programStopMs } from '~/core/epg/program-times';
import { SettingsStore } from '~/core/settings/settings.store';
import { AccountStreams } from '~/player/external/account-streams.service';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { XtreamUrlService } from '~/playlists/xtream/xtream-url.service';

/** An earlier programme of a channel of any account. */
export interface PastProgram {
  playlistId: string;
  account: XtreamCredentials;
  xtreamId: number;
  program: EpgProgram;
  /** The address of the channel itself. */
  liveUrl: string;
}

interface Search {
  /** Called when streams have to be tried out of an account that would refuse them while the channel plays. */
  onSearch: () => void;
  isWanted: () => boolean;
}

/** Finds the addresses of past programmes. */
@Injectable({ providedIn: 'root' })
export class XtreamPastPrograms {
  private readonly urls = inject(XtreamUrlService);
  private readonly streams = inject(AccountStreams);
  private readonly accounts = inject(AccountConnections);
  private readonly offsetMinutes = inject(SettingsStore).resolvedEpgOffsetMinutes;

  /** Null when the provider plays the programme in none of the known ways. */
  async find(past: PastProgram, { onSearch, isWanted }: Search): Promise<string | null> {
    const { liveUrl } = past;
    if (this.accounts.accountOf(liveUrl) && !(await this.isKnown(past))) {
      onSearch();
      await this.streams.makeRoomFor(liveUrl);
    }
    for (;;) {
      const url = await this.addressOf(past);
      if (url || !isWanted() || !this.streams.isStillCounted(liveUrl)) return url;
      await new Promise((resolve) => setTimeout(resolve, STREAM_RETRY_MS));
    }
  }

  /** The same without trying streams out that would disturb what plays. */
  async findBesidePlayer(past: PastProgram): Promise<string | null> {
    const isAlone = this.accounts.accountOf(past.liveUrl) !== undefined;
    return isAlone && !(await this.isKnown(past)) ? null : this.addressOf(past);
  }

  private isKnown({ playlistId, account }: PastProgram): Promise<boolean> {
    return this.urls.isCatchupKnown(playlistId, account);
  }

  private async addressOf({ playlistId, account, xtreamId, program }: PastProgram): Promise<string | null> {
    const [start, stop] = programSeconds(program, this.offsetMinutes());
    if (!(stop > start)) return null;
    const { serverTimezone } = account;
    return this.urls.resolveCatchupUrl(playlistId, account, xtreamId, start, stop, serverTimezone);
  }
}

/** Beginning and end in epoch seconds of the real time, by which the archive goes. */
export function programSeconds(program: EpgProgram, offsetMinutes: number): [start: number, stop: number] {
  const [startMs, stopMs] = [programStartMs(program, offsetMinutes), programStopMs(program, offsetMinutes)];
  return [Math.floor(startMs / 1000), Math.floor(stopMs / 1000)];
}
