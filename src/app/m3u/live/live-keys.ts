import { DestroyRef, inject, signal } from '@angular/core';
import { commandKey, followPageKeys, keyName } from '~/core/dom/keyboard';
import { hasModifier } from '~/core/dom/page-state';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { M3uChannelSwitch } from './channel-switch';
import type { M3uFullGuide } from './full-guide';

/** Time for the next digit. */
const NUMBER_DELAY_MS = 2000;

interface KeyTargets {
  guide: M3uFullGuide;
  toggleSidebar: () => void;
}

/** The keys that work anywhere on the live page. To be made where the page is. */
export class M3uLiveKeys {
  private readonly channels = inject(M3uChannelSwitch);
  private readonly timer = new RestartableTimer();
  private readonly typed = signal('');
  /** The digits of a channel number that is being typed. */
  readonly typedNumber = this.typed.asReadonly();

  constructor(private readonly targets: KeyTargets) {
    followPageKeys((event) => this.run(event));
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  /** Answers whether the key did something. */
  private run(event: KeyboardEvent): boolean {
    const { guide, toggleSidebar } = this.targets;
    if (hasModifier(event)) {
      if (commandKey(event) !== 'B' || guide.isOpen()) return false;
      toggleSidebar();
      return true;
    }
    const key = keyName(event);
    if (key === 'G') {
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
