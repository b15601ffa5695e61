/*
 * Turns a channel and a past programme into an address to play, combining the guide offset from
 * the settings with the time zone of the channel's account and leaving the rest to
 * buildCatchupUrl.
 */
import { inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { SettingsStore } from '~/core/settings/settings.store';
import { AccountConnections } from '../xtream/account-connections.service';
import { buildCatchupUrl } from './channel-catchup';

/** Finds past programmes of the channels of M3U lists. */
@Injectable({ providedIn: 'root' })
export class ChannelArchive {
  private readonly offsetMinutes = inject(SettingsStore).resolvedEpgOffsetMinutes;
  private readonly accounts = inject(AccountConnections);

  /** Null when the programme can't be played. */
  addressOf(channel: M3uChannel | null, program: EpgProgram): string | null {
    // Stays undefined without a channel or matching account.
    const timeZone = channel ? this.accounts.find(channel.url)?.timeZone : undefined;
    return buildCatchupUrl(channel, program, this.offsetMinutes(), { timeZone });
  }
}
