/*
 * Holds nothing but the connection test that its parent passes in, so the state of the test stays
 * with the owner of the form. The input is required, so a parent without a test has to leave this
 * row out.
 */
import { Component, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { XtreamConnectionTest } from './xtream-connection-test';

/** Tries the account of a form, and says what came of it. */
@Component({
  selector: 'app-xtream-test-row',
  templateUrl: './xtream-test-row.component.html',
  styleUrl: './xtream-test-row.component.scss',
  imports: [MatButton, MatIcon, MatProgressSpinner, TranslatePipe],
})
export class XtreamTestRowComponent {
  readonly test = input.required<XtreamConnectionTest>();
}
