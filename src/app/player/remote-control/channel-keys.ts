import { DestroyRef, inject } from '@angular/core';
import type { ChannelChange } from '~common/bridge/bridge-records';
import { hasOpenSurface, isTextField } from '~/core/dom/page-state';
import { TvRuntimeService } from '~/tv/tv-runtime.service';

/** Some remotes of TVs send their channel keys as those that turn pages. To be called where a live page may inject. */
export function followChannelKeys(step: (direction: ChannelChange['direction']) => void): void {
  if (!inject(TvRuntimeService).isTvPlatform()) return;
  const onKey = (event: KeyboardEvent): void => {
    const direction = ({ PageUp: 'up', PageDown: 'down' } as const)[event.key];
    if (!direction || event.defaultPrevented || isTextField(event.target) || hasOpenSurface()) return;
    event.preventDefault();
    step(direction);
  };
  // After everything on the page: the full guide turns its days with them.
  window.addEventListener('keydown', onKey);
  inject(DestroyRef).onDestroy(() => window.removeEventListener('keydown', onKey));
}
