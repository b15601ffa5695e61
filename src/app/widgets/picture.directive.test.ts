/*
 * Plays a network that goes away and returns, by mocking `navigator.onLine` and sending the events
 * by hand.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { PictureDirective } from './picture.directive';

const failed = vi.fn();

@Component({
  template: `<img alt="" appPicture="http://tv.example/1.png" (failed)="failed()" />`,
  imports: [PictureDirective],
})
class FrameComponent {
  protected readonly failed = failed;
}

it('loads a picture again that failed without a network, and reports only what fails with one', () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const frame = TestBed.createComponent(FrameComponent);
  frame.detectChanges();
  const image = (frame.nativeElement as HTMLElement).querySelector('img')!;
  // Spied on only after the first rendering has set the address, so that it counts the reload
  // alone.
  const load = vi.spyOn(image, 'src', 'set');
  image.dispatchEvent(new Event('error'));
  expect(failed).not.toHaveBeenCalled();
  // Has to come before the second error, which would otherwise wait for the network again instead
  // of being reported.
  isOnline.mockReturnValue(true);
  dispatchEvent(new Event('online'));
  expect(load).toHaveBeenCalledExactlyOnceWith('http://tv.example/1.png');
  image.dispatchEvent(new Event('error'));
  expect(failed).toHaveBeenCalledOnce();
});
