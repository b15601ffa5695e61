import { computed, signal } from '@angular/core';
import type { StalkerCategory } from '../items/stalker-records';

/** The categories of one section, read when somebody needs them. */
export class StalkerCategoryList {
  private readonly known = signal<readonly StalkerCategory[] | null>(null);
  private readonly failure = signal<unknown>(null);
  private readonly isReading = signal(false);

  /** Empty until they are known. */
  readonly categories = computed(() => this.known() ?? []);
  readonly isKnown = computed(() => this.known() !== null);
  readonly isLoading = this.isReading.asReadonly();
  readonly error = this.failure.asReadonly();

  constructor(private readonly ask: () => Promise<readonly StalkerCategory[]>) {}

  /** Never rejects. */
  async load(): Promise<void> {
    if (this.isReading()) return;
    this.isReading.set(true);
    this.failure.set(null);
    try {
      this.known.set(await this.ask());
    } catch (error) {
      this.failure.set(error ?? new Error('No answer'));
    } finally {
      this.isReading.set(false);
    }
  }
}
