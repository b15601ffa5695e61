import { InjectionToken, type Signal, type TemplateRef } from '@angular/core';

/** What the drawer of a fullscreen player gives the template that it shows. */
export interface FullscreenPanelContext {
  /** As typed into the drawer's search field. */
  readonly searchTerm: Signal<string>;
  readonly open: Signal<boolean>;
  /** Hides the drawer, as its own button does. */
  close(): void;
}

/** A page that lends its list to the drawer of a fullscreen player. */
export interface FullscreenChannelPanelHost {
  /** Absent while there is nothing to show; then there is no drawer. */
  readonly panelTemplate: Signal<TemplateRef<FullscreenPanelContext> | undefined>;
  readonly panelTitle?: Signal<string>;
  /** Absent: the drawer has a search field in place of the title. */
  readonly panelSearchEnabled?: Signal<boolean>;
  /** Absent: channels. */
  readonly panelKind?: 'channels' | 'episodes';
}

/** The nearest one around a player counts. */
export const FULLSCREEN_CHANNEL_PANEL = new InjectionToken<FullscreenChannelPanelHost>(
  'FULLSCREEN_CHANNEL_PANEL',
);
