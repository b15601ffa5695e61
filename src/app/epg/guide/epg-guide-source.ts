import { InjectionToken, type Signal } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';

/** A row of the guide. */
export interface EpgGuideChannel {
  /** Unique within the list. */
  id: string;
  number: number;
  name: string;
  logoUrl: string | null;
  /** The guide channel that has its programmes. */
  epgKey: string | null;
  /** How many days back its archive goes, 0 when that is not known; null without one. */
  archiveDays: number | null;
}

/** A part of the channels that the user can choose. */
export interface EpgGuideScope {
  id: string;
  label: string;
  kind: 'all' | 'favorites' | 'group';
}

export interface EpgGuideSearchHit {
  /** Null when no channel of the list has the programme. */
  channelId: string | null;
  channelName: string | null;
  program: EpgProgram;
}

/** Channels and a span of real time, in epoch milliseconds. */
export interface EpgGuideProgramsRequest {
  channels: readonly EpgGuideChannel[];
  fromMs: number;
  toMs: number;
}

export interface EpgGuideCatchUp {
  watch(channel: EpgGuideChannel, program: EpgProgram): void;
}

/** What the page that shows the full guide gives it. */
export interface EpgGuideSource {
  /** Another list object says that the channels have changed. */
  readonly channels: Signal<readonly EpgGuideChannel[]>;
  readonly scopes: Signal<readonly EpgGuideScope[]>;
  readonly scopeId: Signal<string>;
  setScope(id: string): void;

  /** The one that plays. */
  readonly activeChannelId: Signal<string | null>;
  /** False while the active channel plays an earlier programme. Absent: always live. */
  readonly livePlayback?: Signal<boolean>;
  activate(channelId: string): void;

  /** The guide's logo for a channel that has none in its list; it may come later. */
  guideLogoOf?(channel: EpgGuideChannel): string | null;

  /** By channel id; channels without programmes may be missing. Asked only for channels with a guide key. */
  loadPrograms(request: EpgGuideProgramsRequest): Promise<ReadonlyMap<string, readonly EpgProgram[]>>;
  /** The ids of the channels that have any programme. */
  loadCoverage(request: EpgGuideProgramsRequest): Promise<ReadonlySet<string>>;
  /** Absent: programmes cannot be searched. */
  searchPrograms?(query: string): Promise<readonly EpgGuideSearchHit[] | null | undefined>;
  /** Absent: no channel has an archive. */
  readonly catchUp?: EpgGuideCatchUp;
}

export const EPG_GUIDE_SOURCE = new InjectionToken<EpgGuideSource>('EPG_GUIDE_SOURCE');

export function hasEpgKey(channel: EpgGuideChannel): boolean {
  return !!channel.epgKey?.trim();
}
