import { membersOf, readFlag, readText } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import { noListError } from '../protocol/portal-answer';
import type { StalkerCategory } from '../items/stalker-records';

/** The id of the category that has everything. */
export const ALL_CATEGORIES = '*';

/** The categories of an answer, with the one that has everything in front. Throws for an answer that is no list. */
export function readStalkerCategories(answer: unknown, allName: string): StalkerCategory[] {
  const { js } = membersOf(answer);
  if (!Array.isArray(js)) throw noListError(answer);
  const categories = js.map(membersOf).map(({ id, title, censored }) => ({
    category_id: toTrimmedString(id),
    category_name: readText(title),
    censored: readFlag(censored),
  }));
  const isAll = ({ category_id, category_name }: StalkerCategory): boolean =>
    category_id === ALL_CATEGORIES || category_name.toLowerCase() === 'all';
  const given = categories.find(isAll);
  const all = { category_id: ALL_CATEGORIES, ...given, category_name: allName };
  return categories.length === 0 ? [] : [all, ...categories.filter((category) => category !== given)];
}
