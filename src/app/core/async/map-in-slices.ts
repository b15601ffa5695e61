/** Few enough for the page to answer in between. */
const SLICE = 1000;

/** As `map` of a list, for long ones: the page has its turn after every slice. */
export async function mapInSlices<Item, Result>(
  items: readonly Item[],
  map: (item: Item) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  for (let from = 0; from < items.length; from += SLICE) {
    if (from > 0) await new Promise((resolve) => setTimeout(resolve));
    for (const item of items.slice(from, from + SLICE)) results.push(map(item));
  }
  return results;
}
