/**
 * Gives some entries of a list a new order in the places that they have, so that those which a view doesn't show, as in
 * locked groups, stay where they are. What is not in the list yet follows behind.
 */
export function reorderSome<Entry>(entries: readonly Entry[], inOrder: readonly Entry[]): Entry[] {
  const moved = new Set(inOrder);
  const coming = [...moved];
  const others = [...new Set(entries)].map((entry) => (moved.has(entry) ? (coming.shift() ?? entry) : entry));
  return [...others, ...coming];
}
