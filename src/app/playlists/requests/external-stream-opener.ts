import { InjectionToken } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';

/** Opens a stream in mpv or VLC by means of `open`, once there is room for it. */
export type ExternalStreamOpener = (
  player: ExternalPlayerSession['player'],
  streamUrl: string,
  open: () => Promise<ExternalPlayerSession>,
) => Promise<ExternalPlayerSession>;

export const EXTERNAL_STREAM_OPENER = new InjectionToken<ExternalStreamOpener>('EXTERNAL_STREAM_OPENER', {
  factory: () => (_player, _streamUrl, open) => open(),
});
