/*
 * Listens for keydown on the whole document and acts on three things: F11 and the zoom keys, which
 * go to the desktop bridge, and the help key, which opens the list of shortcuts. Listening begins
 * when the service is first injected and ends with its injector. Each key passes through onKey,
 * which prevents the browser's default just for keys that were taken, so a browser without the
 * bridge keeps its own full screen and zoom.
 */
import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { MatDialog, type MatDialogRef } from '@angular/material/dialog';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { isTextInputTarget } from '~/core/dom/page-state';
import { injectTranslator } from '~/core/locale/translator';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { isApplePlatform, isShortcutHelpKey, matchZoomShortcut } from './shortcut-keys';
import type { ShortcutsDialogData } from './workspace-keyboard-shortcuts-dialog.component';

/** The keys of the window itself, and the list of all shortcuts. Other keys are handled where they act. */
@Injectable()
export class KeyboardShortcutsService {
  private readonly document = inject(DOCUMENT);
  private readonly runtime = inject(RuntimeService);
  private readonly dialogs = inject(MatDialog);
  private readonly drawer = inject(ContextDrawerService);
  private readonly translate = injectTranslator();
  /**
   * Set exactly while the list is open, which keeps a second one from opening.
   */
  private dialog?: MatDialogRef<unknown>;

  constructor() {
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => listening.abort());
    // Aborting the signal removes the listener, so no reference to the arrow function is needed.
    this.document.addEventListener('keydown', (event) => this.onKey(event), { signal: listening.signal });
  }

  async openShortcutsDialog(): Promise<void> {
    const [{ buildShortcutGroups }, { WorkspaceKeyboardShortcutsDialogComponent }] = await Promise.all([
      import('./shortcut-groups'),
      import('./workspace-keyboard-shortcuts-dialog.component'),
    ]);
    // Checked after the loading, not before: two quick presses both wait for the imports, and the
    // second finds the dialog of the first. Nothing is awaited between here and the assignment.
    if (this.dialog) return;
    const isMac = isApplePlatform();
    const data: ShortcutsDialogData = {
      groups: buildShortcutGroups({
        isMac,
        isDesktopShell: this.runtime.isDesktopShell,
        translate: this.translate,
      }),
      platformIcon: isMac ? 'laptop_mac' : 'desktop_windows',
      platformLabelKey: `WORKSPACE.SHORTCUTS.PLATFORM.${isMac ? 'MAC' : 'OTHER'}`,
    };
    this.dialog = this.dialogs.open(WorkspaceKeyboardShortcutsDialogComponent, {
      data,
      width: 'min(960px, 94vw)',
      maxWidth: '94vw',
      panelClass: 'workspace-shortcuts-overlay',
      autoFocus: false,
    });
    this.dialog.afterClosed().subscribe(() => (this.dialog = undefined));
  }

  private onKey(event: KeyboardEvent): void {
    // Something nearer to the key has already handled it.
    if (event.defaultPrevented) return;
    // These two come before the check for text fields, since they type nothing and should work
    // there too. A question mark in a field is text.
    if (this.toggleFullScreen(event) || this.zoom(event)) event.preventDefault();
    else if (!isTextInputTarget(event) && isShortcutHelpKey(event) && !this.drawer.isOpen()) {
      event.preventDefault();
      void this.openShortcutsDialog();
    }
  }

  /** Not while a player fills the screen; the key ends that. */
  private toggleFullScreen({ key, repeat, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
    // Repeats are refused, or holding F11 would switch the window back and forth.
    if (key !== 'F11' || repeat || ctrlKey || metaKey || altKey || shiftKey) return false;
    const bridge = desktopBridge();
    if (this.document.fullscreenElement || !bridge) return false;
    // A failure is swallowed, and the key still counts as taken.
    void bridge.toggleFullScreenWindow().catch(() => undefined);
    return true;
  }

  private zoom(event: KeyboardEvent): boolean {
    const direction = matchZoomShortcut(event, { isMac: this.runtime.isMacOS });
    // Undefined without a bridge. The function is called apart from the bridge, so it must not
    // rely on this.
    const zoom = desktopBridge()?.adjustZoomLevel;
    if (!direction || !zoom) return false;
    void zoom(direction).catch(() => undefined);
    return true;
  }
}
