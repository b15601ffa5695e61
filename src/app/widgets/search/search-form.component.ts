import { Component, type ElementRef, input, model, output, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { delay, Subject } from 'rxjs';

const TYPING_DELAY_MS = 500;

export interface SearchFilter {
  key: string;
  label: string;
  translationKey?: string;
}

/** A search field that tells its text half a second after a key press, with optional filter boxes. */
@Component({
  selector: 'app-search-form',
  templateUrl: './search-form.component.html',
  styleUrl: './search-form.component.scss',
  imports: [MatCheckbox, MatIcon, TranslatePipe],
})
export class SearchFormComponent {
  readonly placeholder = input<string>();
  readonly searchTerm = model('');
  /** Which of the boxes in `filterConfig` are ticked. */
  readonly filters = model<Readonly<Record<string, boolean>>>({});
  readonly filterConfig = input<readonly SearchFilter[]>([]);
  /** Whether ticking one box unticks the others. */
  readonly singleSelection = input(false);
  /** The filters changed, so the page is to search again. */
  readonly search = output();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  protected readonly keyPresses = new Subject<void>();

  constructor() {
    this.keyPresses
      .pipe(delay(TYPING_DELAY_MS), takeUntilDestroyed())
      .subscribe(() => this.searchTerm.set(this.field().nativeElement.value));
  }

  focusSearchInput(): void {
    this.field().nativeElement.focus();
  }

  protected clearSearch(): void {
    this.field().nativeElement.value = '';
    this.searchTerm.set('');
    this.focusSearchInput();
  }

  protected onFilterChange(key: string, isTicked: boolean): void {
    const others = this.singleSelection()
      ? Object.fromEntries(Object.keys(this.filters()).map((other) => [other, false]))
      : this.filters();
    this.filters.set({ ...others, [key]: isTicked });
    this.search.emit();
  }
}
