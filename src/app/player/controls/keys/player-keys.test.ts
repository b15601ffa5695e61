/*
 * Sends real keydown events through the page and reads from a log what they did to fake players,
 * first for the keyboard, then for a remote control. A key counts as taken when its default was
 * prevented; the tests check this as well as the log, because an untaken key must stay free for
 * others. Log and page are emptied before each test, and listeners are detached after it.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { RemoteKeyAction, RemoteKeysService } from '~/tv/remote-keys.service';
import { PlayerRemoteKeys, type PlayerRemoteKeyHandlers } from './player-remote-keys';
import { PlayerShortcuts, type PlayerShortcutHandlers } from './player-shortcuts';

/**
 * True when somebody took the key: dispatchEvent returns false once the default is prevented,
 * which works only for cancelable events. The event has to bubble to reach the listener on the
 * document.
 */
function press(key: string, target: Element = document.body, more: KeyboardEventInit = {}): boolean {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
  return !target.dispatchEvent(event);
}

function add(markup: string): HTMLElement {
  document.body.insertAdjacentHTML('beforeend', markup);
  return document.body.lastElementChild as HTMLElement;
}

/** Notes what keys do to it; `able` says whether it can do anything. */
function createPlayer(name: string, log: string[]) {
  // Two different switches: without `able` the player still owns the keys but can do nothing with
  // them, without `available` it gives them up to another player.
  const player = { able: true, available: true, host: add('<div></div>') };
  // Missing amounts are left out, so the entries read "a play" or "a seek -5".
  const note =
    (action: string) =>
    (amount?: number): void =>
      void log.push([name, action, amount].filter(Boolean).join(' '));
  const handlers: PlayerShortcutHandlers & PlayerRemoteKeyHandlers = {
    isAvailable: () => player.available,
    enabled: () => true,
    hostElement: () => player.host,
    canTogglePaused: () => player.able,
    canSeek: () => player.able,
    canAdjustVolume: () => player.able,
    canToggleFullscreen: () => player.able,
    togglePaused: note('play'),
    seekBy: note('seek'),
    adjustVolume: note('volume'),
    toggleFullscreen: note('fullscreen'),
    toggleMute: note('mute'),
    // Logs the same words as closeMenus, so an entry "a closed" doesn't tell which of the two ran.
    onEscape: () => {
      if (player.able) log.push(`${name} closed`);
      return player.able;
    },
    anyMenuOpen: () => player.able,
    closeMenus: note('closed'),
    toggleSettings: note('settings'),
    canSkip: () => player.able,
    skipBy: note('skip'),
  };
  return { player, handlers };
}

let log: string[];
beforeEach(() => {
  log = [];
  document.body.replaceChildren();
});

describe('keyboard shortcuts', () => {
  const attached: PlayerShortcuts[] = [];
  function attach(name: string) {
    const shortcuts = new PlayerShortcuts();
    const created = createPlayer(name, log);
    shortcuts.attach(created.handlers);
    attached.push(shortcuts);
    return { shortcuts, ...created };
  }
  // The listeners sit on the document and would outlive the emptied body. splice(0) empties the
  // list while handing over its entries.
  afterEach(() => attached.splice(0).forEach((shortcuts) => shortcuts.detach()));

  it.each([
    [' ', 'a play'],
    ['K', 'a play'],
    ['F', 'a fullscreen'],
    ['m', 'a mute'],
    ['ArrowLeft', 'a seek -5'],
    ['ArrowRight', 'a seek 5'],
    ['ArrowUp', 'a volume 0.05'],
    ['ArrowDown', 'a volume -0.05'],
    ['Escape', 'a closed'],
  ])('%j does "%s", and is left to others when the player can not', (key, action) => {
    const { player } = attach('a');
    expect(press(key)).toBe(true);
    expect(log).toEqual([action]);
    player.able = false;
    expect(press(key)).toBe(false);
    expect(log).toEqual([action]);
  });

  // Text fields, editable text and menu items keep all the tried keys. A button or a slider keeps
  // space and the arrows but leaves the letters to the player. Escape gets through everywhere.
  it.each([
    ['<input>', []],
    ['<p contenteditable="true">x</p>', []],
    ['<b role="menuitemradio">x</b>', []],
    ['<button>x</button>', ['k', 'f', 'm']],
    ['<input type="range">', ['k', 'f', 'm']],
  ])('on %s only %j are free, and Escape', (markup, free) => {
    attach('a');
    const target = add(markup);
    const keys = ['k', 'f', 'm', ' ', 'ArrowUp', 'ArrowRight'];
    expect(keys.filter((key) => press(key, target))).toEqual(free);
    expect(press('Escape', target)).toBe(true);
  });

  it('leaves keys with modifiers, handled keys and those of a covered player', () => {
    const { player } = attach('a');
    expect(press('f', document.body, { ctrlKey: true })).toBe(false);
    const taker = add('<div></div>');
    // Runs before the listener on the document, since the event bubbles up from this element; the
    // player then finds the key already handled.
    taker.addEventListener('keydown', (event) => event.preventDefault());
    press('k', taker);
    player.host.toggleAttribute('data-player-shortcuts-suspended');
    expect(press('Escape')).toBe(false);
    expect(log).toEqual([]);
  });

  it('belong to one of several players', () => {
    const players = ['a', 'b', 'c'].map(attach);
    const pressed = (): string | undefined => {
      press('k');
      return log.at(-1);
    };
    // The first player added owns the keys until another one is activated.
    expect(pressed()).toBe('a play');
    players[1].shortcuts.activate();
    expect(pressed()).toBe('b play');
    players[1].player.available = false;
    // The owner is unavailable, so the newest available player takes over, which is c and not a.
    expect(pressed()).toBe('c play');
    players[1].player.available = true;
    // Coming back doesn't win the keys again: c stays the owner as long as it is available.
    expect(pressed()).toBe('c play');
    players[2].shortcuts.detach();
    // When the owner leaves, the last added of those that remain follows.
    expect(pressed()).toBe('b play');
    // Five presses gave five entries, so no key reached two players.
    expect(log).toHaveLength(5);
  });
});

describe('keys of a remote control', () => {
  // Takes the key's name for the action itself, so that press('ok') stands for the OK button.
  const service = { normalize: ({ key }: KeyboardEvent) => key as RemoteKeyAction };
  const keys = new PlayerRemoteKeys(service as RemoteKeysService);
  afterEach(() => keys.detach());

  it.each([
    ['ok', 'a play'],
    ['playpause', 'a play'],
    ['left', 'a seek -5'],
    ['down', 'a volume -0.05'],
    ['rewind', 'a skip -10'],
    ['forward', 'a skip 10'],
    ['menu', 'a settings'],
    ['back', 'a closed'],
  ])('%s does "%s"', (key, action) => {
    const { player, handlers } = createPlayer('a', log);
    keys.attach(handlers);
    expect(press(key)).toBe(true);
    expect(log).toEqual([action]);
    player.able = false;
    // Only the settings open whatever the player can do; the other keys are left to others.
    expect(press(key)).toBe(key === 'menu');
  });

  // OK has to work the focused button and left has to move the slider, so the player leaves these
  // alone. Keys that mean nothing to such controls, like playpause and forward, still reach it.
  it('leaves OK to a focused control, and to a field all but its own keys', () => {
    keys.attach(createPlayer('a', log).handlers);
    const button = add('<button>x</button>');
    expect(press('ok', button)).toBe(false);
    expect(press('playpause', button)).toBe(true);
    const slider = add('<input type="range">');
    expect(press('left', slider)).toBe(false);
    expect(press('forward', slider)).toBe(true);
  });
});
