/*
 * Draws a heading with an optional icon and subtitle, and puts the content it is given below. It
 * knows nothing of the form; the rows inside bind their own controls.
 */
import { Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Rows under a heading. */
@Component({
  selector: 'app-settings-group',
  template: `
    <header>
      @if (icon()) {
        <mat-icon aria-hidden="true">{{ icon() }}</mat-icon>
      }
      <h2>{{ titleKey() | translate }}</h2>
      @if (subtitleKey()) {
        <p>{{ subtitleKey() | translate }}</p>
      }
    </header>
    <ng-content />
  `,
  styleUrl: './settings-group.component.scss',
  imports: [MatIcon, TranslatePipe],
})
export class SettingsGroupComponent {
  readonly titleKey = input.required<string>();
  /**
   * Translation keys, like the title; an empty one leaves the paragraph out.
   */
  readonly subtitleKey = input('');
  /** Of the section; further groups of a section have none. */
  readonly icon = input('');
}
