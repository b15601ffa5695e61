import { signal } from '@angular/core';

interface Snapshot<Item> {
  owner: string;
  scope: string;
  items: readonly Item[];
}

/**
 * The channel list as it was when a channel was started. Next and previous walk it, whatever the user filters, sorts or
 * opens meanwhile.
 */
export class PlaybackQueueSnapshot<Item> {
  private readonly snapshot = signal<Snapshot<Item> | null>(null);

  /** An item without an id never gets into the list. */
  constructor(private readonly idOf: (item: Item) => string | number | null | undefined) {}

  /** Empty while another owner's list is kept. An owner is a playlist with a kind of content. */
  items(owner: string): readonly Item[] {
    const snapshot = this.snapshot();
    return snapshot?.owner === owner ? snapshot.items : [];
  }

  /** Keeps the list that `current` was started from. The scope names what of it was shown, and in which order. */
  capture(owner: string, scope: string, items: readonly Item[], current: Item): void {
    const key = this.keyOf(current);
    const byKey = this.byKey(items);
    if (key === '') this.clear();
    else this.snapshot.set({ owner, scope, items: byKey.has(key) ? [...byKey.values()] : [current] });
  }

  /** Takes over what the same list has got since: new items at its end, and new records of the old ones. */
  extend(owner: string, scope: string, items: readonly Item[]): void {
    const snapshot = this.snapshot();
    if (snapshot?.owner !== owner || snapshot.scope !== scope) return;
    const merged = [...new Map([...this.byKey(snapshot.items), ...this.byKey(items)]).values()];
    const isSame =
      merged.length === snapshot.items.length &&
      merged.every((item, index) => item === snapshot.items[index]);
    if (!isSame) this.snapshot.set({ ...snapshot, items: merged });
  }

  clear(): void {
    this.snapshot.set(null);
  }

  private keyOf(item: Item): string {
    return String(this.idOf(item) ?? '');
  }

  /** The first item of each key. */
  private byKey(items: readonly Item[]): Map<string, Item> {
    const byKey = new Map<string, Item>();
    for (const item of items) {
      const key = this.keyOf(item);
      if (key !== '' && !byKey.has(key)) byKey.set(key, item);
    }
    return byKey;
  }
}
