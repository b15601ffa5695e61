import type { Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackContentInfo } from '~common/players/player-records';
import type { PlaybackSessionKey } from '~/player/playback/playback-session-key';
import type { ShownTitle } from '../details/title-view.component';

export type PlaybackUse = 'play' | 'download';

/** A film as its page shows and plays it, whatever source it is from. */
export interface ShownFilm {
  /** Stays the same while details of the film are added. */
  readonly sessionKey: Signal<PlaybackSessionKey>;
  /** Names it for positions and downloads. Null for one without a number: nothing can be kept of it. */
  readonly contentInfo: Signal<PlaybackContentInfo | null>;
  readonly view: Signal<ShownTitle>;
  /** Where it is known before the film has played. */
  readonly durationSeconds?: Signal<number>;
  /** Absent where the page begins with what the list knew of the film, as the next two are. */
  readonly isLoading?: Signal<boolean>;
  readonly errorMessage?: Signal<string | undefined>;
  reload?(): void;
  /**
   * Null when there is no way to play it. Rejects with the portal's reason. A download with a `portalLink` has no
   * address yet.
   */
  getPlayback(use?: PlaybackUse): Promise<ResolvedPlayback | null>;
}
