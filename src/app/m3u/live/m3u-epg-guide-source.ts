/*
 * Turns the open list into rows for the full guide and answers its requests for programmes,
 * coverage, logos and search hits. A chosen scope narrows the channels, these become rows, and the
 * active row is looked up among them, all as computed signals that follow the list, the lock and
 * the settings. Requests go to the host by guide key, which several rows may share, and the
 * answers are spread back over row ids. A row id holds for the current rows only, so `activate`
 * and `catchUp` look it up afresh.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { EpgProgram } from '~common/guide-records';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import type { M3uChannel } from '~common/playlists/playlist';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { EpgService } from '~/core/epg/epg.service';
import { guideSourcesOf } from '~/core/epg-sources/epg-source-urls';
import { injectTranslator } from '~/core/locale/translator';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import type {
  EpgGuideCatchUp,
  EpgGuideChannel,
  EpgGuideProgramsRequest,
  EpgGuideScope,
  EpgGuideSearchHit,
  EpgGuideSource,
} from '~/epg/guide/epg-guide-source';
import { catchupDaysOf, hasCatchup } from '~/playlists/channels/channel-catchup';
import { guideKeyOf } from '~/playlists/guides/guide-keys';
import { selectActivePlaylistFavorites } from '~/playlists/store/playlist.selectors';
import type { ChannelListView } from '../channels/channel-list-view';
import { ListedChannels } from '../channels/listed-channels';
import { M3uWatchedChannel } from './watched-channel';

const MOST_HITS = 20;
const GROUP = 'group:';

/** A channel of the list as a row of the guide. */
interface Row {
  /**
   * The guide sees `row` alone; `channel` stays here, as playing needs the full entry.
   */
  row: EpgGuideChannel;
  channel: M3uChannel;
}

/** Gives the full guide the channels of the open list that play below it. */
@Injectable()
export class M3uEpgGuideSource implements EpgGuideSource {
  private readonly live = inject(M3uWatchedChannel);
  private readonly channelList = inject(ListedChannels);
  private readonly settings = inject(SettingsStore);
  private readonly epg = inject(EpgService);
  private readonly translate = injectTranslator();
  private readonly store = inject(Store);
  private readonly guideSources = computed(() =>
    guideSourcesOf(this.live.playlist(), this.settings.epgUrl()),
  );
  private readonly chosen = computed(() => this.live.playlist()?.guideChannels);
  private readonly favorites = this.store.selectSignal(selectActivePlaylistFavorites);

  private readonly all = computed(() => this.live.listed().filter((channel) => this.isInGuide(channel)));
  readonly scopes = computed<EpgGuideScope[]>(() => {
    // A set keeps the order in which the titles first appear, so the groups come in the order of
    // the list. Channels without a group are reached through 'all' or the favorites.
    const groups = new Set(this.all().map(groupOf));
    groups.delete('');
    return [
      { id: 'all', label: this.translate('CHANNELS.ALL_CHANNELS'), kind: 'all' },
      { id: 'favorites', label: this.translate('CHANNELS.FAVORITES'), kind: 'favorites' },
      ...[...groups].map((title) => ({ id: GROUP + title, label: title, kind: 'group' as const })),
    ];
  });
  private readonly chosenScope = signal('all');
  readonly scopeId = this.chosenScope.asReadonly();

  private readonly scoped = computed(() => {
    // Favorites are picked from `channels()`, not from `all()`, which begins with `listed()`, so
    // the guide check is made again here. A favorite may be kept by address or by id, and either
    // one counts.
    const scope = this.scopeId();
    if (scope === 'favorites') {
      const favorites = new Set(this.favorites());
      return this.live
        .channels()
        .filter(({ id, url }) => favorites.has(url) || favorites.has(id))
        .filter((channel) => this.isInGuide(channel));
    }
    // Both sides are built from the trimmed title, so ' Sport ' and 'Sport' fall into one scope,
    // 'group:Sport'.
    return scope.startsWith(GROUP)
      ? this.all().filter((channel) => GROUP + groupOf(channel) === scope)
      : this.all();
  });
  private readonly rows = computed(() => {
    const [stripPrefix, chosen] = [this.settings.stripCountryPrefix(), this.chosen()];
    // The position in the id keeps rows apart when an untidy list repeats a channel id. It also
    // ties the id to the scope: the channel with id 2 may be '1:2' among all and '0:2' in its
    // group. A channel without a guide key gets null, and one without a number gets 0.
    return this.scoped().map((channel, index) => ({
      channel,
      row: {
        ...toRow(channel, stripPrefix),
        epgKey: guideKeyOf(channel, chosen) || null,
        id: `${index}:${channel.id}`,
        number: this.channelList.numberOf(channel) ?? 0,
      },
    }));
  });
  readonly channels = computed(() => this.rows().map(({ row }) => row));

  /** By guide key. */
  private readonly guideLogos = signal<ReadonlyMap<string, string>>(new Map());

  /**
   * Null when nothing is watched, and also when the watched channel has no row in the current
   * scope.
   */
  readonly activeChannelId = computed(() => {
    const active = this.live.channel();
    return (active && findActive(this.rows(), active)?.row.id) ?? null;
  });
  readonly livePlayback = computed(() => this.live.program() === null);

  /**
   * Radio and films open in other places than 'inline' or 'external' and so get no row. Neither do
   * entries for which `headingOf` finds a heading.
   */
  private isInGuide(channel: M3uChannel): boolean {
    const plays = ['inline', 'external'].includes(this.live.placeOf(channel));
    return plays && this.channelList.headingOf(channel) === null;
  }

  setScope(id: string): void {
    // Scopes that aren't offered are ignored, so the guide keeps its choice when a group is locked
    // or gone.
    if (this.scopes().some((scope) => scope.id === id)) this.chosenScope.set(id);
  }

  /** Begins with what the list beside the player shows. */
  applyInitialScope(view: ChannelListView, selectedGroup: string | undefined): void {
    // Starts from 'all', so no scope from an earlier opening remains; the views 'all' and 'recent'
    // stay there. For groups, each `setScope` that finds its scope replaces the one before: with a
    // channel of 'News' watched, a selected 'Sport' ends at 'group:Sport', a missing 'Gone' at
    // 'group:News'.
    this.chosenScope.set('all');
    if (view === 'favorites') this.chosenScope.set('favorites');
    if (view !== 'groups') return;
    const active = this.live.channel();
    // The last one that exists counts.
    if (active) this.setScope(GROUP + groupOf(active));
    if (selectedGroup !== undefined) this.setScope(GROUP + selectedGroup.trim());
  }

  /**
   * The channel is switched before its programme is started, as `playProgram` gets no channel and
   * works on the watched one. When the row is already active, the switch is left out.
   */
  readonly catchUp: EpgGuideCatchUp = {
    watch: ({ id }, program) => {
      const found = this.rows().find(({ row }) => row.id === id);
      if (!found) return;
      if (id !== this.activeChannelId()) void this.live.play(found.channel);
      void this.live.playProgram(program);
    },
  };

  /**
   * An id from rows that have changed since may find nothing, and then the current channel plays
   * on.
   */
  activate(rowId: string): void {
    const found = this.rows().find(({ row }) => row.id === rowId);
    if (found) void this.live.play(found.channel, true);
  }

  async loadPrograms({
    channels,
    fromMs,
    toMs,
  }: EpgGuideProgramsRequest): Promise<Map<string, EpgProgram[]>> {
    const channelIds = epgKeysOf(channels);
    // Not awaited, so the programmes don't wait for pictures. Rows with a logo from the list need
    // none from the guide.
    void this.loadLogos(channels.filter(({ logoUrl }) => logoUrl === null));
    const programs = await askDesktopHost('getEpgProgramsForChannels', {
      channelIds,
      fromMs,
      toMs,
      sourceUrls: this.guideSources(),
    });
    // One entry for each requested row: rows with the same key share one list, and a row whose key
    // has no answer gets an empty one.
    return new Map(channels.map(({ id, epgKey }) => [id, programs[epgKey ?? ''] ?? []]));
  }

  guideLogoOf({ epgKey }: EpgGuideChannel): string | null {
    return this.guideLogos().get(epgKey ?? '') ?? null;
  }

  private async loadLogos(channels: readonly EpgGuideChannel[]): Promise<void> {
    // Known logos aren't asked for again. A key for which none was found isn't noted, so the next
    // load tries it once more.
    const missing = epgKeysOf(channels).filter((key) => !this.guideLogos().has(key));
    if (missing.length === 0) return;
    // Without an answer the rows keep their icon.
    const found = await this.epg.getChannelMetadataForChannels(missing, this.guideSources());
    const logos = missing.flatMap((key) => {
      const url = found.get(key)?.iconUrl?.trim();
      return url ? [[key, url] as const] : [];
    });
    // A new map, as the signal wouldn't tell its readers about a change inside the old one. It
    // builds on the logos known at this moment, so two loads that overlap keep each other's finds.
    if (logos.length > 0) this.guideLogos.update((known) => new Map([...known, ...logos]));
  }

  async loadCoverage({ channels, fromMs, toMs }: EpgGuideProgramsRequest): Promise<Set<string>> {
    const channelIds = epgKeysOf(channels);
    // The host answers with guide keys, the guide wants row ids: if 'one' is covered, all
    // requested rows with that key are in the result.
    const covered = new Set(
      await askDesktopHost('getEpgProgramCoverage', {
        channelIds,
        fromMs,
        toMs,
        sourceUrls: this.guideSources(),
      }),
    );
    return new Set(channels.filter(({ epgKey }) => covered.has(epgKey ?? '')).map(({ id }) => id));
  }

  async searchPrograms(query: string): Promise<EpgGuideSearchHit[]> {
    const chosen = this.chosen();
    // Searches the keys of all channels that `channels()` gives, whatever scope is chosen, so a
    // hit may belong to a channel without a row.
    const programs = await askDesktopHost('searchEpgPrograms', query, MOST_HITS, {
      channelKeys: uniqueTrimmed(this.live.channels().map((channel) => guideKeyOf(channel, chosen))),
      sourceUrls: this.guideSources(),
    });
    return programs.map((program) => {
      // A programme can be known under several keys, and the first row that has one of them is
      // taken. The set allows null in its type because rows without a key are looked up too.
      // Without a row, `channelId` is null and the name comes from the programme.
      const keys = new Set<string | null>(program.channelKeys);
      const row = this.channels().find(({ epgKey }) => keys.has(epgKey));
      return { program, channelId: row?.id ?? null, channelName: row?.name ?? program.channelName ?? null };
    });
  }
}

function groupOf({ group }: M3uChannel): string {
  return group.title.trim();
}

/**
 * If stripping the country prefix leaves nothing, the full name is shown. A blank logo becomes
 * null, which is what makes `loadPrograms` look for one in the guide.
 */
function toRow(channel: M3uChannel, stripPrefix: boolean): Omit<EpgGuideChannel, 'id' | 'number' | 'epgKey'> {
  return {
    name: channelDisplayName(channel.name, stripPrefix) || channel.name,
    logoUrl: channel.tvg.logo.trim() || null,
    archiveDays: hasCatchup(channel) ? catchupDaysOf(channel) : null,
  };
}

/** An untidy list may have several entries with the same id, or with the same address. */
function findActive(rows: readonly Row[], active: M3uChannel): Row | undefined {
  // The id has to match in any case. Among those entries one with the same content is best, then
  // one with the same address, then the first. `epgParams` is blanked on both sides, so a
  // difference there alone doesn't make it another channel.
  const candidates = rows.filter(({ channel }) => channel.id === active.id);
  const isSame = ({ channel }: Row): boolean =>
    hasSameContent({ ...channel, epgParams: '' }, { ...active, epgParams: '' });
  return (
    candidates.find(isSame) ?? candidates.find(({ channel }) => channel.url === active.url) ?? candidates[0]
  );
}

/**
 * Rows without a key drop out, and repeated keys are sent once: 'one', 'one', null gives just
 * 'one'.
 */
function epgKeysOf(channels: readonly EpgGuideChannel[]): string[] {
  return [...new Set(channels.flatMap(({ epgKey }) => epgKey ?? []))];
}
