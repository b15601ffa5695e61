import { afterNextRender, Component, DestroyRef, ElementRef, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { WindowState } from '~common/bridge/bridge-records';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';

/** The buttons of a window without a title bar. They stay above every dialog of the page. */
@Component({
  selector: 'app-window-controls',
  templateUrl: './window-controls.component.html',
  styleUrl: './window-controls.component.scss',
  host: { popover: 'manual', '[hidden]': 'state().isFullScreen' },
  imports: [TranslatePipe],
})
export class WindowControlsComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly state = signal<WindowState>({ isMaximized: false, isFullScreen: false });

  constructor() {
    const listening = new AbortController();
    followHost('onWindowStateChange', (state) => this.apply(state));
    inject(DestroyRef).onDestroy(() => listening.abort());
    void this.applyAnswer(askDesktopHost('getWindowState'));

    afterNextRender(() => this.rise());
    const onToggle = ({ target, newState }: ToggleEvent): void => {
      if (target !== this.host && newState === 'open') requestAnimationFrame(() => this.rise());
    };
    document.addEventListener('toggle', onToggle, { capture: true, signal: listening.signal });
  }

  protected minimize(): void {
    void askDesktopHost('minimizeWindow').catch(() => undefined);
  }

  protected toggleMaximize(): void {
    void this.applyAnswer(askDesktopHost('toggleMaximizeWindow'));
  }

  protected close(): void {
    void askDesktopHost('closeWindow').catch(() => undefined);
  }

  /** In the browser's top layer, what opened last covers the others. */
  private rise(): void {
    if (!this.host.isConnected) return;
    this.host.togglePopover?.(false);
    this.host.togglePopover?.(true);
  }

  private async applyAnswer(answer: Promise<WindowState>): Promise<void> {
    try {
      this.apply(await answer);
    } catch {
      // The host pushes every change anyway.
    }
  }

  private apply(state: WindowState | undefined): void {
    if (state) this.state.set(state);
  }
}
