/*
 * Takes over mpv sessions that still record when their player goes, and holds them until the same
 * channel is played again or the recording ends. `keep` brings a session in, and `take` hands it
 * on to the next player without disposing of it. In between, updates from the host refresh the
 * stored session and end it when its recording is over. Each one is also entered with the account
 * streams, whose entry carries a way to end it.
 */
import { inject, Injectable } from '@angular/core';
import type { EmbeddedMpvSession } from '~common/players/player-records';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { NoticesService } from '~/core/dialogs/notices.service';
import { AccountStreams, type InlineStream } from '../../external/account-streams.service';
import type { PlaybackSessionKey } from '../../playback/playback-session-key';

interface Unwatched {
  session: EmbeddedMpvSession;
  stream: InlineStream;
}

/** Recordings whose player has gone. They go on, unseen and unheard, until their channel is watched again. */
@Injectable({ providedIn: 'root' })
export class UnwatchedRecordings {
  private readonly streams = inject(AccountStreams);
  private readonly notices = inject(NoticesService);
  private readonly unwatched = new Map<string, Unwatched>();

  constructor() {
    followHost('onEmbeddedMpvSessionUpdate', (session) => {
      const known = this.unwatched.get(session.id);
      if (!known) return;
      known.session = session;
      // Displacement counts only while the session reconnects; one that isn't reconnecting goes on
      // recording.
      const isDisplaced = session.reconnect && this.streams.isDisplaced(known.stream);
      if (!session.recording.active || isDisplaced) this.end(session.id);
    });
  }

  /** Goes on with the session of a player that goes, if it is recorded. False: it is to be ended. */
  keep(session: EmbeddedMpvSession, content: PlaybackSessionKey): boolean {
    const { id, streamUrl, recording } = session;
    if (!recording.active) return false;
    // `end` looks the session up by its id, so a late call does nothing once the session was taken
    // or has ended.
    const stream = { streamUrl, content, isUnwatched: true, end: () => this.end(id) };
    // Stored before anything is asked of the host, so that updates which follow find it.
    this.unwatched.set(id, { session, stream });
    this.streams.add(stream);
    this.send(askDesktopHost('setEmbeddedMpvVolume', id, 0));
    this.send(askDesktopHost('setEmbeddedMpvBounds', id, { width: 0, height: 0 }));
    // No player is left on which the user could resume it.
    if (session.status === 'paused') this.send(askDesktopHost('setEmbeddedMpvPaused', id, false));
    this.notices.show('DOWNLOADS.RECORDING_NOW', {
      action: 'DOWNLOADS.STOP_RECORDING',
      // Stops the recording only. The update that then reports it as inactive ends the session.
      onAction: () => this.send(askDesktopHost('stopEmbeddedMpvRecording', id)),
    });
    return true;
  }

  /** For the next player of the same channel. */
  take(content: PlaybackSessionKey): EmbeddedMpvSession | undefined {
    const known = [...this.unwatched.values()].find(({ stream }) => stream.content === content);
    // Without a key nothing is handed over, even if a session was kept without one.
    if (!known || !content) return undefined;
    // From here on the session belongs to the caller: its updates are ignored here, and nothing
    // here disposes of it.
    this.unwatched.delete(known.session.id);
    this.streams.remove(known.stream, false);
    return known.session;
  }

  private end(id: string): void {
    const known = this.unwatched.get(id);
    if (!known) return;
    // Removed first, so that a further call for the same id finds nothing and the session is
    // disposed of once.
    this.unwatched.delete(id);
    this.streams.remove(known.stream, true);
    this.send(askDesktopHost('disposeEmbeddedMpvSession', id));
  }

  private send(call: Promise<unknown>): void {
    // It may have ended by itself.
    call.catch(() => undefined);
  }
}
