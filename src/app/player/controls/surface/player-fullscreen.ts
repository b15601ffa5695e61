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

  /** Had the focus before, which browsers take from what the picture hides. */
  private covered: Element | null = null;

  /** `onChange` hears whenever anything on the page enters or leaves fullscreen. */
  constructor(
    private readonly target: () => Element | null,
    onChange?: () => void,
  ) {
    const follow = (): void => {
      this.element.set(this.document.fullscreenElement);
      if (!this.element()) this.returnFocus();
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
    if (!this.element()) this.covered = this.document.activeElement;
    try {
      if (this.isFullscreen()) await this.document.exitFullscreen();
      else if (target.requestFullscreen) {
        await target.requestFullscreen();
        await this.turnToPicture();
      } else this.picture()?.webkitEnterFullscreen?.();
    } catch {
      // It stays as it was.
    }
  }

  /** Upright, a telephone would show a wide picture no larger than before. Leaving fullscreen undoes it. */
  private async turnToPicture(): Promise<void> {
    const { videoWidth = 0, videoHeight = 0 } = this.picture() ?? {};
    if (videoWidth > videoHeight) await screen.orientation.lock('landscape');
  }

  private returnFocus(): void {
    const { activeElement, body } = this.document;
    if (activeElement === body && this.covered instanceof HTMLElement)
      this.covered.focus({ preventScroll: true });
    this.covered = null;
  }

  private picture(): SystemPlayer | null {
    return this.target()?.querySelector('video') ?? null;
  }
}
