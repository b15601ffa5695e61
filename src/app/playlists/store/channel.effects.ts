/*
 * Reacts to a chosen channel, a past programme or a return to live by preparing the stream and,
 * where the settings say so, launching an external player. A chosen channel first has its
 * programmes requested and its headers handed to the desktop host; the launch and the success
 * action follow once the host has answered. The archive and live paths reuse the channel that is
 * active in the store and go straight to the launch. The channel announced last is the one piece
 * of state kept here, so that its headers can be cleared when another takes its place.
 */
import { inject, Injectable } from '@angular/core';
import { Actions, createEffect, ofType } from '@ngrx/effects';
import { Store } from '@ngrx/store';
import { EMPTY, from, map, mergeMap, switchMap, tap } from 'rxjs';
import type { M3uChannel } from '~common/playlists/playlist';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { DataService, OPEN_MPV_PLAYER, OPEN_VLC_PLAYER } from '~/core/data/data.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgService } from '~/core/epg/epg.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { isDashUrl } from '~/core/text/stream-container';
import { ChannelArchive } from '../channels/channel-archive.service';
import { isRadioChannel } from '../channels/channel-kind';
import { buildExternalPlayerRequest, getChannelEpgId } from '../records/channel-requests';
import { ChannelActions, EpgActions } from './playlist.actions';
import { selectActiveChannel, selectActivePlaylist, selectCurrentEpgProgram } from './playlist.selectors';

/** What follows when a channel or a past programme is chosen. */
@Injectable()
export class ChannelEffects {
  private readonly logger = createLogger('ChannelEffects');
  private readonly actions = inject(Actions);
  private readonly store = inject(Store);
  private readonly settings = inject(SettingsStore);
  private readonly epg = inject(EpgService);
  private readonly data = inject(DataService);
  private readonly notices = inject(NoticesService);
  private readonly archive = inject(ChannelArchive);

  private readonly playlist = this.store.selectSignal(selectActivePlaylist);
  private readonly activeChannel = this.store.selectSignal(selectActiveChannel);
  private readonly currentProgram = this.store.selectSignal(selectCurrentEpgProgram);

  /** The channel whose headers the desktop host was told last. */
  private announced?: M3uChannel;

  readonly activateChannel = createEffect(() =>
    this.actions.pipe(
      ofType(ChannelActions.setActiveChannel, ChannelActions.resetActiveChannel),
      // The next choice ends what is left to do for this one.
      switchMap((action) => {
        if (action.type === ChannelActions.resetActiveChannel.type) {
          // Without a channel, this only clears the headers of the one announced before; no action
          // follows.
          void this.announceStream(undefined);
          return EMPTY;
        }
        const { channel, startPlayback } = action;
        const epgId = getChannelEpgId(channel);
        // Not awaited: the guide loads beside the stream and does not delay playback.
        if (epgId) this.epg.getChannelPrograms(epgId, this.playlist());
        // The player must not start before the host knows the headers, so the launch waits for
        // this promise. It does not reject, because setHeaders catches its errors, and a failed
        // announcement still leads to playback.
        return from(this.announceStream(channel)).pipe(
          map(() => {
            // With openStreamOnDoubleClick on, a choice without startPlayback makes the channel
            // active but launches nothing.
            if (startPlayback || !this.settings.openStreamOnDoubleClick()) {
              this.openExternally(channel, channel.url);
            }
            return ChannelActions.setActiveChannelSuccess({ channel });
          }),
        );
      }),
    ),
  );

  readonly playFromArchive = createEffect(() =>
    this.actions.pipe(
      ofType(EpgActions.setActiveEpgProgram),
      mergeMap(({ program }) => {
        const channel = this.activeChannel();
        // No address means that the programme cannot be played from the archive, which ends in the
        // notice below.
        const url = this.archive.addressOf(channel, program);
        if (channel && url) {
          this.openExternally(channel, url);
          return [EpgActions.setActivePlaybackUrl({ url, program })];
        }
        this.notices.show('EPG.TIMELINE.CATCHUP_FAILED', { duration: 4000, error: true });
        // The reset also clears the programme on now, which has not changed.
        const current = this.currentProgram();
        // The order matters: the reset comes first, then the programme read before it is put back.
        // With no current programme, only the reset is sent.
        return [
          EpgActions.resetActiveEpgProgram(),
          ...(current ? [EpgActions.setCurrentEpgProgram({ program: current })] : []),
        ];
      }),
    ),
  );

  readonly playLive = createEffect(
    () =>
      this.actions.pipe(
        ofType(EpgActions.returnToLivePlayback),
        tap(() => {
          // Uses the channel's own address, not the archive address that may have been playing.
          const channel = this.activeChannel();
          if (channel) this.openExternally(channel, channel.url);
        }),
      ),
    { dispatch: false },
  );

  /** The desktop host sends the channel's headers with its stream, until another one is chosen. */
  private async announceStream(channel: M3uChannel | undefined): Promise<void> {
    const before = this.announced;
    // Set before anything is awaited, so that a choice made in the meantime finds this channel as
    // the one to clear.
    this.announced = channel;
    // Going from /a to /b clears /a and then sets /b. When the address stays the same nothing is
    // cleared, since the call below overwrites its headers.
    if (before && before.url !== channel?.url) void this.setHeaders(before.url);
    if (channel) await this.setHeaders(channel.url, channel.http);
  }

  private async setHeaders(url: string, http?: M3uChannel['http']): Promise<void> {
    try {
      // Outside the desktop host there is no bridge and the call is skipped. Empty header values
      // become undefined, so a call without `http` clears both for this address.
      await desktopBridge()?.setUserAgent?.(
        http?.['user-agent'] || undefined,
        http?.referrer || undefined,
        url,
      );
    } catch (error) {
      this.logger.error('Failed to set the request headers of a stream:', error);
    }
  }

  /** Does nothing when the page plays the stream itself, as it always does with radio and DASH. */
  private openExternally(channel: M3uChannel, url: string): void {
    const player = this.settings.player();
    // The address tested is the one about to play, which for a past programme is not the channel's
    // own.
    if ((player !== 'mpv' && player !== 'vlc') || isRadioChannel(channel) || isDashUrl(url)) return;
    const request = buildExternalPlayerRequest(channel, url, this.playlist());
    if (!request) return;
    // The launch shows and logs its own failure.
    this.data
      .sendIpcEvent(player === 'mpv' ? OPEN_MPV_PLAYER : OPEN_VLC_PLAYER, request)
      .catch(() => undefined);
  }
}
