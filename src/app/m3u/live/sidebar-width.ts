/*
 * Keeps the sidebar width for two kinds of view, each under its own storage key. The view picks
 * the key, and a change of key reads the width anew. `set` changes what is shown, `save` also
 * stores it.
 */
import { computed, linkedSignal, type Signal } from '@angular/core';
import { clampWidth, readPanelWidth, savePanelWidth, type WidthBounds } from '~/widgets/panels/panel-width';
import type { ChannelListView } from '../channels/channel-list-view';

const LIST = { storageKey: 'm3u-sidebar-width', defaultWidth: 460 };
const LIST_WITH_GROUPS = { storageKey: 'm3u-groups-sidebar-width', defaultWidth: 572 };

/** How wide the sidebar is, in pixels. With groups beside the channels it gets a width of its own. */
export class M3uSidebarWidth {
  readonly bounds: WidthBounds = { min: 200, max: 600 };
  private readonly kept = computed(() => (this.view() === 'groups' ? LIST_WITH_GROUPS : LIST));
  readonly storageKey = computed(() => this.kept().storageKey);
  /**
   * Takes the first width there is: the stored one of this view, the stored one of the plain
   * lists, the default. With 420 saved for the lists, the groups begin at 420, not at 572. Moving
   * between 'all' and 'recent' keeps the key, so an unsaved width stays.
   */
  private readonly width = linkedSignal(
    () =>
      readPanelWidth(this.storageKey(), this.bounds) ??
      readPanelWidth(LIST.storageKey, this.bounds) ??
      this.kept().defaultWidth,
  );
  readonly value = this.width.asReadonly();

  constructor(private readonly view: Signal<ChannelListView>) {}

  set(width: number): void {
    this.width.set(clampWidth(width, this.bounds));
  }

  save(width: number): void {
    this.set(width);
    // Stores the width after clamping, not the one passed in.
    savePanelWidth(this.storageKey(), this.width());
  }
}
