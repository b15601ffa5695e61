/*
 * Turns a channel and a programme into the address of the recording, for playing, copying or
 * downloading. Each way first gathers the account, the source and the channel's own address into
 * one description, which is null when one of them is lacking, and that null is passed on as "no
 * address". Playing may make room in the account by trying streams out, while copying and
 * downloading use the search that does not disturb what plays.
 */
import { inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import { VLC_USER_AGENT } from '~common/portals/stalker-box';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { SettingsStore } from '~/core/settings/settings.store';
import { ArchiveCopyService } from '~/epg/catchup/archive-copy.service';
import { ArchiveDownloadsService } from '~/epg/catchup/archive-downloads.service';
import { getXtreamArchiveDays } from '~/widgets/channels/xtream-catchup';
import { XtreamStore } from '../store/xtream.store';
import { type PastProgram, programSeconds, XtreamPastPrograms } from './past-programs.service';

const DAY_SECONDS = 86_400;

interface ArchiveSearch {
  /** The channel itself. */
  live: ResolvedPlayback;
  /** Called when streams have to be tried out of an account that would refuse them while the channel plays. */
  onSearch: () => void;
  /**
   * Asked after each try without an address. Once it says false the search ends with null instead
   * of waiting for the account's streams to be released.
   */
  isWanted: () => boolean;
}

/** Past programmes of the open source's channels. */
@Injectable()
export class XtreamArchive {
  private readonly store = inject(XtreamStore);
  private readonly pastPrograms = inject(XtreamPastPrograms);
  private readonly copies = inject(ArchiveCopyService);
  private readonly downloads = inject(ArchiveDownloadsService);
  private readonly offsetMinutes = inject(SettingsStore).resolvedEpgOffsetMinutes;

  /** The address of a programme. Null when the provider plays it in none of the known ways. */
  async find(
    channel: XtreamContentRow,
    program: EpgProgram,
    { live, ...search }: ArchiveSearch,
  ): Promise<string | null> {
    // The rest of the search options, onSearch and isWanted, go on untouched; only the channel's
    // address is needed here.
    const past = await this.describe(channel, program, live);
    return past && this.pastPrograms.find(past, search);
  }

  async copy(channel: XtreamContentRow, program: EpgProgram): Promise<void> {
    // The address is handed over as a function, so the copy service decides when the search runs.
    await this.copies.copy(() => this.addressBesidePlayer(channel, program), this.store.playlistId());
  }

  async download(channel: XtreamContentRow, program: EpgProgram): Promise<void> {
    const playlist = this.store.currentPlaylist();
    const [startTimestamp, stopTimestamp] = programSeconds(program, this.offsetMinutes());
    // Written as a negation so that times which are not numbers are refused too. A programme that
    // is still running is refused as well, because its recording has no end yet.
    if (!playlist || !(stopTimestamp > startTimestamp) || stopTimestamp > Date.now() / 1000) return;
    // The recording expires counted from its beginning: a start at 1700000000 with 7 days gives
    // 1700000000 + 7 * 86400 = 1700604800. With 0 days no expiry is passed at all.
    const days = getXtreamArchiveDays(channel);
    const { id: playlistId, serverUrl, userAgent, referrer: referer, origin } = playlist;
    await this.downloads.start(
      {
        playlistId,
        xtreamId: channel.xtream_id,
        playlistType: 'xtream',
        serverUrl,
        title: program.title,
        posterUrl: channel.poster_url || undefined,
        place: await this.store.placeOf(channel),
        catchup: {
          channelName: channel.title,
          startTimestamp,
          stopTimestamp,
          ...(days > 0 && { expiresAt: Math.floor(startTimestamp + days * DAY_SECONDS) }),
        },
        headers: { userAgent: userAgent || VLC_USER_AGENT, referer, origin },
      },
      () => this.addressBesidePlayer(channel, program),
    );
  }

  private async addressBesidePlayer(channel: XtreamContentRow, program: EpgProgram): Promise<string | null> {
    // The channel need not be the one that plays, so its live address is fetched anew.
    const past = await this.describe(channel, program, await this.store.getLivePlayback(channel));
    return past && this.pastPrograms.findBesidePlayer(past);
  }

  private async describe(
    { xtream_id: xtreamId }: XtreamContentRow,
    program: EpgProgram,
    live: ResolvedPlayback | null,
  ): Promise<PastProgram | null> {
    const account = await this.store.getStreamCredentials();
    const playlistId = this.store.playlistId();
    // An account without an open source, or a channel without a playback, gives null, and the
    // callers then search for nothing.
    return account && playlistId && live
      ? { playlistId, account, xtreamId, program, liveUrl: live.streamUrl }
      : null;
  }
}
