import { DestroyRef, Directive, effect, ElementRef, inject, input, output } from '@angular/core';

/**
 * A picture from outside, which may be slow or not there: it is loaded when it comes into view, once more when the
 * device has its network again, and seen only once it is whole. Its frame has to have a size of its own.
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
    const shown = new AbortController();
    const { signal } = shown;
    const loadAgain = (): void => void (image.src = this.appPicture());
    const onError = (): void => {
      if (navigator.onLine) this.failed.emit();
      else addEventListener('online', loadAgain, { once: true, signal });
    };
    image.addEventListener('error', onError, { signal });
    // A picture that is no longer shown may still be loading.
    inject(DestroyRef).onDestroy(() => shown.abort());
  }
}
