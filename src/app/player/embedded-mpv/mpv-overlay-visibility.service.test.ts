/*
 * Opens real dialogs and overlays and checks that the service notices them come and go. Those
 * changes reach it through a mutation observer, so the tests wait for them; surfaces counted by
 * hand change at once and are checked directly.
 */
import { Overlay } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { MpvOverlayVisibilityService } from './mpv-overlay-visibility.service';

@Component({ template: '' })
class EmptyComponent {}

describe('MpvOverlayVisibilityService', () => {
  let service: MpvOverlayVisibilityService;
  const expectActive = (active: boolean): Promise<void> =>
    vi.waitFor(() => expect(service.overlayActive()).toBe(active));

  beforeEach(() => {
    service = TestBed.inject(MpvOverlayVisibilityService);
    expect(service.overlayActive()).toBe(false);
  });

  it('notices dialogs with and without a backdrop', async () => {
    // Without a backdrop, only the list of open dialogs gives the dialog away.
    for (const hasBackdrop of [true, false]) {
      const dialog = TestBed.inject(MatDialog).open(EmptyComponent, { hasBackdrop });
      await expectActive(true);
      dialog.close();
      await expectActive(false);
    }
  });

  it('notices menus by their backdrop, and no tooltips', async () => {
    const overlays = TestBed.inject(Overlay);
    const [tooltip, menu] = [overlays.create(), overlays.create({ hasBackdrop: true })];
    tooltip.attach(new ComponentPortal(EmptyComponent));
    // Mutation observers report in a microtask. Without this pause the check would pass before the
    // service had looked at the tooltip.
    await Promise.resolve();
    expect(service.overlayActive()).toBe(false);
    menu.attach(new ComponentPortal(EmptyComponent));
    await expectActive(true);
    menu.dispose();
    await expectActive(false);
  });

  it('counts other surfaces, each once', () => {
    const releases = [service.acquireExternalModalSurface(), service.acquireExternalModalSurface()];
    releases[0]();
    // The second call must change nothing: counted twice, it would bring 2 down to 0 while the
    // other surface is still held.
    releases[0]();
    expect(service.overlayActive()).toBe(true);
    releases[1]();
    expect(service.overlayActive()).toBe(false);
  });
});
