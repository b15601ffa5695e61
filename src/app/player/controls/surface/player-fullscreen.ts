import { computed, DestroyRef, DOCUMENT, inject, signal } from '@angular/core';

/** Follows and toggles fullscreen of one element. To be made where a component or service is; ends with it. */
export class PlayerFullscreen {
  private readonly document = inject(DOCUMENT);
  private readonly element = signal(this.document.fullscreenElement);

  readonly isFullscreen = computed(() => {
    const target = this.target();
    return target !== null && target === this.element();
  });

  /** `onChange` hears whenever anything on the page enters or leaves fullscreen. */
  constructor(
    private readonly target: () => Element | null,
    onChange?: () => void,
  ) {
    const follow = (): void => {
      this.element.set(this.document.fullscreenElement);
      onChange?.();
    };
    this.document.addEventListener('fullscreenchange', follow);
    inject(DestroyRef).onDestroy(() => this.document.removeEventListener('fullscreenchange', follow));
  }

  canFullscreen(): boolean {
    return Boolean(this.target()?.requestFullscreen && this.document.exitFullscreen);
  }

  /** The browser may refuse; then nothing changes. */
  async toggle(): Promise<void> {
    if (!this.canFullscreen()) return;
    const change = this.isFullscreen() ? this.document.exitFullscreen() : this.target()?.requestFullscreen();
    await change?.catch(() => undefined);
  }
}
