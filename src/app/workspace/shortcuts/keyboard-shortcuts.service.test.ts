/*
 * Sends real keydown events through the document and checks which of them the service takes, once
 * as in a browser and once with a fake desktop bridge. openPage() builds a new service for each
 * test, and the reset before it destroys the old one, whose listener goes with it. A fake
 * MatDialog records the data that the list of shortcuts would show, and the shared closed subject
 * plays the closing of the dialog.
 */
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { provideTranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { KeyboardShortcutsService } from './keyboard-shortcuts.service';
import type { ShortcutsDialogData } from './workspace-keyboard-shortcuts-dialog.component';
import { standInHost } from '../../../testing/desktop-host';

const bridge = {
  platform: 'linux',
  toggleFullScreenWindow: vi.fn(() => Promise.reject(new Error('gone'))),
  adjustZoomLevel: vi.fn(() => Promise.resolve()),
};
const closed = new Subject<void>();
const open = vi.fn((_component: unknown, _config: { data: ShortcutsDialogData }) => ({
  afterClosed: () => closed,
}));

/** Whether the program took the key. */
function press(key: string, more: KeyboardEventInit = {}, target: EventTarget = document.body): boolean {
  // dispatchEvent returns false once a listener has called preventDefault, which needs cancelable.
  // Without bubbles an event sent to a field would not reach the document.
  return !target.dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }),
  );
}

function openPage(): void {
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      KeyboardShortcutsService,
      provideTranslateService(),
      { provide: MatDialog, useValue: { open } },
    ],
  });
  // Nothing else asks for the service, and it starts to listen in its constructor.
  TestBed.inject(KeyboardShortcutsService);
}
beforeEach(openPage);

afterEach(() => {
  closed.next();
  vi.clearAllMocks();
  document.body.replaceChildren();
});

describe('in a browser', () => {
  it('leaves the keys of the window alone', () => {
    expect([press('F11'), press('=', { ctrlKey: true })]).toEqual([false, false]);
  });

  it('lists the shortcuts once, and not while somebody types or a drawer is open', async () => {
    const field = document.body.appendChild(document.createElement('input'));
    expect(press('?', {}, field)).toBe(false);
    TestBed.inject(ContextDrawerService).open();
    expect(press('?')).toBe(false);
    TestBed.inject(ContextDrawerService).close();
    expect(press('?')).toBe(true);
    // This press comes while the dialog's code may still be loading, and must not lead to a second
    // dialog.
    press('?');
    await vi.waitFor(() => expect(open).toHaveBeenCalled());
    expect(open).toHaveBeenCalledTimes(1);

    // Closing makes the service forget the dialog, so the next press opens one again.
    closed.next();
    press('?');
    await vi.waitFor(() => expect(open).toHaveBeenCalledTimes(2));
    const items = open.mock.lastCall?.[1].data.groups.flatMap((group) => group.items) ?? [];
    // Of the 25 shortcuts, 8 are marked as desktop only.
    expect(items).toHaveLength(17);
    // No translations are loaded, so the key of the text stands for the name of Ctrl.
    expect(items[1].chords).toMatchObject([
      { ariaLabel: 'WORKSPACE.SHORTCUTS.KEYS.CTRL + K', keys: [{ isModifier: true }, {}] },
    ]);
  });
});

it('in the desktop window full screen and zoom work from text fields too', async () => {
  // The bridge has to be there before openPage(), so that the services of the new page are made
  // with it.
  standInHost(bridge);
  openPage();
  const field = document.body.appendChild(document.createElement('input'));
  expect(press('F11', {}, field)).toBe(true);
  // A held key must not switch back and forth, so its repeats are left alone.
  expect(press('F11', { repeat: true })).toBe(false);
  expect(press('-', { ctrlKey: true }, field)).toBe(true);
  expect(bridge.toggleFullScreenWindow).toHaveBeenCalledTimes(1);
  expect(bridge.adjustZoomLevel).toHaveBeenCalledWith('out');

  await TestBed.inject(KeyboardShortcutsService).openShortcutsDialog();
  const items = open.mock.lastCall?.[1].data.groups.flatMap((group) => group.items);
  expect(items).toHaveLength(25);
});
