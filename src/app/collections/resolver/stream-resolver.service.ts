import { computed, inject, Injectable, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import type { EpgProgram } from '~common/guide-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { guideSourcesOf } from '~/core/epg-sources/epg-source-urls';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { subtractEpgOffset } from '~/core/epg/epg-clock';
import { EpgService } from '~/core/epg/epg.service';
import { normalizeProgramTimes, programOnAir } from '~/core/epg/program-times';
import { SettingsStore } from '~/core/settings/settings.store';
import type { MappedChannel } from '~/epg/mapping/epg-mapping-dialog.component';
import { itemsBySource, type UnifiedCollectionItem } from '~/library/collections/collection-item';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import { PlaylistGuides } from '~/playlists/guides/playlist-guides.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';
import type { PastProgram } from '~/xtream/live/past-programs.service';
import {
  isRadioItem,
  type LiveItemDetail,
  type ChannelResolver,
  type PortalChannelResolver,
} from './channel-resolver';
import { M3uChannelResolver } from './m3u-channel-resolver';
import { PortalProgramMemory } from './portal-program-memory';
import { StalkerChannelResolver } from './stalker-channel-resolver';
import { XtreamChannelResolver } from './xtream-channel-resolver';

/** By the uid of the item; null where nothing is on, or nothing is known. */
export type CurrentPrograms = Map<string, EpgProgram | null>;

/** Finds stream and programmes of favourite and recent channels, whatever source is open. */
@Injectable({ providedIn: 'root' })
export class StreamResolver {
  private readonly store = inject(Store);
  private readonly playlists = inject(PlaylistsService);
  private readonly epg = inject(EpgService);
  private readonly guides = inject(PlaylistGuides);
  private readonly runtime = inject(RuntimeService);
  private readonly settings = inject(SettingsStore);
  private readonly chosen = inject(ChosenGuideChannels);
  private readonly m3u = inject(M3uChannelResolver);
  private readonly xtream = inject(XtreamChannelResolver);
  private readonly stalker = inject(StalkerChannelResolver);
  private readonly memory = new PortalProgramMemory();

  private readonly listed = this.store.selectSignal(selectAllPlaylists);
  private readonly listedById = computed(() => new Map(this.listed().map((one) => [one._id, one])));

  /** Rejects when the channel can't be played: with "nothing_to_play", or with what its portal says. */
  async resolveLiveDetail(item: UnifiedCollectionItem): Promise<LiveItemDetail> {
    const playlist = await this.playlistOf(item);
    if (!playlist) {
      this.store.dispatch(PlaylistActions.playlistFoundMissing({ playlistId: item.playlistId }));
      throw new Error('source_removed');
    }
    return this.sourceOf(item).resolve(item, playlist);
  }

  /** What imported guides say is on now: no provider is asked. Never rejects. */
  async loadImportedPrograms(items: readonly UnifiedCollectionItem[]): Promise<CurrentPrograms> {
    if (!this.runtime.supportsEpg) return new Map();
    const channels = items.filter(isChannelWithPrograms);
    const lists = itemsBySource(channels.filter(({ sourceType }) => sourceType === 'm3u'));
    const parts = await Promise.all([
      // A portal's channels may be linked to any guide.
      this.lookUp(channels.filter(({ sourceType }) => sourceType !== 'm3u')),
      ...lists.map(([, items]) => this.lookUp(items, this.guideSourcesOf(items[0]))),
    ]);
    return new Map(parts.flat());
  }

  /** The guides that may know the channels of a list. Reads signals. */
  guideSourcesOf({ playlistId }: UnifiedCollectionItem): string[] {
    return guideSourcesOf(this.listedById().get(playlistId), this.settings.epgUrl());
  }

  /** Has the guides of the lists of these channels read when their time has come, as where such a list is open. */
  keepGuidesUpToDate(items: readonly UnifiedCollectionItem[]): void {
    for (const playlistId of new Set(items.filter(isChannelWithPrograms).map((item) => item.playlistId))) {
      const playlist = untracked(this.listedById).get(playlistId);
      if (playlist) this.guides.keepUpToDate(playlist);
    }
  }

  /** The logos that guides have for channels whose lists name none, by the uid of the item. */
  async loadGuideLogos(items: readonly UnifiedCollectionItem[]): Promise<Map<string, string>> {
    const bare = items.filter(({ sourceType, logo }) => sourceType === 'm3u' && !logo?.trim());
    const lists = itemsBySource(bare).map(async ([, items]) => {
      const channels = await this.epg.getChannelMetadataForChannels(
        items.flatMap((item) => this.guideKeysOf(item)),
        this.guideSourcesOf(items[0]),
      );
      return items.flatMap((item): [string, string][] => {
        const logo = channels.get(this.guideKeysOf(item)[0])?.iconUrl?.trim();
        return logo ? [[item.uid, logo]] : [];
      });
    });
    return new Map((await Promise.all(lists)).flat());
  }

  /** Whether a portal may know more than the imported guides. */
  hasPortalGuide(item: UnifiedCollectionItem): boolean {
    return this.runtime.supportsEpg && item.sourceType !== 'm3u' && isChannelWithPrograms(item);
  }

  /** What a portal itself says is on now; it is asked again only when that has run out. Never rejects. */
  async loadPortalProgram(item: UnifiedCollectionItem): Promise<EpgProgram | null> {
    const [source, playlist] = [this.portalOf(item), this.listedById().get(item.playlistId)];
    if (!source || !playlist || !this.hasPortalGuide(item)) return null;
    const offset = untracked(this.settings.resolvedEpgOffsetMinutes);
    const programs = await this.memory.get(item.uid, offset, () => source.nextPrograms(item, playlist));
    return programOnAir(programs, subtractEpgOffset(Date.now(), offset));
  }

  /** All programmes of a channel: those of an imported guide, else its portal's. Rejects when nobody answers. */
  async loadPrograms(item: UnifiedCollectionItem): Promise<EpgProgram[]> {
    if (!this.runtime.supportsEpg || !isChannelWithPrograms(item)) return [];
    const playlist = await this.playlistOf(item);
    // A portal's channels may be linked to any guide.
    const options =
      item.sourceType === 'm3u'
        ? { sourceUrls: guideSourcesOf(playlist, untracked(this.settings.epgUrl)) }
        : undefined;
    for (const key of this.guideKeysOf(item)) {
      const found = key && (await askDesktopHost('getChannelPrograms', key, options));
      const programs = normalizeProgramTimes(found || []);
      if (programs.length > 0) return programs;
    }
    return (playlist && (await this.portalOf(item)?.allPrograms(item, playlist))) ?? [];
  }

  /** What is needed to find a past programme of an Xtream channel. Null without a login. */
  async describePastProgram(
    { playlistId, xtreamId, ...item }: UnifiedCollectionItem,
    program: EpgProgram,
    liveUrl: string,
  ): Promise<PastProgram | null> {
    const playlist = await this.playlistOf({ ...item, playlistId });
    const account = playlist && (await this.xtream.streamAccountOf(playlist));
    return account && xtreamId ? { playlistId, account, xtreamId, program, liveUrl } : null;
  }

  /** What has to be known of a channel to choose a guide channel for it. */
  mappedChannelOf(item: UnifiedCollectionItem): MappedChannel | null {
    const channel = this.sourceOf(item).chosenNameOf(item);
    return channel ? { playlistId: item.playlistId, channel, channelName: item.name } : null;
  }

  /** By what the imported guides know a channel; none when they can't. */
  private guideKeysOf(item: UnifiedCollectionItem): string[] {
    const name = this.sourceOf(item).chosenNameOf(item);
    const chosen = name === undefined ? undefined : this.chosen.keyOf(item.playlistId, name);
    const key = chosen ?? this.sourceOf(item).guideKeyOf(item);
    return key ? [key] : [];
  }

  private async lookUp(
    items: readonly UnifiedCollectionItem[],
    sourceUrls?: string[],
  ): Promise<[uid: string, program: EpgProgram | null][]> {
    const keys = items.flatMap((item) => this.guideKeysOf(item));
    const programs = await this.epg.getCurrentProgramsForChannels(keys, sourceUrls);
    return items.map((item) => {
      const found = this.guideKeysOf(item).map((key) => programs.get(key) ?? null);
      return [item.uid, found.find((program) => program !== null) ?? null];
    });
  }

  private sourceOf({ sourceType }: UnifiedCollectionItem): ChannelResolver {
    return { m3u: this.m3u, xtream: this.xtream, stalker: this.stalker }[sourceType];
  }

  private portalOf({ sourceType }: UnifiedCollectionItem): PortalChannelResolver | undefined {
    return { m3u: undefined, xtream: this.xtream, stalker: this.stalker }[sourceType];
  }

  /** Nothing when the source has been removed. */
  private async playlistOf({ playlistId }: UnifiedCollectionItem): Promise<PlaylistMeta | undefined> {
    const listed = untracked(this.listedById).get(playlistId);
    if (listed) return listed;
    // The store may not have read them yet.
    const stored = await this.playlists.getAllPlaylists();
    return stored.find(({ _id }) => _id === playlistId);
  }
}

function isChannelWithPrograms(item: UnifiedCollectionItem): boolean {
  return item.contentType === 'live' && !isRadioItem(item);
}
