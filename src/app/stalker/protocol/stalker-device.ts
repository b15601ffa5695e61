import type { PlaylistMeta } from '~common/playlists/playlist';
import { normalizeStalkerIdentity, type StalkerDeviceIdentity } from '~common/portals/stalker-box';

/** The box that a portal is shown, and where the portal is. */
export interface StalkerDevice {
  portalUrl: string;
  macAddress: string;
  identity: StalkerDeviceIdentity;
}

export function stalkerDeviceOf(playlist: PlaylistMeta): StalkerDevice {
  const { portalUrl = '', macAddress = '' } = playlist;
  return {
    portalUrl,
    macAddress,
    identity: normalizeStalkerIdentity({
      serialNumber: playlist.stalkerSerialNumber,
      deviceId1: playlist.stalkerDeviceId1,
      deviceId2: playlist.stalkerDeviceId2,
      signature1: playlist.stalkerSignature1,
      signature2: playlist.stalkerSignature2,
    }),
  };
}
