/*
 * Turns key presses of remote controls into a small set of actions, so that callers needn't know
 * the platform. A table of names is shared by all platforms, and a table of codes is chosen by
 * platform for what the names leave open. The service only adds the platform that
 * `TvRuntimeService` has detected to the plain function.
 */
import { inject, Injectable } from '@angular/core';
import { TvRuntimeService, type TvPlatform } from './tv-runtime.service';

export type RemoteKeyAction =
  'up' | 'down' | 'left' | 'right' | 'ok' | 'back' | 'playpause' | 'rewind' | 'forward' | 'menu';

/**
 * Partial, so that a lookup may give undefined and has to be handled.
 */
type KeyTable<K extends string | number> = Readonly<Partial<Record<K, RemoteKeyAction>>>;

const REMOTE_KEY_NAMES: KeyTable<string> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
  Enter: 'ok',
  Escape: 'back',
  MediaPlayPause: 'playpause',
  MediaPlay: 'playpause',
  MediaPause: 'playpause',
  MediaRewind: 'rewind',
  MediaFastForward: 'forward',
};

const BROWSER_KEY_CODES: KeyTable<number> = {
  13: 'ok',
  19: 'playpause',
  27: 'back',
  32: 'playpause',
  37: 'left',
  38: 'up',
  39: 'right',
  40: 'down',
  179: 'playpause',
  415: 'playpause',
};

const TIZEN_KEY_CODES: KeyTable<number> = {
  ...BROWSER_KEY_CODES,
  412: 'rewind',
  417: 'forward',
  457: 'menu',
  10009: 'back',
  10182: 'back',
  10252: 'playpause',
};

/**
 * Code 412 means something else here than in the table for `tizen`, so the two can't be merged.
 */
const WEBOS_KEY_CODES: KeyTable<number> = {
  ...BROWSER_KEY_CODES,
  412: 'menu',
  417: 'forward',
  461: 'back',
};

/**
 * The spread has to come first: the entry for 19 below replaces `playpause` by `up`.
 */
const ANDROID_TV_KEY_CODES: KeyTable<number> = {
  ...BROWSER_KEY_CODES,
  4: 'back',
  19: 'up',
  20: 'down',
  21: 'left',
  22: 'right',
  23: 'ok',
  82: 'menu',
  85: 'playpause',
  126: 'playpause',
  127: 'playpause',
  227: 'rewind',
  228: 'forward',
};

const KEY_CODES_BY_PLATFORM: Readonly<Record<TvPlatform, KeyTable<number>>> = {
  browser: BROWSER_KEY_CODES,
  tizen: TIZEN_KEY_CODES,
  webos: WEBOS_KEY_CODES,
  'android-tv': ANDROID_TV_KEY_CODES,
  'fire-tv': ANDROID_TV_KEY_CODES,
};

/** What a press means on a remote control. Its name counts first; the keys of a set's maker have only a code. */
export function normalizeRemoteKey(
  event: Pick<KeyboardEvent, 'key' | 'keyCode'>,
  platform: TvPlatform,
): RemoteKeyAction | null {
  // A known name hides the code: `Pause` isn't in the table of names, so 19 decides, while `Enter`
  // is `ok` even with code 0.
  return REMOTE_KEY_NAMES[event.key] ?? KEY_CODES_BY_PLATFORM[platform][event.keyCode] ?? null;
}

@Injectable({ providedIn: 'root' })
export class RemoteKeysService {
  readonly #tv = inject(TvRuntimeService);

  normalize(event: KeyboardEvent): RemoteKeyAction | null {
    return normalizeRemoteKey(event, this.#tv.platform());
  }
}
