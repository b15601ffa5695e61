/*
 * Keeps whether the full guide is open and offers it as an action in the workspace header. Opening
 * notes the focused element and sets the guide's scope from the list beside the player; after
 * closing, the focus is given back once the page has rendered. The guide also closes by itself
 * when the player goes fullscreen, the playlist changes or the guide can no longer be opened. The
 * folded state of the dock is separate and is stored as a preference.
 */
import {
  afterRenderEffect,
  computed,
  DestroyRef,
  inject,
  linkedSignal,
  signal,
  type Signal,
} from '@angular/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { hasOpenSurface } from '~/core/dom/page-state';
import { readGuideDockCollapsed, writeGuideDockCollapsed } from '~/epg/guide/guide-preferences';
import {
  type HeaderAction,
  WorkspaceHeaderContextService,
} from '~/navigation/workspace-header-context.service';
import type { ChannelListView } from '../channels/channel-list-view';
import { isLivePlayerFullscreen } from './channel-switch';
import { M3uWatchedChannel } from './watched-channel';
import { M3uEpgGuideSource } from './m3u-epg-guide-source';

const LABEL = 'EPG.GUIDE.TITLE';

/** What the list beside the player shows. */
interface ShownList {
  /**
   * Passed as signals, so `open` reads what the list shows at that moment and not what it showed
   * at construction.
   */
  view: Signal<ChannelListView>;
  group: Signal<string | undefined>;
}

/** Whether the full guide stands in the place of list and programmes. To be made where the live page is. */
export class M3uFullGuide {
  private readonly live = inject(M3uWatchedChannel);
  private readonly source = inject(M3uEpgGuideSource);
  private readonly supportsEpg = inject(RuntimeService).supportsEpg;

  /**
   * Without a place the empty string matches neither entry, so the guide can't be opened.
   */
  readonly canOpen = computed(
    () => this.supportsEpg && ['inline', 'external'].includes(this.live.place() ?? ''),
  );
  /**
   * Falls back to closed whenever one of the two source values changes; `open` sets it to true
   * only until then.
   */
  private readonly isShown = linkedSignal({
    source: () => [this.canOpen(), this.live.playlistId()],
    computation: () => false,
  });
  readonly isOpen = this.isShown.asReadonly();
  private readonly isDockFolded = signal(readGuideDockCollapsed());
  readonly isDockCollapsed = this.isDockFolded.asReadonly();
  /** What had the focus when the guide was opened. */
  private opener: Element | null = null;

  constructor(private readonly list: ShownList) {
    // Without guide support there is no header action and no listener, and `canOpen` stays false.
    if (!this.supportsEpg) return;
    // Runs after rendering, because the button that is to get the focus may only then be back in
    // the page. The first run finds no opener and does nothing.
    afterRenderEffect({ write: () => !this.isOpen() && this.returnFocus() });
    const header = inject(WorkspaceHeaderContextService);
    const action: HeaderAction = {
      id: 'm3u-epg-guide',
      icon: 'grid_view',
      tooltipKey: LABEL,
      ariaLabelKey: LABEL,
      active: this.isOpen,
      disabled: () => !this.canOpen(),
      palette: {
        descriptionKey: 'WORKSPACE.SHELL.COMMANDS.OPEN_EPG_GUIDE_DESCRIPTION',
        keywords: ['epg', 'guide', 'schedule'],
        priority: 10,
      },
      run: () => this.toggle(),
    };
    header.setAction(action);
    const onFullscreen = (): void => {
      if (isLivePlayerFullscreen()) this.close();
    };
    document.addEventListener('fullscreenchange', onFullscreen);
    // The document outlives the live page, so listener and action have to be removed with it.
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('fullscreenchange', onFullscreen);
      header.clearAction(action.id);
    });
  }

  open(): void {
    if (this.isOpen() || !this.canOpen() || document.fullscreenElement || hasOpenSurface()) return;
    // Has to be read before the guide is shown, since the focused button may go away with the
    // panel.
    this.opener = document.activeElement;
    this.source.applyInitialScope(this.list.view(), this.list.group());
    this.isShown.set(true);
  }

  close(): void {
    this.isShown.set(false);
  }

  /** The panel below the player goes while the guide is open, and comes back with another button for it. */
  private returnFocus(): void {
    const { opener } = this;
    // Cleared before the checks, so each opening gives the focus back at most once.
    this.opener = null;
    // Focus falls to the body when its element is removed. If it is anywhere else, the user has
    // moved on and it stays there.
    if (!opener || document.activeElement !== document.body) return;
    const next = opener.isConnected ? opener : document.querySelector('app-live-guide-panel .open-guide');
    if (next instanceof HTMLElement) next.focus({ preventScroll: true });
  }

  toggle(): void {
    if (this.isOpen()) this.close();
    else this.open();
  }

  collapseDock(isCollapsed: boolean): void {
    // The signal updates the view now, the written preference sets its start value next time.
    this.isDockFolded.set(isCollapsed);
    writeGuideDockCollapsed(isCollapsed);
  }
}
