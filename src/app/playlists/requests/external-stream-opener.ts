import { InjectionToken } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import type { ExternalPlayerLaunchPayload } from '~/core/data/data.service';

/** Opens a stream in mpv or VLC by means of `open`, once there is room for it; with another address if its own has expired. */
export type ExternalStreamOpener = (
  player: ExternalPlayerSession['player'],
  stream: ExternalPlayerLaunchPayload,
  open: (freshUrl?: string) => Promise<ExternalPlayerSession>,
) => Promise<ExternalPlayerSession>;

export const EXTERNAL_STREAM_OPENER = new InjectionToken<ExternalStreamOpener>('EXTERNAL_STREAM_OPENER', {
  factory: () => (_player, _stream, open) => open(),
});
