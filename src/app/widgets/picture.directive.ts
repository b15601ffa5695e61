import { DestroyRef, Directive, effect, ElementRef, inject, input, output } from '@angular/core';

/**
 * A picture from outside, which may be slow or not there: it is loaded when it comes into view, and seen only once it
 * is whole. Its frame has to have a size of its own.
 */
@Directive({
  selector: 'img[appPicture]',
  host: { loading: 'lazy', decoding: 'async', '[src]': 'appPicture()' },
})
export class PictureDirective {
  readonly appPicture = input.required<string>();
  readonly failed = output();

  constructor() {
    const image = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
    // Lists reuse their elements, which would go on showing the picture before.
    effect(() => {
      this.appPicture();
      image.style.visibility = 'hidden';
    });
    // Not host listeners, which would check the page for each picture.
    image.addEventListener('load', () => {
      if (image.currentSrc === image.src) image.style.visibility = '';
    });
    const reportFailure = (): void => this.failed.emit();
    image.addEventListener('error', reportFailure);
    // A picture that is no longer shown may still be loading.
    inject(DestroyRef).onDestroy(() => image.removeEventListener('error', reportFailure));
  }
}
