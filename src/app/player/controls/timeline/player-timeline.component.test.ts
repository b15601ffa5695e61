/*
 * Drives the slider of the rendered timeline as a pointer would and reads its aria text, to show
 * that a knob returned to its start lets the playback position through again.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { createControlledPlayer } from '../../../../testing/controlled-player';
import { PlayerTimelineComponent } from './player-timeline.component';

it('runs on after the knob was moved and put back', async () => {
  const { player, state } = createControlledPlayer(
    { status: 'playing', durationSeconds: 100, positionSeconds: 49, canSeek: true },
    { seek: true },
  );
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const timeline = TestBed.createComponent(PlayerTimelineComponent, {
    bindings: [inputBinding('player', () => player)],
  });
  await timeline.whenStable();
  const slider = timeline.nativeElement.querySelector('input') as HTMLInputElement;
  const moveTo = (value: string): void => {
    slider.value = value;
    slider.dispatchEvent(new Event('input'));
  };
  slider.dispatchEvent(new Event('pointerdown'));
  moveTo('76');
  await timeline.whenStable();
  // 76 s reads as 1:16 because the held value wins over the player's 49 s.
  expect(slider.getAttribute('aria-valuetext')).toBe('1:16');
  // Back at 49, where pointerdown took it, so the pointerup has to end the hold; otherwise the
  // text would stay at 0:49.
  moveTo('49');
  slider.dispatchEvent(new Event('pointerup'));
  state.update((before) => ({ ...before, positionSeconds: 60 }));
  await timeline.whenStable();
  expect(slider.getAttribute('aria-valuetext')).toBe('1:00');
});
