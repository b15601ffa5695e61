import { toTrimmedString } from '../text/loose-values.ts';
import { membersOf, readText } from './fields.ts';

/** Stands for the category of a title that has none. */
export const NO_CATEGORY = -1;

/** Providers send ids as numbers or as text. */
export function toCategoryNumber(id: unknown): number {
  const text = toTrimmedString(id);
  return /^\d+$/.test(text) ? Number(text) : NO_CATEGORY;
}

/** The names of a provider's categories by their ids, in its order. Those without a name can't be chosen by anybody. */
export function readXtreamCategories(rows: readonly unknown[]): Map<number, string> {
  const names = new Map<number, string>();
  for (const row of rows) {
    const { category_id, category_name } = membersOf(row);
    const id = toCategoryNumber(category_id);
    const name = readText(category_name);
    if (id !== NO_CATEGORY && name !== '' && !names.has(id)) names.set(id, name);
  }
  return names;
}
