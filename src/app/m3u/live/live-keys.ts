import { DestroyRef, ElementRef, inject, signal } from '@angular/core';
import { isTextInputTarget } from '~/core/dom/page-state';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { M3uChannelSwitch } from './channel-switch';
import type { M3uFullGuide } from './full-guide';

/** Time for the next digit. */
const NUMBER_DELAY_MS = 2000;
const OVERLAY = '.cdk-overlay-pane, [role="menu"], [role="dialog"]';

interface KeyTargets {
  guide: M3uFullGuide;
  toggleSidebar: () => void;
}

/** The keys that work anywhere on the live page. To be made where the page is. */
export class M3uLiveKeys {
  private readonly page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly channels = inject(M3uChannelSwitch);
  private readonly timer = new RestartableTimer();
  private readonly typed = signal('');
  /** The digits of a channel number that is being typed. */
  readonly typedNumber = this.typed.asReadonly();

  constructor(private readonly targets: KeyTargets) {
    const onKey = (event: KeyboardEvent): void => this.onKey(event);
    document.addEventListener('keydown', onKey);
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('keydown', onKey);
      this.timer.stop();
    });
  }

  private onKey(event: KeyboardEvent): void {
    const { target } = event;
    if (event.defaultPrevented || isTextInputTarget(event) || this.page.closest('[inert]')) return;
    if (target instanceof Element && target.closest(OVERLAY)) return;
    if (this.run(event)) event.preventDefault();
  }

  /** Answers whether the key did something. */
  private run({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
    const { guide, toggleSidebar } = this.targets;
    const name = key.toLowerCase();
    if (ctrlKey || metaKey || altKey) {
      if (name !== 'b' || altKey || guide.isOpen()) return false;
      toggleSidebar();
      return true;
    }
    if (name === 'g') {
      const wasOpen = guide.isOpen();
      guide.toggle();
      return guide.isOpen() !== wasOpen;
    }
    if (guide.isOpen() || !/^\d$/.test(key)) return false;
    this.type(key);
    return true;
  }

  private type(digit: string): void {
    this.typed.update((digits) => digits + digit);
    this.timer.start(NUMBER_DELAY_MS, () => {
      this.channels.select(Number(this.typed()));
      this.typed.set('');
    });
  }
}
