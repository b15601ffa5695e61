/**
 * The channels that a list's favourites name, in the order of the list. A favourite is a channel's id or
 * address; where both are among them, the one that stands earlier counts as the channel's favourite. Of entries that
 * share an address only the first one counts.
 */
export function matchFavoriteChannels<Channel extends { id?: string; url?: string }>(
  favorites: readonly unknown[] | null | undefined,
  channels: Iterable<Channel>,
): { favoriteId: string; channel: Channel }[] {
  const places = new Map<string, number>();
  for (const [place, favorite] of (favorites ?? []).entries()) {
    if (typeof favorite === 'string' && favorite.trim() !== '' && !places.has(favorite)) {
      places.set(favorite, place);
    }
  }
  const matches: { favoriteId: string; channel: Channel }[] = [];
  if (places.size === 0) return matches;
  const found = new Set<string>();
  for (const channel of channels) {
    const id = channel.id?.trim() ?? '';
    const url = channel.url?.trim() ?? '';
    const idPlace = places.get(id) ?? Infinity;
    const urlPlace = places.get(url) ?? Infinity;
    if (Math.min(idPlace, urlPlace) === Infinity || found.has(url || id)) continue;
    found.add(url || id);
    matches.push({ favoriteId: idPlace <= urlPlace ? id : url, channel });
  }
  return matches;
}
