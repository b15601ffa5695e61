import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { UNREACHABLE_KEY } from '~/core/portals/provider-reach';
import { type EditObstacle, EditRefusedError } from '~/playlists/records/playlist-locks';
import { applyPlaylistPatch, type PlaylistPatch } from '~/playlists/records/playlist-patch';
import type {
  StalkerConnectionResolution,
  StalkerPlaylistConnectionEditor,
} from '~/playlists/stalker-connection-editor';
import { StalkerStore } from '../catalog/stalker.store';
import { stalkerDeviceOf } from '../protocol/stalker-device';
import { stalkerAuthErrorMessage } from '../protocol/stalker-error-texts';
import { STALKER_AUTH_ERROR_KEYS } from '../protocol/stalker-errors';
import type { StalkerEditFence, StoreEditOptions } from '../session/stalker-edited-sessions';
import { StalkerSession } from '../session/stalker-session';
import { withDiscoveredPortal } from './stalker-connection-result';
import { StalkerPortalDiscovery } from './stalker-portal-discovery';
import { StalkerPortalRepair } from './stalker-portal-repair';

const OBSTACLE_KEYS: Record<EditObstacle, string> = {
  elsewhere: 'HOME.STALKER_PORTAL.EDIT_ELSEWHERE',
  outdated: 'HOME.STALKER_PORTAL.EDIT_OUTDATED',
};

/** From the beginning of an edit to its end neither requests nor repairs of the source run. */
@Injectable({ providedIn: 'root' })
export class AppStalkerPlaylistConnectionEditorService implements StalkerPlaylistConnectionEditor {
  private readonly logger = createLogger('StalkerConnectionEditor');
  private readonly translate = injectTranslator();
  private readonly discovery = inject(StalkerPortalDiscovery);
  private readonly repair = inject(StalkerPortalRepair);
  private readonly session = inject(StalkerSession);
  private readonly store = inject(StalkerStore);
  /** Of sources whose new connection works and is not stored yet. */
  private readonly fences = new Map<string, StalkerEditFence>();

  async resolveConnection(edited: PlaylistMeta, source = edited): Promise<StalkerConnectionResolution> {
    const playlist = withCleanIdentity(edited);
    let fence: StalkerEditFence;
    try {
      fence = await this.beginEdit(source);
    } catch (error) {
      if (!(error instanceof EditRefusedError)) throw error;
      return { status: 'refused', message: this.translate(OBSTACLE_KEYS[error.obstacle]) };
    }
    let resolution: StalkerConnectionResolution | undefined;
    try {
      resolution = await this.tryConnection(playlist);
    } finally {
      if (resolution?.status !== 'resolved') this.endEdit(fence);
    }
    return resolution;
  }

  async applyResolvedConnection(resolved: PlaylistPatch, options?: StoreEditOptions): Promise<PlaylistMeta> {
    const playlist = applyPlaylistPatch({ _id: resolved._id }, resolved);
    const fence = this.fences.get(playlist._id) ?? (await this.beginEdit(playlist));
    let persisted: PlaylistMeta;
    try {
      persisted = await this.session.replaceSessionAfterEdit(playlist, fence, options);
    } catch (error) {
      this.endEdit(fence);
      throw error;
    }
    this.fences.delete(playlist._id);
    this.repair.commitPlaylistEdit(playlist._id);
    await this.updateOpenPortal(persisted);
    return persisted;
  }

  private async tryConnection(playlist: PlaylistMeta): Promise<StalkerConnectionResolution> {
    const result = await this.discovery.discover(playlist);
    if (result.status === 'unreachable') {
      return { status: 'unreachable', message: this.translate(UNREACHABLE_KEY) };
    }
    if (result.status === 'auth-rejected') {
      // The old connection may log in again only when the new one no longer does.
      await result.abandonedAuthenticationSettled;
      return { status: 'auth-rejected', message: stalkerAuthErrorMessage(result.error, this.translate) };
    }
    const resolved = withDiscoveredPortal(playlist, result);
    return resolved
      ? { status: 'resolved', playlist: resolved }
      : { status: 'auth-rejected', message: this.translate(STALKER_AUTH_ERROR_KEYS['auth-failed']) };
  }

  private async beginEdit(source: PlaylistMeta): Promise<StalkerEditFence> {
    const { _id: id } = source;
    const repairEnded = this.repair.fenceForPlaylistEdit(id);
    try {
      const fence = await this.session.beginEditDiscovery(source, repairEnded);
      this.fences.set(id, fence);
      return fence;
    } catch (error) {
      this.repair.releasePlaylistEdit(id);
      throw error;
    }
  }

  private endEdit(fence: StalkerEditFence): void {
    this.fences.delete(fence.playlistId);
    this.session.cancelEditDiscovery(fence);
    this.repair.releasePlaylistEdit(fence.playlistId);
  }

  /** The edit is stored by now, so a failure here is none of the edit. */
  private async updateOpenPortal(persisted: PlaylistMeta): Promise<void> {
    if (this.store.currentPlaylist()?._id !== persisted._id) return;
    try {
      this.store.setCurrentPlaylist(persisted);
    } catch (error) {
      this.logger.error('Failed to show the portal with its new connection:', error);
    }
  }
}

/** The device fields as a portal gets them; those without a value are stored as empty texts. */
function withCleanIdentity(playlist: PlaylistMeta): PlaylistMeta {
  const { identity } = stalkerDeviceOf(playlist);
  return {
    ...playlist,
    stalkerSerialNumber: identity.serialNumber ?? '',
    stalkerDeviceId1: identity.deviceId1 ?? '',
    stalkerDeviceId2: identity.deviceId2 ?? '',
    stalkerSignature1: identity.signature1 ?? '',
    stalkerSignature2: identity.signature2 ?? '',
  };
}
