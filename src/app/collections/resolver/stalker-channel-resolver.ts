/*
 * Turns a saved Stalker channel or radio station into a playable stream, and fetches its
 * programmes, from nothing but the item and its playlist. Playing takes three steps that build on
 * each other: the portal is asked for a link, the portal's current address is looked up, and only
 * then is it decided whether the stream gets a session token. Both programme methods share one
 * request and differ in how many entries they want and in the request options. An item without a
 * channel id gets an empty list, and no portal is asked.
 */
import { inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { PlaylistMeta, PortalItemEntry } from '~common/playlists/playlist';
import { DataService } from '~/core/data/data.service';
import { epgFetchCountForOffset } from '~/core/epg/epg-clock';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { getStalkerItemId } from '~/library/links/collection-item-ids';
import { stalkerItemPlace } from '~/library/parental-lock/item-lock';
import { AccountStreams } from '~/player/external/account-streams.service';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { readShortEpg } from '~/stalker/catalog/stalker-guide-rows';
import { StalkerPortalRepair } from '~/stalker/connection/stalker-portal-repair';
import { hasStalkerLinkFlags, type StalkerLinkFlags } from '~/stalker/protocol/stalker-command-url';
import { resolveStalkerLink } from '~/stalker/protocol/stalker-links';
import { sendStalkerPortalRequest, type StalkerRequestDeps } from '~/stalker/protocol/stalker-request';
import { isOffOriginStalkerStream, stalkerStreamRequest } from '~/stalker/protocol/stalker-stream-headers';
import type { StalkerRequestOptions } from '~/stalker/session/stalker-request-client';
import { StalkerSession } from '~/stalker/session/stalker-session';
import type { LiveItemDetail, PortalChannelResolver } from './channel-resolver';

/**
 * The number wanted before any offset; askForPrograms passes it through epgFetchCountForOffset to
 * get the size it requests.
 */
const NEXT_PROGRAMS = 3;
/** More than any portal gives, which send a day or two. */
const ALL_PROGRAMS = 50;

/** Channels and stations of Stalker portals, which need not be open. */
@Injectable({ providedIn: 'root' })
export class StalkerChannelResolver implements PortalChannelResolver {
  private readonly session = inject(StalkerSession);
  private readonly repair = inject(StalkerPortalRepair);
  private readonly settings = inject(SettingsStore);
  private readonly logger = createLogger('StalkerChannelResolver');
  /**
   * Field initialisers run from top to bottom, so the session and the repair service have to stay
   * declared above this object.
   */
  private readonly deps: StalkerRequestDeps = {
    dataService: inject(DataService),
    stalkerSession: this.session,
    portalRepair: this.repair,
    connections: inject(AccountConnections),
    streams: inject(AccountStreams),
  };

  /**
   * Rejects when no link can be had. A missing token does not stop it, because tokenFor answers
   * null instead of failing.
   */
  async resolve(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<LiveItemDetail> {
    const { stalkerCmd: cmd = '', stalkerItem, name: title, logo } = item;
    const isRadio = item.radio === 'true';
    const type = isRadio ? 'radio' : 'itv';
    const streamUrl = await resolveStalkerLink(this.deps, {
      playlist,
      selectedContentType: type,
      cmd,
      linkFlags: linkFlagsOf(stalkerItem, isRadio),
    });
    // Where the portal was found, which it may have been only now.
    const portal = this.repair.applyOverride(playlist);
    // The token depends on where the resolved stream lives, so this can't run side by side with
    // the link request above.
    const request = stalkerStreamRequest(portal, await this.tokenFor(portal, streamUrl), streamUrl);
    const place = stalkerItemPlace(playlist._id, stalkerItem ?? {});
    // The command and type that were sent to the portal travel with the playback, next to the
    // address that came out of them.
    const origin = { portalItem: stalkerItem, portalLink: { cmd, type } } as const;
    return {
      playback: { streamUrl, title, thumbnail: logo || null, isLive: true, ...request, place, ...origin },
      channel: null,
    };
  }

  /** Portals name no channels of imported guides. */
  guideKeyOf(): string {
    return '';
  }

  chosenNameOf(item: UnifiedCollectionItem): string | undefined {
    // StreamResolver compares with undefined before it looks for a chosen guide channel, so the
    // null of channelIdOf must not get through.
    return channelIdOf(item) || undefined;
  }

  nextPrograms(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]> {
    // Called through PortalProgramMemory, which turns a rejection into an empty list and keeps
    // that for five minutes.
    return this.askForPrograms(item, playlist, NEXT_PROGRAMS, { background: true });
  }

  allPrograms(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]> {
    // A failed request rejects here and reaches the caller of StreamResolver.loadPrograms, as no
    // memory stands in between.
    return this.askForPrograms(item, playlist, ALL_PROGRAMS);
  }

  private async askForPrograms(
    item: UnifiedCollectionItem,
    playlist: PlaylistMeta,
    count: number,
    options?: StalkerRequestOptions,
  ): Promise<EpgProgram[]> {
    const id = channelIdOf(item);
    // Without an id there is nothing to ask for, so the portal is spared the request.
    if (!id) return [];
    const size = epgFetchCountForOffset(this.settings.resolvedEpgOffsetMinutes(), count);
    // The type can be fixed because StreamResolver rules out radio items before it asks for
    // programmes.
    const params = { action: 'get_short_epg', type: 'itv', ch_id: id, size: String(size) };
    return readShortEpg(await sendStalkerPortalRequest(this.deps, playlist, params, options), id);
  }

  /** Only the portal itself gets it. */
  private async tokenFor(portal: PlaylistMeta, streamUrl: string): Promise<string | null> {
    // Checked before ensureToken, so a stream on another host neither receives the token nor
    // causes a session to be set up.
    if (isOffOriginStalkerStream(portal, streamUrl)) return null;
    try {
      // The await has to stay inside the try: a promise returned as it is would reject past the
      // catch, and playback would fail instead of going on without a token.
      return (await this.session.ensureToken(portal)).token;
    } catch (error) {
      this.logger.warn('Could not establish the Stalker session', error);
      return null;
    }
  }
}

/** Stations play from their own address unless the portal says otherwise. */
function linkFlagsOf(item: PortalItemEntry | undefined, isRadio: boolean): StalkerLinkFlags {
  // Both flags stay undefined when the item is missing or does not name them.
  const flags: StalkerLinkFlags = {
    use_http_tmp_link: item?.['use_http_tmp_link'],
    use_load_balancing: item?.['use_load_balancing'],
  };
  // A station for which no flags are found gets use_http_tmp_link 0, while a TV channel in the
  // same position keeps its undefined flags. Flags that the portal did send are passed on for
  // both.
  return isRadio && !hasStalkerLinkFlags(flags) ? { use_http_tmp_link: 0 } : flags;
}

/**
 * The id inside the portal's own entry wins over the one saved beside it. A saved " 12 " becomes
 * "12", and one of blanks alone becomes null, which counts as no id.
 */
function channelIdOf({ stalkerId, stalkerItem }: UnifiedCollectionItem): string | null {
  return getStalkerItemId(stalkerItem) ?? (stalkerId?.trim() || null);
}
