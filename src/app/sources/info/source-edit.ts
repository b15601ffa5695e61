import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { defaultSourceTitle, normalizeMacAddress } from '~/playlists/import/new-source-record';
import {
  HEADER_FIELDS,
  PLAYLIST_URL_FIELD,
  type SourceField,
  type SourceFieldName,
  STALKER_DEVICE_FIELDS,
  STALKER_FIELDS,
  TITLE_FIELD,
  XTREAM_FIELDS,
} from '../forms/source-fields';

export type SourceChanges = Partial<Omit<PlaylistMeta, '_id'>>;

/** By these a Stalker portal knows the program; a change of one has to be tried first. */
const STALKER_CONNECTION = new Set<string>(
  [...STALKER_FIELDS, ...STALKER_DEVICE_FIELDS].map(({ name }) => name),
);

/** What can be edited of a source. */
export function editableFields(source: PlaylistMeta): { main: SourceField[]; advanced: SourceField[] } {
  switch (sourceTypeOf(source)) {
    case 'm3u':
      return { main: [TITLE_FIELD, ...(source.url ? [PLAYLIST_URL_FIELD] : [])], advanced: HEADER_FIELDS };
    case 'xtream':
      return { main: [TITLE_FIELD, ...XTREAM_FIELDS], advanced: HEADER_FIELDS };
    case 'stalker':
      return {
        main: [TITLE_FIELD, ...STALKER_FIELDS],
        advanced: [...STALKER_DEVICE_FIELDS, ...HEADER_FIELDS],
      };
  }
}

/** The fields whose text differs from the source, as they are stored; an emptied one is undefined. */
export function changedFields(
  source: PlaylistMeta,
  typed: Partial<Record<SourceFieldName, string>>,
): SourceChanges {
  const changes: SourceChanges = {};
  for (const [field, text] of Object.entries(typed) as [SourceFieldName, string][]) {
    const value = toStored(field, text.trim());
    if (value !== (source[field] ?? '')) changes[field] = value || undefined;
  }
  // A list is then called like its file or address, but portals have no other name.
  if ('title' in changes) changes.title ??= portalTitle({ ...source, ...changes });
  return changes;
}

/** Whether the portal may refuse the source after these changes. */
export function isConnectionChange(source: PlaylistMeta, changes: SourceChanges): boolean {
  return (
    sourceTypeOf(source) === 'stalker' && Object.keys(changes).some((field) => STALKER_CONNECTION.has(field))
  );
}

/** Whether the catalogue that is stored belongs to another address or account after these changes. */
export function isContentOutdated(changes: SourceChanges): boolean {
  return 'url' in changes || 'serverUrl' in changes || 'username' in changes;
}

function toStored(field: SourceFieldName, text: string): string {
  if (field === 'serverUrl') return normalizeXtreamServerUrl(text);
  return field === 'macAddress' ? (normalizeMacAddress(text) ?? text) : text;
}

function portalTitle({ serverUrl, portalUrl }: SourceChanges): string | undefined {
  const address = serverUrl ?? portalUrl;
  return address && defaultSourceTitle(address);
}
