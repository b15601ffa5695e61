/*
 * Keeps a chosen list order in a signal and in local storage, and sorts dated lists. The
 * constructor restores the stored mode, and `choose` changes the signal and then the storage.
 * `sortDatedList` holds no state: it gets the order as an argument and returns a new array.
 */
import { signal } from '@angular/core';
import { nameOrder } from '~/core/locale/formats';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';

export interface SortOption<Mode extends string = string> {
  readonly mode: Mode;
  /** A translation key. */
  readonly labelKey: string;
  readonly icon: string;
}

/** The order of a list, which the user chooses. It outlasts the page, and begins with the first option. */
export class SortChoice<Mode extends string = string> {
  private readonly chosen;
  /** Reads a signal. */
  readonly mode: () => Mode;

  constructor(
    private readonly storageKey: string,
    readonly options: readonly SortOption<Mode>[],
  ) {
    const stored = readLocalText(storageKey);
    // Stored text counts only if it equals the mode of an option; null or an unknown mode gives
    // the first one. `options` must not be empty, or reading `.mode` throws.
    this.chosen = signal((options.find(({ mode }) => mode === stored) ?? options[0]).mode);
    this.mode = this.chosen.asReadonly();
  }

  choose(mode: Mode): void {
    // The signal changes even if the write then fails; in that case the choice lasts only as long
    // as this instance.
    this.chosen.set(mode);
    writeLocalText(this.storageKey, mode);
  }
}

export const BY_NAME = [
  { mode: 'name-asc', labelKey: 'WORKSPACE.SORT_NAME_ASC', icon: 'sort_by_alpha' },
  { mode: 'name-desc', labelKey: 'WORKSPACE.SORT_NAME_DESC', icon: 'sort_by_alpha' },
] as const;

/** `custom` is the order that the user gave the list. */
export type DatedListOrder = 'custom' | 'name-asc' | 'name-desc' | 'date-desc';

export const DATED_LIST_ORDERS: readonly SortOption<DatedListOrder>[] = [
  { mode: 'custom', labelKey: 'WORKSPACE.SORT_CUSTOM', icon: 'drag_indicator' },
  ...BY_NAME,
  { mode: 'date-desc', labelKey: 'WORKSPACE.SORT_DATE_DESC', icon: 'schedule' },
];

export function sortDatedList<Item>(
  items: readonly Item[],
  order: DatedListOrder,
  { nameOf, timeOf }: { nameOf: (item: Item) => string; timeOf: (item: Item) => number },
): Item[] {
  const compare = nameOrder();
  switch (order) {
    case 'custom':
      // A copy, as `toSorted` makes in the other cases, so the caller may change the result
      // without touching `items`.
      return [...items];
    case 'name-asc':
      return items.toSorted((a, b) => compare(nameOf(a), nameOf(b)));
    case 'name-desc':
      // Swapping the arguments, rather than reversing an ascending list, leaves items with equal
      // names in their given order.
      return items.toSorted((a, b) => compare(nameOf(b), nameOf(a)));
    case 'date-desc':
      return items.toSorted((a, b) => timeOf(b) - timeOf(a));
  }
}
