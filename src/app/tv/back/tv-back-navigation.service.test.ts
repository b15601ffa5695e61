/*
 * Runs the back service against real key events in the DOM, with a plain object for the router and
 * a mock for closing the window. Each test calls start first, since creating the service is what
 * adds its listeners, and then presses the key. The outcome is read from two sides: whether the
 * press was cancelled, and which mock was called.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { NEVER } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SettingsStore } from '~/core/settings/settings.store';
import { TV_USER_AGENT } from '../tv-runtime.service';
import { TvBackNavigationService } from './tv-back-navigation.service';
import { standInHost } from '../../../testing/desktop-host';

const LG = 'Mozilla/5.0 (Web0S; Linux/SmartTV)';
const router = { url: '', navigateByUrl: vi.fn(), events: NEVER };
const closeWindow = vi.fn();

function start(url: string, userAgent = LG): void {
  router.url = url;
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: TV_USER_AGENT, useValue: userAgent },
      { provide: Router, useValue: router },
      { provide: SettingsStore, useValue: { showDashboard: signal(true) } },
    ],
  });
  // Nothing else asks for the service, and without an instance no listener would hear the key.
  TestBed.inject(TvBackNavigationService);
}

/** Presses the back key of an LG remote; true when somebody acted on it. */
function pressBack(target: Element = document.body, options: KeyboardEventInit = {}): boolean {
  const press = { key: 'GoBack', keyCode: 461, bubbles: true, cancelable: true, ...options };
  // dispatchEvent returns false once a listener has called preventDefault, which works only
  // because the press is cancelable.
  return !target.dispatchEvent(new KeyboardEvent('keydown', press));
}

function place(html: string): HTMLElement {
  const place = document.body.appendChild(document.createElement('main'));
  place.innerHTML = html;
  return place.firstElementChild as HTMLElement;
}

const exitDialog = (): Element | null => document.querySelector('app-navigation-back-exit-dialog');

beforeEach(() => {
  // The service looks for closeWindow on the desktop bridge before it tries what a TV set offers,
  // so leaving ends in this mock.
  standInHost({ closeWindow });
});
afterEach(() => {
  // Destroys the service, which aborts its listeners; otherwise the one from an earlier test would
  // answer the next press as well.
  TestBed.resetTestingModule();
  document.body.replaceChildren();
  vi.clearAllMocks();
});

describe('the back key of a remote', () => {
  it('leads one level up', () => {
    start('/workspace/xtreams/7/vod/12');
    expect(pressBack()).toBe(true);
    // No test puts a depth into the history state, so the way up goes through the router and not
    // through history.back.
    expect(router.navigateByUrl.mock.calls).toEqual([['/workspace/xtreams/7/vod']]);
  });

  it('closes first what Escape closes', () => {
    start('/workspace/sources');
    const player = place('<section></section>');
    // Only Escape is cancelled here, not the back key, so a true result shows that the answer to
    // the Escape was carried over to the original press.
    player.addEventListener('keydown', (event) => {
      if (event.key === 'Escape') event.preventDefault();
    });
    expect(pressBack(player)).toBe(true);
    expect(router.navigateByUrl).not.toHaveBeenCalled();
  });

  it('stays on the page when it closed a dialog, even one that said nothing about the key', () => {
    start('/workspace/sources');
    const dialog = place('<div role="dialog"></div>');
    // The role goes without the event being cancelled. The service noted the open dialog in the
    // capture phase, before this listener ran, and so still knows that the press was used up.
    dialog.addEventListener(
      'keydown',
      ({ key }) => void (key === 'Escape' && dialog.removeAttribute('role')),
    );
    expect(pressBack(dialog)).toBe(false);
    expect(dialog.hasAttribute('role')).toBe(false);
    expect(router.navigateByUrl).not.toHaveBeenCalled();
  });

  // The last column stands for both the cancelled press and the one navigation. Repeats and
  // modifiers are turned down before any Escape is sent.
  it.each([
    ['pressed in a text field', '<input>', {}, true],
    ['pressed on a check box', '<input type="checkbox">', {}, true],
    ['held down', '<b></b>', { repeat: true }, false],
    ['pressed with Ctrl', '<b></b>', { ctrlKey: true }, false],
  ])('%s', (_how, html, options, leads) => {
    start('/workspace/sources');
    expect(pressBack(place(html), options)).toBe(leads);
    expect(router.navigateByUrl).toHaveBeenCalledTimes(leads ? 1 : 0);
  });

  it('asks on the first page whether to end the program', async () => {
    start('/workspace/dashboard');
    pressBack();
    await vi.waitFor(() => expect(exitDialog()).not.toBeNull());
    // Closing the dialog by key gives no true as its result, so the program must go on running.
    expect(pressBack(exitDialog()!)).toBe(true);
    await vi.waitFor(() => expect(exitDialog()).toBeNull());
    expect(closeWindow).not.toHaveBeenCalled();

    pressBack();
    // No translations are loaded, so the key itself appears as the text.
    await vi.waitFor(() => expect(exitDialog()?.textContent).toContain('EXIT_APP.CONFIRM'));
    exitDialog()!.querySelector<HTMLButtonElement>('.exit')!.click();
    await vi.waitFor(() => expect(closeWindow).toHaveBeenCalledOnce());
    expect(router.navigateByUrl).not.toHaveBeenCalled();
  });
});

it('leaves Escape alone in an ordinary browser', () => {
  start('/workspace/sources', 'Mozilla/5.0 (X11; Linux x86_64)');
  // Off a TV the constructor returns before it adds a listener, so even a plain Escape stays
  // uncancelled.
  expect(pressBack(document.body, { key: 'Escape', keyCode: 27 })).toBe(false);
  expect(router.navigateByUrl).not.toHaveBeenCalled();
});
