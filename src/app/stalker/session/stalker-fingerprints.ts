import type { PlaylistMeta } from '~common/playlists/playlist';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import { applyPlaylistPatch, type StalkerSessionPatch } from '~/playlists/records/playlist-patch';

// Texts that are equal when two records mean the same connection. They hold the login: compare them, show none.

const IDENTITY_FIELDS = [
  'macAddress',
  'stalkerSerialNumber',
  'stalkerDeviceId1',
  'stalkerDeviceId2',
  'stalkerSignature1',
  'stalkerSignature2',
] as const;
const CONNECTION_FIELDS = [
  'portalUrl',
  'isFullStalkerPortal',
  'username',
  'password',
  ...IDENTITY_FIELDS,
] as const;

/** The box. */
export function stalkerIdentityFingerprint(playlist: PlaylistMeta): string {
  return JSON.stringify(IDENTITY_FIELDS.map((field) => playlist[field]?.trim() ?? ''));
}

export function stalkerCredentialsFingerprint({ username = '', password = '' }: PlaylistMeta): string {
  return JSON.stringify([username, password]);
}

/** What a token belongs to. Stored with it, so the form has to stay. */
export function stalkerConfigurationFingerprint(playlist: PlaylistMeta): string {
  const { portalUrl = '', username = '', password = '' } = playlist;
  return JSON.stringify([addressKey(portalUrl), stalkerIdentityFingerprint(playlist), username, password]);
}

/** What an edit may change. */
export function stalkerEditFingerprint(playlist: PlaylistMeta): string {
  return JSON.stringify([stalkerConfigurationFingerprint(playlist), isFullStalkerPortal(playlist)]);
}

/** What a search for the right address begins with. */
export function stalkerRepairFingerprint(playlist: PlaylistMeta): string {
  const { portalUrl = '', username = '', password = '' } = playlist;
  const identity = stalkerIdentityFingerprint(playlist);
  return JSON.stringify([portalUrl, isFullStalkerPortal(playlist), identity, username, password]);
}

/** The stored source with the connection of the edited one, and with nothing else of it. */
export function applyStalkerConnectionFields(
  stored: PlaylistMeta,
  edited: PlaylistMeta,
  session: StalkerSessionPatch | null,
): PlaylistMeta {
  const connection = Object.fromEntries(CONNECTION_FIELDS.map((field) => [field, edited[field]]));
  return applyPlaylistPatch(stored, { ...connection, _id: stored._id, stalkerSessionPatch: session });
}

function addressKey(portalUrl: string): string {
  if (!URL.canParse(portalUrl)) return portalUrl;
  const { origin, pathname, username, password } = new URL(portalUrl);
  const address = origin + pathname.replace(/\/+$/, '');
  return username || password ? JSON.stringify([address, username, password]) : address;
}
