import type { Type } from '@angular/core';
import type { PagePlayer } from '../diagnostics/playback-diagnostic';
import type { PlayerEngine } from './player-engine';

/** The players that can be chosen for the page. Each is loaded when it is first needed. */
export const PLAYER_ENGINES: Record<PagePlayer, () => Promise<Type<PlayerEngine>>> = {
  html5: () => import('./html-video/html-video-player.component').then((m) => m.HtmlVideoPlayerComponent),
  artplayer: () =>
    import('./second-framework/second-framework-player.component').then(
      (m) => m.SecondFrameworkPlayerComponent,
    ),
  'embedded-mpv': () =>
    import('./embedded-mpv/embedded-mpv-player.component').then((m) => m.EmbeddedMpvPlayerComponent),
  videojs: () => import('./framework/framework-player.component').then((m) => m.FrameworkPlayerComponent),
};
