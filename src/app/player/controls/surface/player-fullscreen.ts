import { computed, DestroyRef, DOCUMENT, inject, signal } from '@angular/core';

/** On iPhones nothing but a picture fills the screen, with controls of the system. */
interface SystemPlayer extends HTMLVideoElement {
  webkitEnterFullscreen?(): void;
}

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
    if (this.target()?.requestFullscreen) return Boolean(this.document.exitFullscreen);
    return Boolean(this.picture()?.webkitEnterFullscreen);
  }

  /** The browser may refuse; then nothing changes. */
  async toggle(): Promise<void> {
    const target = this.target();
    if (!target || !this.canFullscreen()) return;
    try {
      if (this.isFullscreen()) await this.document.exitFullscreen();
      else if (target.requestFullscreen) await target.requestFullscreen();
      else this.picture()?.webkitEnterFullscreen?.();
    } catch {
      // It stays as it was.
    }
  }

  private picture(): SystemPlayer | null {
    return this.target()?.querySelector('video') ?? null;
  }
}
