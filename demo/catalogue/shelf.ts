export interface Category {
  readonly id: number;
  readonly name: string;
}

/** Makes the item with this id, which stands at `position` in its category. */
type Maker<T> = (id: number, category: Category, position: number) => T;

/**
 * A list of any length whose items are made when somebody asks for them. Items stand in the order of their categories;
 * ids count from 1.
 */
export class Shelf<T> {
  readonly #starts: number[] = [];
  readonly categories: readonly Category[];
  readonly size: number;
  readonly #make: Maker<T>;

  /** `firstShare` items go into the first category, the others share the rest, some larger than their neighbours. */
  constructor(size: number, categories: readonly Category[], firstShare: number, make: Maker<T>) {
    this.size = size;
    this.categories = categories;
    this.#make = make;
    const weights = categories.map((_, index) => (index === 0 ? 0 : 2 + ((index * 5) % 4)));
    const all = weights.reduce((sum, weight) => sum + weight, 0);
    const first = Math.min(firstShare, size);
    let before = 0;
    categories.forEach((_, index) => {
      before += weights[index];
      this.#starts.push(
        index === 0 ? 0 : first + Math.round(((size - first) * (before - weights[index])) / all),
      );
    });
    this.#starts.push(size);
  }

  get(id: number): T | undefined {
    if (!Number.isInteger(id) || id < 1 || id > this.size) return undefined;
    let category = 0;
    while (this.#starts[category + 1] < id) category++;
    return this.#make(id, this.categories[category], id - 1 - this.#starts[category]);
  }

  /** The items of a category, or all of them; `from` and `to` count within these. */
  *items(categoryId?: number, from = 0, to = Infinity): Iterable<T> {
    const [start, end] = this.#range(categoryId);
    for (let index = start + from; index < Math.min(end, start + to); index++) {
      const item = this.get(index + 1);
      if (item !== undefined) yield item;
    }
  }

  count(categoryId?: number): number {
    const [start, end] = this.#range(categoryId);
    return end - start;
  }

  #range(categoryId?: number): [number, number] {
    if (categoryId === undefined) return [0, this.size];
    const index = this.categories.findIndex((category) => category.id === categoryId);
    return index < 0 ? [0, 0] : [this.#starts[index], this.#starts[index + 1]];
  }
}
