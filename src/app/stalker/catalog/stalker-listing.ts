import { computed, signal } from '@angular/core';
import { membersOf, readNumber, readTexts } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import type { StalkerRow } from '../items/stalker-catalog-items';
import { firstStalkerIdValue } from '../items/stalker-ids';
import { answerData, noListError } from '../protocol/portal-answer';

/** Many portals refuse now and then what they answer a moment later. */
const SECOND_TRY_MS = 1000;

interface LoadedRows<Row> {
  rows: readonly Row[];
  /** What the portal says there is; it may be wrong. */
  total: number | undefined;
  isWhole: boolean;
}

/** A list that a portal gives in pages, read as far as somebody wants it. No page is asked for twice. */
export class StalkerListing<Row extends StalkerRow = StalkerRow> {
  private readonly keys = new Set<string>();
  private readonly loaded = signal<LoadedRows<Row>>({ rows: [], total: undefined, isWhole: false });
  private readonly failure = signal<unknown>(null);
  private readonly isReading = signal(false);
  private reading?: Promise<void>;
  private pages = 0;

  readonly rows = computed(() => this.loaded().rows);
  readonly total = computed(() => Math.max(this.loaded().total ?? 0, this.rows().length));
  readonly hasMore = computed(() => !this.loaded().isWhole);
  readonly isLoading = this.isReading.asReadonly();
  /** Why the next page didn't come. The next call tries it again. */
  readonly error = this.failure.asReadonly();

  /** @param ask asks the portal for a page; the first is 1. */
  constructor(
    private readonly ask: (page: number) => Promise<unknown>,
    private readonly toRow: (row: StalkerRow) => Row,
  ) {}

  /** Reads the next page. Never rejects; callers at the same time get the same page. */
  readOn(): Promise<void> {
    this.reading ??= this.read().finally(() => (this.reading = undefined));
    return this.reading;
  }

  /** All rows. Rejects when a page doesn't come; what came before is kept for the next call. */
  async readAll(): Promise<readonly Row[]> {
    while (this.hasMore()) {
      await this.readOn();
      if (this.failure()) throw this.failure();
    }
    return this.rows();
  }

  private async read(): Promise<void> {
    if (!this.hasMore()) return;
    this.isReading.set(true);
    this.failure.set(null);
    try {
      this.add(await this.askPatiently(this.pages + 1));
    } catch (error) {
      this.failure.set(error ?? new Error('No answer'));
    } finally {
      this.isReading.set(false);
    }
  }

  private async askPatiently(page: number): Promise<StalkerPage> {
    const ask = async () => readStalkerPage(await this.ask(page), page > 1);
    if (page === 1) return ask();
    try {
      return await ask();
    } catch {
      await new Promise((resolve) => setTimeout(resolve, SECOND_TRY_MS));
      return ask();
    }
  }

  private add({ rows, total }: StalkerPage): void {
    this.pages += 1;
    const isNew = (row: StalkerRow): boolean => {
      const key = stalkerItemDedupKey(row);
      return !this.keys.has(key) && this.keys.add(key).has(key);
    };
    const added = rows.filter(isNew).map(this.toRow);
    this.loaded.update(({ rows: before }) => {
      const all = added.length > 0 ? [...before, ...added] : before;
      // Some portals answer every page with the first one, and some count nothing or wrong.
      return { rows: all, total, isWhole: added.length === 0 || all.length >= (total || Infinity) };
    });
  }
}

interface StalkerPage {
  rows: readonly StalkerRow[];
  total: number | undefined;
}

/** Throws for an answer that is no list. Beyond the end of one, portals may also answer false or an empty object. */
export function readStalkerPage(answer: unknown, isLater = false): StalkerPage {
  const { js } = membersOf(answer);
  const { data = js, total_items } = answerData(answer);
  if (isLater && (data === false || JSON.stringify(data) === '{}')) return { rows: [], total: undefined };
  if (!Array.isArray(data)) throw noListError(answer);
  return { rows: data.map((row) => readTexts(membersOf(row))), total: readNumber(total_items) };
}

/** Names an item within its list. */
export function stalkerItemDedupKey(row: StalkerRow): string {
  const id = firstStalkerIdValue(row['id'], row['stream_id'], row['movie_id'], row['series_id']);
  return id === undefined ? `row:${toTrimmedString(row['cmd']) || toTrimmedString(row['name'])}` : `id:${id}`;
}
