import { Injectable, signal } from '@angular/core';

/** The film or series on the page, for the browser's tab and history. */
@Injectable({ providedIn: 'root' })
export class OpenTitleService {
  readonly name = signal<string | undefined>(undefined);
}
