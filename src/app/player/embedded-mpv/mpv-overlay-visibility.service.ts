import { OverlayContainer } from '@angular/cdk/overlay';
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';

/**
 * Whether something covers the page. A video in a window of its own lies above the page and has to make room then.
 */
@Injectable({ providedIn: 'root' })
export class MpvOverlayVisibilityService {
  private readonly dialogs = inject(MatDialog);
  private readonly overlays = inject(OverlayContainer).getContainerElement();
  private readonly hasOverlay = signal(this.findOverlay());
  private readonly surfaces = signal(0);

  readonly overlayActive = computed(() => this.hasOverlay() || this.surfaces() > 0);

  constructor() {
    const changes = new MutationObserver(() => this.hasOverlay.set(this.findOverlay()));
    changes.observe(this.overlays, { childList: true, subtree: true });
    inject(DestroyRef).onDestroy(() => changes.disconnect());
  }

  /** For what covers the page without being a dialog or menu, until the returned function is called. */
  acquireExternalModalSurface(): () => void {
    let isHeld = true;
    this.surfaces.update((count) => count + 1);
    return () => {
      if (isHeld) this.surfaces.update((count) => count - 1);
      isHeld = false;
    };
  }

  private findOverlay(): boolean {
    return (
      this.dialogs.openDialogs.length > 0 || this.overlays.querySelector('.cdk-overlay-backdrop') !== null
    );
  }
}
