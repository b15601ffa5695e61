import { InjectionToken } from '@angular/core';

/** Told while something covers the player that is embedded in the window. Returns the function that ends it. */
export const PLAYER_COVER = new InjectionToken<{ acquireExternalModalSurface(): () => void }>(
  'PLAYER_COVER',
  { factory: () => ({ acquireExternalModalSurface: () => () => undefined }) },
);
