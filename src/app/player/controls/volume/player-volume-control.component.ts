import { InputModalityDetector } from '@angular/cdk/a11y';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, DestroyRef, ElementRef, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { isTouch } from '../surface/event-targets';
import { PlayerButtonDirective } from '../player-button.directive';
import { canSetMediaVolume } from '../../media-element/media-element';
import type { PlayerControlsMenus } from '../player-controls-menus';
import { volumeIconFor } from '../player-labels';
import type { PlayerVolume } from './player-volume';

/** How long the slider waits for a pointer that left it. */
const CLOSE_DELAY_MS = 220;
const WHEEL_STEP = 0.05;

/** The mute button, with the slider beside it or in a popover above it. */
@Component({
  selector: 'app-player-volume-control',
  templateUrl: './player-volume-control.component.html',
  styleUrls: ['../player-button.scss', './player-volume-control.component.scss'],
  host: {
    '(pointerenter)': 'open($event)',
    '(focusin)': 'open($event)',
    '(pointerleave)': 'closeSoon($event)',
    '(focusout)': 'closeSoon($event)',
    '(wheel)': 'onWheel($event)',
  },
  imports: [MatIcon, NgTemplateOutlet, PlayerButtonDirective, TranslatePipe],
})
export class PlayerVolumeControlComponent {
  readonly volume = input.required<PlayerVolume>();
  readonly menus = input.required<PlayerControlsMenus>();
  readonly isInline = input(true);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly input = inject(InputModalityDetector);
  private readonly closing = new RestartableTimer();

  protected readonly value = computed(() => this.volume().value());
  protected readonly percent = computed(() => Math.round(this.value() * 100));
  protected readonly icon = computed(() => volumeIconFor(this.value()));
  protected readonly hasSlider = computed(canSetMediaVolume);
  protected readonly isOpen = computed(
    () => this.hasSlider() && !this.isInline() && this.menus().open() === 'volume',
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.closing.stop());
  }

  /** Other popovers make room, also for an inline slider, which is none: there is nothing of it to close. */
  protected open(event: Event): void {
    if (isTouch(event, this.input)) return;
    this.closing.stop();
    if (this.isInline()) this.menus().close();
    else this.menus().show('volume');
  }

  protected closeSoon(event: Event): void {
    // A click takes the focus off the button, but the pointer is still there.
    if (isTouch(event, this.input) || this.host.matches(':hover')) return;
    this.closing.start(CLOSE_DELAY_MS, () => this.menus().close('volume'));
  }

  /** The first tap brings the slider, which no finger can hover out. */
  protected press(event: Event): void {
    const isHidden = this.hasSlider() && !this.isInline() && !this.isOpen();
    if (isHidden && isTouch(event, this.input)) this.menus().show('volume');
    else this.volume().toggleMute();
  }

  protected onWheel(event: WheelEvent): void {
    event.preventDefault();
    this.volume().adjust(event.deltaY > 0 ? -WHEEL_STEP : WHEEL_STEP);
  }
}
