import { readLocalText, removeLocal, writeLocalText } from '~/core/storage/local-storage';

const keyOf = (playlistId: string): string => `xtream-init-cancelled:${playlistId}`;

/** Whether the user has stopped the import of a source: it then begins again only when the user wants it. */
export function isXtreamImportCancelled(playlistId: string): boolean {
  return readLocalText(keyOf(playlistId)) === 'true';
}

export function noteXtreamImportCancelled(playlistId: string): void {
  writeLocalText(keyOf(playlistId), 'true');
}

export function clearXtreamImportCancelledFlag(playlistId: string): void {
  removeLocal(keyOf(playlistId));
}
