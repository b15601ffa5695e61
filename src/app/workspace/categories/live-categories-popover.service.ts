/*
 * Opens the categories of a live page in an overlay attached to the button that asked for them,
 * with at most one open at a time. The state is held in shown, which pairs the overlay with its
 * button: open sets it and close clears it. The ways out all lead to close, be it the backdrop,
 * Escape, the closed output, a navigation, a change of the sidebar state or the end of the
 * service.
 */
import { BreakpointObserver } from '@angular/cdk/layout';
import {
  createFlexibleConnectedPositionStrategy,
  createOverlayRef,
  createRepositionScrollStrategy,
  type OverlayRef,
} from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import { DestroyRef, effect, inject, Injectable, Injector, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { ContextDrawerService, NARROW_WINDOW } from '~/navigation/context-drawer.service';
import type { LiveCategoriesPopover } from '~/navigation/live-panels/live-panels-controller';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { LiveCategoriesPopoverComponent } from './live-categories-popover.component';

const HIGHEST_PX = 480;
const WINDOW_MARGIN_PX = 8;
const ORIGIN_DISTANCE_PX = 6;

/** Shows the categories at a button of a live page. */
@Injectable()
export class LiveCategoriesPopoverService implements LiveCategoriesPopover {
  /** That of the frame: the categories need its services. */
  private readonly injector = inject(Injector);
  private readonly windowSize = inject(BreakpointObserver);
  private readonly liveSidebar = inject(LiveSidebarStateService);
  private readonly drawer = inject(ContextDrawerService);
  private shown?: { overlay: OverlayRef; origin: HTMLElement };

  constructor() {
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (event instanceof NavigationStart) this.close();
      });
    effect(() => {
      // Read just so that the effect depends on it. close runs untracked, so that nothing read
      // while the focus moves becomes a further trigger.
      this.liveSidebar.stateOf('portal')();
      untracked(() => this.close());
    });
    inject(DestroyRef).onDestroy(() => this.close());
  }

  open(origin: HTMLElement): void {
    // Compared before close clears shown. The same button pressed again thus only closes the
    // popover, while another button moves it there.
    const isOpenHere = this.shown?.origin === origin;
    this.close();
    if (isOpenHere) return;

    // Positions are tried in order, below the button and then above it. A window 400 px high
    // limits the height to 400 - 2 * 8 = 384 px; from 496 px on the limit stays at 480.
    const overlay = createOverlayRef(this.injector, {
      hasBackdrop: true,
      backdropClass: 'cdk-overlay-transparent-backdrop',
      panelClass: 'workspace-live-categories-popover-pane',
      maxHeight: Math.min(HIGHEST_PX, window.innerHeight - 2 * WINDOW_MARGIN_PX),
      scrollStrategy: createRepositionScrollStrategy(this.injector),
      positionStrategy: createFlexibleConnectedPositionStrategy(this.injector, origin)
        .withFlexibleDimensions()
        .withGrowAfterOpen()
        .withPush()
        .withViewportMargin(WINDOW_MARGIN_PX)
        .withPositions([
          {
            originX: 'start',
            originY: 'bottom',
            overlayX: 'start',
            overlayY: 'top',
            offsetY: ORIGIN_DISTANCE_PX,
          },
          {
            originX: 'start',
            originY: 'top',
            overlayX: 'start',
            overlayY: 'bottom',
            offsetY: -ORIGIN_DISTANCE_PX,
          },
        ]),
    });
    this.shown = { overlay, origin };
    origin.setAttribute('aria-expanded', 'true');
    const popover = overlay.attach(new ComponentPortal(LiveCategoriesPopoverComponent, null, this.injector));
    popover.instance.closed.subscribe(() => this.close());
    overlay.backdropClick().subscribe(() => this.close());
    overlay.keydownEvents().subscribe((event) => {
      // An Escape that something inside the popover has already handled leaves it open.
      if (event.key !== 'Escape' || event.defaultPrevented) return;
      event.preventDefault();
      this.close();
    });
  }

  showCategoriesPanel(): void {
    this.close();
    this.liveSidebar.showCategories('portal');
    if (this.windowSize.isMatched(NARROW_WINDOW)) this.drawer.open();
  }

  close(): void {
    if (!this.shown) return;
    const { overlay, origin } = this.shown;
    // Cleared before the overlay goes, so that a call of close set off by the disposal or the
    // focus finds nothing left to do.
    this.shown = undefined;
    origin.setAttribute('aria-expanded', 'false');
    overlay.dispose();
    // The button may have left the document after a navigation, or lie in an inert part, where it
    // can't take the focus.
    if (origin.isConnected && !origin.closest('[inert]')) origin.focus();
  }
}
