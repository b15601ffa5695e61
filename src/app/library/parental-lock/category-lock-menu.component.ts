/*
 * Shows a one-item Material menu at the pointer and emits the lock state the user asks for. `open`
 * puts the state and the position into signals, from which the template places an empty anchor
 * element and picks icon and label. The component changes no lock itself; whoever listens to
 * `toggleRequested` has to remember which category the menu was opened for.
 */
import { Component, computed, input, output, signal, viewChild } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';

/** The context menu of a category: locks it, or unlocks it. */
@Component({
  selector: 'app-category-lock-menu',
  template: `
    <span
      class="anchor"
      aria-hidden="true"
      [style.left.px]="position().x"
      [style.top.px]="position().y"
      [matMenuTriggerFor]="menu"
    ></span>
    <mat-menu #menu>
      <button mat-menu-item (click)="toggleRequested.emit(!isLocked())">
        <mat-icon>{{ isLocked() ? 'lock_open' : 'lock' }}</mat-icon>
        <span>{{ labelKey() | translate }}</span>
      </button>
    </mat-menu>
  `,
  styleUrl: './category-lock-menu.component.scss',
  imports: [MatIcon, MatMenu, MatMenuItem, MatMenuTrigger, TranslatePipe],
})
export class CategoryLockMenuComponent {
  readonly lockLabelKey = input('PARENTAL_LOCK.LOCK_CATEGORY');
  readonly unlockLabelKey = input('PARENTAL_LOCK.UNLOCK_CATEGORY');
  /** Whether the category is to be locked. */
  readonly toggleRequested = output<boolean>();

  private readonly trigger = viewChild.required(MatMenuTrigger);
  protected readonly position = signal({ x: 0, y: 0 });
  protected readonly isLocked = signal(false);
  protected readonly labelKey = computed(() =>
    this.isLocked() ? this.unlockLabelKey() : this.lockLabelKey(),
  );

  /** Opens at the pointer, for a category that is locked or not. */
  open(event: MouseEvent, locked: boolean): void {
    // Keeps the browser's own context menu from appearing.
    event.preventDefault();
    event.stopPropagation();
    const trigger = this.trigger();
    // An open menu ignores `openMenu`, so one left from an earlier click must be closed before it
    // can appear at the new place.
    trigger.closeMenu();
    this.isLocked.set(locked);
    this.position.set({ x: event.clientX, y: event.clientY });
    // Deferred so that the anchor can be rendered at its new position first; the menu is placed
    // relative to it.
    setTimeout(() => trigger.openMenu());
  }
}
