import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { injectTranslator } from '~/core/locale/translator';
import { UNREACHABLE_KEY } from '~/core/portals/provider-reach';
import { PlaylistImportService } from '~/playlists/import/playlist-import.service';
import { applyPlaylistPatch } from '~/playlists/records/playlist-patch';
import { stalkerAuthErrorMessage } from '../protocol/stalker-error-texts';
import { STALKER_AUTH_ERROR_KEYS } from '../protocol/stalker-errors';
import { StalkerSession } from '../session/stalker-session';
import { withDiscoveredPortal } from './stalker-connection-result';
import { StalkerPortalDiscovery } from './stalker-portal-discovery';

export interface StalkerConnectOutcome {
  isAdded: boolean;
  /** Why not, to be shown; absent where that has happened already. */
  message?: string;
}

/** Adds a new portal when it answers and takes the login. */
@Injectable({ providedIn: 'root' })
export class StalkerSourceConnector {
  private readonly translate = injectTranslator();
  private readonly discovery = inject(StalkerPortalDiscovery);
  private readonly session = inject(StalkerSession);
  private readonly imports = inject(PlaylistImportService);

  /** Takes the record of a new source, stores it with what the portal gave, and opens it if it is still wanted. */
  async connect(source: PlaylistMeta, isWanted: () => boolean = () => true): Promise<StalkerConnectOutcome> {
    const result = await this.discovery.discover(source);
    if (!isWanted()) return { isAdded: false };
    if (result.status === 'unreachable') return this.refuse(UNREACHABLE_KEY);
    if (result.status === 'auth-rejected') {
      return { isAdded: false, message: stalkerAuthErrorMessage(result.error, this.translate) };
    }
    const found = withDiscoveredPortal(source, result);
    if (!found) return this.refuse(STALKER_AUTH_ERROR_KEYS['auth-failed']);

    const playlist = applyPlaylistPatch(source, found);
    if (!(await this.imports.add(playlist))) return { isAdded: false };
    if (result.token) this.session.adoptDiscoveredSession(playlist, { ...result, token: result.token });
    else this.session.adoptDiscoveredSimplePortal(playlist);
    return { isAdded: true };
  }

  private refuse(key: string): StalkerConnectOutcome {
    return { isAdded: false, message: this.translate(key) };
  }
}
