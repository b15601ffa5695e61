/*
 * Maps each page player's name to a loader for its component class. The imports are dynamic, so an
 * engine's code is fetched only when its loader is called, and for embedded mpv the host is asked
 * first which of two components fits.
 */
import type { Type } from '@angular/core';
import { desktopBridge } from '~/core/bridge/bridge-access';
import type { PagePlayer } from '../diagnostics/playback-diagnostic';
import type { PlayerEngine } from './player-engine';

/** The players that can be chosen for the page. Each is loaded when it is first needed. */
export const PLAYER_ENGINES: Record<PagePlayer, () => Promise<Type<PlayerEngine>>> = {
  html5: () => import('./html-video/html-video-player.component').then((m) => m.HtmlVideoPlayerComponent),
  artplayer: () =>
    import('./second-framework/second-framework-player.component').then(
      (m) => m.SecondFrameworkPlayerComponent,
    ),
  'embedded-mpv': async () => {
    const support = await desktopBridge()?.getEmbeddedMpvSupport();
    // The native window needs a supporting host whose engine is not frame-copy. Without a bridge
    // support is undefined, and the canvas component is taken.
    return support?.supported && support.engine !== 'frame-copy'
      ? (await import('./embedded-mpv/native-window-player.component')).NativeWindowPlayerComponent
      : (await import('./embedded-mpv/embedded-mpv-player.component')).EmbeddedMpvPlayerComponent;
  },
  videojs: () => import('./framework/framework-player.component').then((m) => m.FrameworkPlayerComponent),
};
