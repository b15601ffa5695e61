/*
 * Feeds the guide from one of two origins: a thousand generated channels with sample programmes,
 * or a playlist whose programmes are asked of the desktop host. A single flag decides which, and
 * loading, coverage and search all branch on it. Channels have an id for the guide and a key for
 * the programme data, and the answers are translated from keys back to ids. Scope, active channel
 * and live state are signals that the guide and the page share.
 */
import { computed, Injectable, signal } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { parseM3u } from '~common/playlists/parse-m3u';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { programStartMs, programStopMs } from '~/core/epg/program-times';
import type {
  EpgGuideChannel,
  EpgGuideProgramsRequest,
  EpgGuideScope,
  EpgGuideSearchHit,
  EpgGuideSource,
} from '~/epg/guide/epg-guide-source';
import { guideKeyOf } from '~/playlists/guides/guide-keys';
import { SAMPLE_GUIDES } from '../guide/sample-programs';
import { SAMPLE_NAMES, sampleLogo } from '../widgets/samples';

const SAMPLE_COUNT = 1000;
/**
 * The position matters, as it sets how many channels a scope leaves out.
 */
const SCOPES: EpgGuideScope[] = [
  { id: 'all', label: 'All channels', kind: 'all' },
  { id: 'favorites', label: 'Favorites', kind: 'favorites' },
  { id: 'group:News', label: 'News', kind: 'group' },
];

/** Channels with fixed programmes, or those of a list with what the desktop host knows of them. */
@Injectable()
export class TrialGuideSource implements EpgGuideSource {
  private readonly allChannels = signal<readonly EpgGuideChannel[]>(sampleChannels());
  private readonly isSample = signal(true);
  private readonly guides = SAMPLE_GUIDES;
  /**
   * Built once per instance, so later requests reuse the same programmes instead of generating
   * days anew.
   */
  private readonly samplePrograms = { days: this.guides.days(), untidy: this.guides.untidy() };

  readonly scopes = signal(SCOPES);
  readonly scopeId = signal('all');
  readonly channels = computed(() => {
    // The steps are 1, 4 and 7: 'all' keeps every channel, 'favorites' those at index 0, 4, 8, and
    // News those at 0, 7, 14. Index 0 is in all of them.
    const step = SCOPES.findIndex(({ id }) => id === this.scopeId()) * 3 + 1;
    return this.allChannels().filter((_, index) => index % step === 0);
  });
  readonly activeChannelId = signal<string | null>('12');
  readonly livePlayback = signal(true);
  readonly lastEvent = signal('');
  readonly catchUp = {
    watch: (channel: EpgGuideChannel, program: EpgProgram): void => {
      this.activeChannelId.set(channel.id);
      // Watching an earlier programme leaves live playback; activate() returns to it.
      this.livePlayback.set(false);
      this.lastEvent.set(`watch: ${program.title}`);
    },
  };

  setScope(id: string): void {
    this.scopeId.set(id);
  }

  activate(channelId: string): void {
    this.activeChannelId.set(channelId);
    this.livePlayback.set(true);
  }

  async useList(address: string): Promise<void> {
    // Fetched and parsed before anything is set, so a failed request leaves the former channels in
    // place.
    const { items } = parseM3u(await (await fetch(address)).text());
    this.isSample.set(false);
    this.allChannels.set(
      items.map((channel, index) => ({
        id: String(index),
        number: index + 1,
        name: channel.name ?? '',
        logoUrl: channel.tvg?.logo || null,
        epgKey: guideKeyOf(channel, undefined),
        archiveDays: 0,
      })),
    );
  }

  async loadPrograms({
    channels,
    fromMs,
    toMs,
  }: EpgGuideProgramsRequest): Promise<ReadonlyMap<string, readonly EpgProgram[]>> {
    // The map is keyed by channel id and has an entry for each requested channel, with an empty
    // list where there are no programmes.
    if (this.isSample()) return new Map(channels.map((one) => [one.id, this.sampleOf(one, fromMs, toMs)]));
    const channelIds = keysOf(channels);
    const answer = await askDesktopHost('getEpgProgramsForChannels', { channelIds, fromMs, toMs });
    // The host answers by guide key, so several channels with one key all receive the same
    // programmes.
    return new Map(channels.map(({ id, epgKey }) => [id, answer[epgKey ?? ''] ?? []]));
  }

  async loadCoverage({ channels, fromMs, toMs }: EpgGuideProgramsRequest): Promise<ReadonlySet<string>> {
    if (this.isSample()) {
      return new Set(
        channels.filter((one) => this.sampleOf(one, fromMs, toMs).length > 0).map(({ id }) => id),
      );
    }
    const answer = await askDesktopHost('getEpgProgramCoverage', {
      channelIds: keysOf(channels),
      fromMs,
      toMs,
    });
    // A set, because the host names covered keys while the guide wants the ids of the channels
    // that use them.
    const covered = new Set(answer);
    return new Set(channels.filter(({ epgKey }) => covered.has(epgKey ?? '')).map(({ id }) => id));
  }

  async searchPrograms(query: string): Promise<EpgGuideSearchHit[]> {
    const channels = this.channels();
    // Samples are sought in the tidy days only. Those span six days, so 'Matinee' is found six
    // times. The host gets the keys of the current scope and 20 as its third argument.
    const hits = this.isSample()
      ? this.samplePrograms.days
          .filter(({ title }) => title.toLowerCase().includes(query.toLowerCase()))
          .map((program) => ({ ...program, channelKeys: [program.channel] }))
      : await askDesktopHost('searchEpgPrograms', query, 20, { channelKeys: keysOf(channels) });
    return hits.map((program) => {
      // The first channel with a fitting key stands for the hit, even if others share it; without
      // one, id and name are null. Sample hits have the key 'river', which belongs to the first
      // channel.
      const channel = channels.find(({ epgKey }) => program.channelKeys.includes(epgKey ?? ''));
      return { channelId: channel?.id ?? null, channelName: channel?.name ?? null, program };
    });
  }

  /** Every fifth channel has none; the others begin their day a little later each. */
  private sampleOf({ number }: EpgGuideChannel, fromMs: number, toMs: number): EpgProgram[] {
    if (number % 5 === 0) return [];
    // Channel 12 gives 12 % 7 = 5, so 3000 seconds or 50 minutes; channel 7 is not shifted.
    const shiftSeconds = (number % 7) * 600;
    // Channels 9, 18 and 27 get the untidy guide, while 45 has already left with nothing. The
    // filter keeps whatever overlaps the window, so a programme that ends exactly at fromMs is
    // dropped.
    return (number % 9 === 0 ? this.samplePrograms.untidy : this.samplePrograms.days)
      .map((program) => ({
        ...program,
        startTimestamp: (program.startTimestamp ?? 0) + shiftSeconds,
        stopTimestamp: program.stopTimestamp && program.stopTimestamp + shiftSeconds,
      }))
      .filter((program) => programStopMs(program) > fromMs && programStartMs(program) < toMs);
  }
}

function keysOf(channels: readonly EpgGuideChannel[]): string[] {
  // The set makes sure that a key shared by several channels is asked for once.
  return [...new Set(channels.map(({ epgKey }) => epgKey ?? ''))];
}

function sampleChannels(): EpgGuideChannel[] {
  const names = [
    'River HD',
    'Channel One',
    'North Sea HD',
    'Piazza',
    'Primera',
    'Fjord',
    'Aurora 2',
    'Lumen',
  ];
  // The number after the name grows with each round of eight: index 8 is 'River HD 2'. Every third
  // channel has a logo, and index 10, 21 and so on have no guide key.
  return Array.from({ length: SAMPLE_COUNT }, (_, index) => ({
    id: String(index + 1),
    number: index + 1,
    name:
      index === 12 ? SAMPLE_NAMES.unbroken : `${names[index % names.length]} ${Math.floor(index / 8) + 1}`,
    logoUrl: index % 3 === 0 ? sampleLogo(names[index % names.length].slice(0, 3).toUpperCase()) : null,
    epgKey: index % 11 === 10 ? null : index === 0 ? 'river' : `sample-${index}`,
    archiveDays: 0,
  }));
}
