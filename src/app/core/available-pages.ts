/**
 * The pages of this version, named by their addresses; those of a source by its kind and their section, such as
 * `playlists/all`. Nothing links to any other page, and the program does not start with one.
 */
export const AVAILABLE_PAGES: ReadonlySet<string> = new Set(['sources']);

/** Takes the path of a page, such as `/workspace/playlists/7/all`. */
export function isPageAvailable(path: string): boolean {
  const [area, , section] = path.split('/').slice(2);
  return AVAILABLE_PAGES.has(section ? `${area}/${section}` : area);
}
