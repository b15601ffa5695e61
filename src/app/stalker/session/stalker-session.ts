import { DestroyRef, inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import { DataService } from '~/core/data/data.service';
import { createLogger } from '~/core/logging/logger';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import {
  StalkerAuthApi,
  type StalkerAuthentication,
  type StalkerAuthOptions,
} from '../protocol/stalker-auth-api';
import { type StalkerDevice, stalkerDeviceOf } from '../protocol/stalker-device';
import { StalkerPortalError } from '../protocol/stalker-errors';
import {
  type StalkerEditFence,
  StalkerEditedSessions,
  type StoreEditOptions,
} from './stalker-edited-sessions';
import { StalkerPortalRepairDiscoveries, type StalkerRepairFence } from './stalker-repair-discoveries';
import { StalkerPortalMessages } from './stalker-portal-messages.service';
import { StalkerRequestClient, type StalkerRequestOptions } from './stalker-request-client';
import { StalkerSessionStore, storedSessionOf, type StoredStalkerSession } from './stalker-session-store';
import { type StalkerAccess, StalkerTokenCache } from './stalker-token-cache';
import { type StalkerTiming, StalkerWatchdog } from './stalker-watchdog';

/**
 * The sessions of all Stalker sources. Logs in when a portal wants it, once for all who ask at the same time, and
 * keeps tokens apart from connections that they do not belong to.
 */
@Injectable({ providedIn: 'root' })
export class StalkerSession {
  private readonly logger = createLogger('StalkerSession');
  private readonly dataService = inject(DataService);
  private readonly playlists = inject(PlaylistsService);
  private readonly messages = inject(StalkerPortalMessages);
  private readonly auth = new StalkerAuthApi(this.dataService, this.logger);
  private readonly store = new StalkerSessionStore(this.playlists, this.logger);
  private readonly tokens = new StalkerTokenCache();
  private readonly watchdog = new StalkerWatchdog({
    sendRequest: (playlist, params) => this.client.request(playlist, params, { background: true }),
    showEvent: (playlist, event) => this.messages.showEvent(playlist, event),
    readPersistedPlaylist: (id) => this.store.readRow(id),
    logger: this.logger,
  });
  private readonly edits = new StalkerEditedSessions(this.tokens, this.watchdog, this.playlists);
  private readonly repairs = new StalkerPortalRepairDiscoveries(this.tokens);
  private readonly client = new StalkerRequestClient({
    dataService: this.dataService,
    tokens: this.tokens,
    ensureToken: (playlist, options) => this.ensureToken(playlist, options),
    readProfile: (playlist, token) => this.auth.getProfile(stalkerDeviceOf(playlist), token, ''),
    assertCurrent: (playlist) => this.assertCurrent(playlist),
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => this.setActiveWatchdogPlaylist(undefined));
  }

  // Requests

  /** Rejects when the source is being edited or has another connection by now. */
  async ensureToken(playlist: PlaylistMeta, options: StalkerRequestOptions = {}): Promise<StalkerAccess> {
    const fingerprint = await this.admit(playlist);
    if (!isFullStalkerPortal(playlist)) return { token: null };
    const token = this.tokens.takeFor(playlist._id, fingerprint);
    if (token) return { token, serialNumber: stalkerDeviceOf(playlist).identity.serialNumber };

    const pending = this.tokens.pendingLogin(playlist._id);
    if (pending?.fingerprint === fingerprint) {
      this.logger.debug('Waiting for pending authentication...');
      return pending.access;
    }
    if (pending) {
      this.logger.debug('Waiting out an authentication for a different identity...');
      await this.tokens.loginEnded(playlist._id);
      return this.ensureToken(playlist, options);
    }
    // Only the user may throw the other device out once more.
    if (options.background && this.tokens.isContested(playlist._id)) throw new StalkerPortalError('in-use');
    return this.logIn(playlist, fingerprint);
  }

  /** Asks a full portal, and once more with a new token when it refuses the old one. */
  makeAuthenticatedRequest(
    playlist: PlaylistMeta,
    params: Record<string, string>,
    options: StalkerRequestOptions = {},
  ): Promise<unknown> {
    return this.client.request(playlist, params, options);
  }

  getCachedToken(id: string): string | null {
    return this.tokens.get(id);
  }

  clearCachedToken(id: string): void {
    this.tokens.clear(id);
  }

  /** Logs in without a source. */
  authenticate(device: StalkerDevice, options?: StalkerAuthOptions): Promise<StalkerAuthentication> {
    return this.auth.authenticate(device, options);
  }

  // What the search for a portal has found

  adoptDiscoveredSession(playlist: PlaylistMeta, discovered: StalkerTiming & { token: string }): void {
    const fingerprint = this.edits.markAuthoritative(playlist);
    const stored = storedSessionOf(playlist, fingerprint);
    this.adopt(playlist._id, fingerprint, { ...discovered, reusedStoredToken: false }, stored);
  }

  adoptDiscoveredSimplePortal(playlist: PlaylistMeta): void {
    this.edits.markAuthoritative(playlist);
    this.tokens.clear(playlist._id);
  }

  // The portal that is open

  setActiveWatchdogPlaylist(playlist: PlaylistMeta | undefined): void {
    this.watchdog.setActivePlaylist(playlist);
  }

  /** After its address or mode was corrected. */
  refreshActiveWatchdogPlaylist(playlist: PlaylistMeta): void {
    if (this.watchdog.isActivePlaylist(playlist._id)) this.watchdog.setActivePlaylist(playlist);
  }

  registerWatchdogPlaylistDecorator(decorate: (playlist: PlaylistMeta) => PlaylistMeta): void {
    this.watchdog.registerPlaylistDecorator(decorate);
  }

  // Edits and repairs keep requests away

  beginEditDiscovery(source: PlaylistMeta, before?: Promise<unknown>): Promise<StalkerEditFence> {
    return this.edits.beginEdit(source, before);
  }

  cancelEditDiscovery(fence: StalkerEditFence): void {
    this.edits.cancelEdit(fence);
  }

  replaceSessionAfterEdit(
    resolved: PlaylistMeta,
    fence: StalkerEditFence,
    options?: StoreEditOptions,
  ): Promise<PlaylistMeta> {
    return this.edits.replace(resolved, fence, options);
  }

  beginPortalRepairDiscovery(id: string): StalkerRepairFence {
    return this.repairs.begin(id);
  }

  completePortalRepairDiscovery(fence: StalkerRepairFence): void {
    this.repairs.complete(fence);
  }

  /** Waits for a repair, then gives the fingerprint of the configuration if it is the one that counts. */
  private async admit(playlist: PlaylistMeta): Promise<string> {
    await this.repairs.waitIfPending(playlist._id);
    const fingerprint = await this.edits.guard(playlist);
    this.repairs.assertAvailable(playlist._id);
    return fingerprint;
  }

  private assertCurrent(playlist: PlaylistMeta): void {
    this.repairs.assertAvailable(playlist._id);
    this.edits.assertCurrent(playlist);
  }

  private logIn(playlist: PlaylistMeta, fingerprint: string): Promise<StalkerAccess> {
    if (!isStalkerPlaylist(playlist)) {
      this.logger.error('Missing portal URL or MAC address');
      throw new Error('Portal URL and MAC address are required');
    }
    this.assertCurrent(playlist);
    const access = this.authenticateSource(playlist, fingerprint);
    this.tokens.shareLogin(playlist._id, { access, fingerprint });
    return access;
  }

  private async authenticateSource(playlist: PlaylistMeta, fingerprint: string): Promise<StalkerAccess> {
    const { _id: id, username, password } = playlist;
    const device = stalkerDeviceOf(playlist);
    const stored = await this.store.read(playlist, fingerprint);
    this.repairs.assertAvailable(id);
    const authentication = await this.auth.authenticate(device, {
      storedToken: this.tokens.wasRefused(stored.token) ? undefined : stored.token,
      credentials: { username, password },
      skipProfileWhenReused: stored.watchdogTimeoutSeconds !== undefined,
    });
    this.assertCurrent(playlist);
    this.adopt(id, fingerprint, authentication, stored);
    if (authentication.greeting) this.messages.showGreeting(playlist, authentication.greeting);
    return { token: authentication.token, serialNumber: device.identity.serialNumber };
  }

  private adopt(
    id: string,
    fingerprint: string,
    authentication: StalkerAuthentication,
    stored: StoredStalkerSession,
  ): void {
    this.tokens.set(id, authentication.token, fingerprint);
    if (authentication.reusedStoredToken) {
      this.watchdog.applyProfileTiming(id, stored);
    } else {
      this.watchdog.applyProfileTiming(id, authentication);
      this.store.write(id, authentication, fingerprint, stored);
    }
  }
}
