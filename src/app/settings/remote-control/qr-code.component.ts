/*
 * Draws a text as a QR code, which is made anew when the text changes and takes up its height
 * before it is there.
 */
import { Component, input, resource } from '@angular/core';

/** An address for the camera of a phone. */
@Component({
  selector: 'app-qr-code',
  template: `
    @if (picture.hasValue()) {
      <img width="150" height="150" [src]="picture.value()" [alt]="text()" />
    }
  `,
  styles: `
    :host {
      display: block;
      height: 150px;
    }

    img {
      border-radius: var(--tvx-radius-s);
    }
  `,
})
export class QrCodeComponent {
  readonly text = input.required<string>();

  protected readonly picture = resource({
    params: () => this.text(),
    loader: async ({ params }) => {
      // Imported on first use, so the library is loaded only when a code is shown.
      const { default: qrCode } = await import('qrcode');
      const svg = await qrCode.toString(params, { type: 'svg', errorCorrectionLevel: 'M' });
      // Encoded because a raw # in the SVG would end the data of the URL.
      return `data:image/svg+xml,${encodeURIComponent(svg)}`;
    },
  });
}
