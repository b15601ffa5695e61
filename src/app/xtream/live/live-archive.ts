import { inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import { VLC_USER_AGENT } from '~common/portals/stalker-box';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { programStartMs, programStopMs } from '~/core/epg/program-times';
import { ArchiveCopyService } from '~/epg/catchup/archive-copy.service';
import { ArchiveDownloadsService } from '~/epg/catchup/archive-downloads.service';
import { AccountStreams, STREAM_RETRY_MS } from '~/player/external/account-streams.service';
import { SingleStreamAccounts } from '~/playlists/xtream/single-stream-accounts.service';
import { XtreamUrlService } from '~/playlists/xtream/xtream-url.service';
import { getXtreamArchiveDays } from '~/widgets/channels/xtream-catchup';
import { XtreamStore } from '../store/xtream.store';

const DAY_SECONDS = 86_400;

interface ArchiveSearch {
  /** The channel itself. */
  live: ResolvedPlayback;
  /** Called when streams have to be tried out of an account that would refuse them while the channel plays. */
  onSearch: () => void;
  isWanted: () => boolean;
}

/** Past programmes of the open source's channels. */
@Injectable()
export class XtreamArchive {
  private readonly store = inject(XtreamStore);
  private readonly urls = inject(XtreamUrlService);
  private readonly streams = inject(AccountStreams);
  private readonly accounts = inject(SingleStreamAccounts);
  private readonly copies = inject(ArchiveCopyService);
  private readonly downloads = inject(ArchiveDownloadsService);

  /** The address of a programme. Null when the provider plays it in none of the known ways. */
  async find(
    channel: XtreamContentRow,
    program: EpgProgram,
    { live, onSearch, isWanted }: ArchiveSearch,
  ): Promise<string | null> {
    if (this.accounts.accountOf(live.streamUrl) && !(await this.isKnown())) {
      onSearch();
      await this.streams.makeRoomFor(live.streamUrl);
    }
    for (;;) {
      const url = await this.addressOf(channel, program);
      if (url || !isWanted() || !this.streams.isStillCounted(live.streamUrl)) return url;
      await new Promise((resolve) => setTimeout(resolve, STREAM_RETRY_MS));
    }
  }

  async copy(channel: XtreamContentRow, program: EpgProgram): Promise<void> {
    await this.copies.copy(() => this.addressBesidePlayer(channel, program));
  }

  async download(channel: XtreamContentRow, program: EpgProgram): Promise<void> {
    const playlist = this.store.currentPlaylist();
    const [startTimestamp, stopTimestamp] = timesOf(program);
    if (!playlist || !(stopTimestamp > startTimestamp) || stopTimestamp > Date.now() / 1000) return;
    const days = getXtreamArchiveDays(channel);
    const { id: playlistId, serverUrl, userAgent, referrer: referer, origin } = playlist;
    await this.downloads.start(
      {
        ...{ playlistId, xtreamId: channel.xtream_id, playlistType: 'xtream', serverUrl },
        ...{ title: program.title, posterUrl: channel.poster_url || undefined },
        catchup: {
          ...{ channelName: channel.title, startTimestamp, stopTimestamp },
          ...(days > 0 && { expiresAt: Math.floor(startTimestamp + days * DAY_SECONDS) }),
        },
        headers: { userAgent: userAgent || VLC_USER_AGENT, referer, origin },
      },
      () => this.addressBesidePlayer(channel, program),
    );
  }

  private async isKnown(): Promise<boolean> {
    const account = await this.store.getStreamCredentials();
    return !!account && this.urls.isCatchupKnown(this.store.playlistId() ?? '', account);
  }

  /** Tries no streams out that would disturb what plays. */
  private async addressBesidePlayer(channel: XtreamContentRow, program: EpgProgram): Promise<string | null> {
    const live = await this.store.getLivePlayback(channel);
    const isAlone = this.accounts.accountOf(live?.streamUrl ?? '') !== undefined;
    return isAlone && !(await this.isKnown()) ? null : this.addressOf(channel, program);
  }

  private async addressOf(channel: XtreamContentRow, program: EpgProgram): Promise<string | null> {
    const account = await this.store.getStreamCredentials();
    const playlistId = this.store.playlistId();
    const [start, stop] = timesOf(program);
    if (!account || !playlistId || !(stop > start)) return null;
    return this.urls.resolveCatchupUrl(
      playlistId,
      account,
      channel.xtream_id,
      start,
      stop,
      account.serverTimezone,
    );
  }
}

/** In epoch seconds. */
function timesOf(program: EpgProgram): [number, number] {
  return [Math.floor(programStartMs(program) / 1000), Math.floor(programStopMs(program) / 1000)];
}
