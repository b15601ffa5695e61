import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import { membersOf } from '~common/portals/fields';
import { createLogger } from '~/core/logging/logger';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import {
  asStalkerPortalError,
  isStalkerAuthorizationFailure,
  stalkerHttpStatus,
  type StalkerPortalError,
} from '../protocol/stalker-errors';
import {
  stalkerCredentialsFingerprint,
  stalkerIdentityFingerprint,
  stalkerRepairFingerprint,
} from '../session/stalker-fingerprints';
import { StalkerSession } from '../session/stalker-session';
import { type ResolvedStalkerPortal, StalkerPortalDiscovery } from './stalker-portal-discovery';
import { StalkerRepairAuthority } from './stalker-repair-authority';

/** Where a portal has moved to. */
export interface StalkerPortalOverride {
  sourcePortalUrl: string;
  sourceIsFullStalkerPortal: boolean;
  /** The box and the login that found it. */
  identityFingerprint: string;
  credentialsFingerprint: string;
  portalUrl: string;
  isFullStalkerPortal: boolean;
}

/** What the search for a configuration's portal has come to. A discarded one may be repeated. */
type Outcome = 'no-change' | 'discarded' | StalkerPortalOverride;

/**
 * Corrects a source whose stored address or mode is wrong. Older copies of its record live on in pages, so every
 * request passes through `applyOverride`.
 */
@Injectable({ providedIn: 'root' })
export class StalkerPortalRepair {
  private readonly logger = createLogger('StalkerPortalRepair');
  private readonly session = inject(StalkerSession);
  private readonly discovery = inject(StalkerPortalDiscovery);
  private readonly playlists = inject(PlaylistsService);
  private readonly authority = new StalkerRepairAuthority();
  private readonly overrides = new Map<string, StalkerPortalOverride>();
  /** By source and configuration: each is searched once. */
  private readonly outcomes = new Map<string, Outcome>();
  /** Why those searches found nothing in which the portal refused the box. */
  private readonly refusals = new Map<string, StalkerPortalError>();

  constructor() {
    this.session.registerWatchdogPlaylistDecorator((playlist) => this.applyOverride(playlist));
  }

  /** The record with the address where the portal is now. */
  applyOverride(playlist: PlaylistMeta): PlaylistMeta {
    const override = this.overrides.get(playlist._id);
    if (!override) return playlist;
    const { portalUrl, isFullStalkerPortal: isFull } = override;
    const isSameBox =
      stalkerIdentityFingerprint(playlist) === override.identityFingerprint &&
      stalkerCredentialsFingerprint(playlist) === override.credentialsFingerprint;
    if (isSameBox && playlist.portalUrl === portalUrl && playlist.isFullStalkerPortal === isFull) {
      return playlist;
    }
    if (
      isSameBox &&
      playlist.portalUrl === override.sourcePortalUrl &&
      isFullStalkerPortal(playlist) === override.sourceIsFullStalkerPortal
    ) {
      return { ...playlist, portalUrl, isFullStalkerPortal: isFull };
    }
    void this.retireIfStored(playlist, override);
    return playlist;
  }

  /** Whether an answer or an error looks like a wrong address or mode. */
  shouldAttemptRepair(playlist: PlaylistMeta, answerOrError: unknown): boolean {
    if (!playlist._id || !isStalkerPlaylist(playlist)) return false;
    const { message } = membersOf(answerOrError);
    return (
      isStalkerAuthorizationFailure(answerOrError) ||
      stalkerHttpStatus(answerOrError) === 404 ||
      (typeof message === 'string' && /handshake failed/i.test(message))
    );
  }

  /** Looks for the portal and stores where it is. Gives the corrected record, or nothing when there is no better. */
  repairPortal(playlist: PlaylistMeta): Promise<PlaylistMeta | undefined> {
    return this.authority.run(playlist._id, (wasEdited) => this.repair(playlist, wasEdited));
  }

  /** What the portal said when it was last searched for in vain. */
  refusalOf(playlist: PlaylistMeta): StalkerPortalError | undefined {
    return this.refusals.get(configurationOf(playlist));
  }

  waitForPendingRepair(id: string): Promise<void> {
    return this.authority.wait(id);
  }

  /** No repair begins from now on. Resolves when a running one has ended. */
  fenceForPlaylistEdit(id: string): Promise<void> {
    this.authority.block(id);
    return this.authority.wait(id);
  }

  releasePlaylistEdit(id: string): void {
    this.authority.unblock(id);
  }

  /** The edited address holds, whatever a repair found before. */
  commitPlaylistEdit(id: string): void {
    this.overrides.delete(id);
    this.authority.unblock(id);
  }

  private async repair(playlist: PlaylistMeta, wasEdited: () => boolean): Promise<PlaylistMeta | undefined> {
    const { _id: id } = playlist;
    const configuration = configurationOf(playlist);
    const outcome = this.outcomes.get(configuration);
    if (outcome === 'no-change') return this.corrected(playlist);
    if (outcome) {
      const isStored = await this.isStored(playlist);
      if (wasEdited()) return undefined;
      if (outcome !== 'discarded') {
        if (isStored && !this.overrides.has(id)) this.override(playlist, outcome);
        return this.corrected(playlist);
      }
      if (!isStored) return this.corrected(playlist);
    }
    if (wasEdited()) return undefined;

    this.outcomes.set(configuration, 'no-change');
    const fence = this.session.beginPortalRepairDiscovery(id);
    try {
      await fence.drained;
      const found = await this.search(playlist, wasEdited);
      if (found) this.outcomes.set(configuration, found);
      return found && found !== 'discarded' ? this.corrected(playlist) : undefined;
    } finally {
      this.session.completePortalRepairDiscovery(fence);
    }
  }

  /** Gives nothing when there is no better address. */
  private async search(
    playlist: PlaylistMeta,
    wasEdited: () => boolean,
  ): Promise<StalkerPortalOverride | 'discarded' | undefined> {
    if (!(await this.isStored(playlist)) || wasEdited()) return this.discard();
    const result = await this.discovery.discover(playlist);
    if (result.status !== 'resolved') {
      this.logger.info(
        `Portal probe found no working configuration (${result.status}); leaving playlist untouched`,
      );
      if (result.status === 'auth-rejected') {
        await result.abandonedAuthenticationSettled;
        const refusal = asStalkerPortalError(result.error);
        if (refusal) this.refusals.set(configurationOf(playlist), refusal);
      }
      return undefined;
    }
    const { portalUrl, isFullStalkerPortal: isFull } = result;
    if (!wasEdited() && portalUrl === playlist.portalUrl && isFull === isFullStalkerPortal(playlist)) {
      return undefined;
    }
    if (!(await this.persist(playlist, result, wasEdited)) || wasEdited()) return this.discard();

    const override: StalkerPortalOverride = {
      sourcePortalUrl: playlist.portalUrl ?? '',
      sourceIsFullStalkerPortal: isFullStalkerPortal(playlist),
      identityFingerprint: stalkerIdentityFingerprint(playlist),
      credentialsFingerprint: stalkerCredentialsFingerprint(playlist),
      portalUrl,
      isFullStalkerPortal: isFull,
    };
    const moved = { ...playlist, portalUrl, isFullStalkerPortal: isFull };
    if (!isFull) this.session.adoptDiscoveredSimplePortal(moved);
    else if (result.token) this.session.adoptDiscoveredSession(moved, { ...result, token: result.token });
    this.override(playlist, override);
    this.logger.info(`Repaired portal mode: isFullStalkerPortal=${isFull}`);
    return override;
  }

  private discard(): 'discarded' {
    this.logger.info('Portal configuration changed while probing; discarding repair');
    return 'discarded';
  }

  private async persist(
    playlist: PlaylistMeta,
    { portalUrl, isFullStalkerPortal: isFull }: ResolvedStalkerPortal,
    wasEdited: () => boolean,
  ): Promise<boolean> {
    const configuration = stalkerRepairFingerprint(playlist);
    const move = (stored: PlaylistMeta): PlaylistMeta | null =>
      !wasEdited() && stalkerRepairFingerprint(stored) === configuration
        ? { ...stored, portalUrl, isFullStalkerPortal: isFull }
        : null;
    try {
      return (await this.playlists.transformPlaylistMeta(playlist._id, move)) !== null;
    } catch (error) {
      this.logger.warn('Persisting repaired portal mode failed', error);
      return false;
    }
  }

  private override(playlist: PlaylistMeta, override: StalkerPortalOverride): void {
    this.overrides.set(playlist._id, override);
    this.session.refreshActiveWatchdogPlaylist(this.applyOverride(playlist));
  }

  private corrected(playlist: PlaylistMeta): PlaylistMeta | undefined {
    const corrected = this.applyOverride(playlist);
    return corrected === playlist ? undefined : corrected;
  }

  /** Drops the override when the user has stored another connection since. */
  private async retireIfStored(playlist: PlaylistMeta, override: StalkerPortalOverride): Promise<void> {
    const { _id: id } = playlist;
    const wasEdited = this.authority.watchEdits(id);
    const isStored = await this.isStored(playlist);
    if (!isStored || wasEdited() || this.overrides.get(id) !== override) return;
    this.overrides.delete(id);
    this.session.clearCachedToken(id);
  }

  private async isStored(playlist: PlaylistMeta): Promise<boolean> {
    try {
      const stored = await this.playlists.getPlaylistById(playlist._id);
      return stored !== undefined && stalkerRepairFingerprint(stored) === stalkerRepairFingerprint(playlist);
    } catch {
      return false;
    }
  }
}

function configurationOf(playlist: PlaylistMeta): string {
  return playlist._id + stalkerRepairFingerprint(playlist);
}
