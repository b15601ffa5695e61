import { normalizeTitle } from '~common/text/title-forms';
import { type TitleReading, titleReadings } from '~common/text/title-readings';
import { yearsWithinOne } from '~common/text/years';

/** A title as the metadata service names it. */
export interface SoughtNames {
  title: string;
  /** In its own language, where that differs: catalogues may be in any. */
  originalTitle?: string | null;
  year?: number | null;
}

/** All names under which a catalogue may have it. */
export function namesOf({ title, originalTitle }: SoughtNames): string[] {
  return originalTitle ? [title, originalTitle] : [title];
}

/** Finds items by the names of films and series. */
export class TitleIndex<Item> {
  private readonly entries = new Map<string, { item: Item; year: number | null }[]>();

  add(item: Item, title: string, year?: number | null): void {
    for (const reading of titleReadings(title, year)) this.addReading(item, reading);
  }

  addReading(item: Item, { name, year }: TitleReading): void {
    const others = this.entries.get(name);
    if (others) others.push({ item, year });
    else this.entries.set(name, [{ item, year }]);
  }

  /** All that may be the title, the likeliest first: of its year, of an unknown one, then of the years beside it. */
  find(sought: SoughtNames): Item[] {
    const { year = null } = sought;
    const names = new Set(namesOf(sought).map((name) => normalizeTitle(name).exact));
    const doubt = (entry: { year: number | null }): number => {
      if (entry.year === null) return 1;
      return entry.year === year ? 0 : 2;
    };
    const found = [...names]
      .flatMap((name) => this.entries.get(name) ?? [])
      .filter((entry) => yearsWithinOne(entry.year, year))
      .sort((a, b) => doubt(a) - doubt(b));
    return [...new Set(found.map(({ item }) => item))];
  }
}
