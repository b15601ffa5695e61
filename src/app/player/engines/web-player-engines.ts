import type { Type } from '@angular/core';
import type { InlinePlayerTarget } from '../diagnostics/playback-diagnostic';
import type { WebPlayerEngine } from './web-player-engine';

/** The players that can be chosen for the page. Each is loaded when it is first needed. */
export const WEB_PLAYER_ENGINES: Record<InlinePlayerTarget, () => Promise<Type<WebPlayerEngine>>> = {
  html5: () => import('./html-video/html-video-player.component').then((m) => m.HtmlVideoPlayerComponent),
  artplayer: () =>
    import('./second-framework/second-framework-player.component').then(
      (m) => m.SecondFrameworkPlayerComponent,
    ),
  videojs: () => import('./framework/framework-player.component').then((m) => m.FrameworkPlayerComponent),
};
