import { InjectionToken, type Signal } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { ChannelSort } from '~/widgets/channels/channel-sort';
import type { GridItem } from '~/widgets/grid/grid-item';

/** A channel or station, as its portal gives it. */
export interface LiveChannel extends GridItem {
  readonly name: string;
}

/** What a list shows of a channel. It is asked for those that are drawn alone. */
export interface LiveChannelRow {
  readonly name: string;
  readonly logo: string;
  readonly isFavorite: boolean;
  /** The programme on air, and how much of it is over in whole percent. */
  readonly program: EpgProgram | null;
  readonly progress: number;
  readonly catchupAvailable?: boolean;
  readonly catchupDays?: number;
  readonly isRadio: boolean;
}

/** The channels that can be watched, without those that the parental lock withholds. */
export interface LiveChannelLists<Channel> {
  /** Absent where the portal's order is the only one. */
  readonly sort?: ChannelSort;
  readonly searchTerm: Signal<string>;
  /** Of the chosen category, or all. */
  readonly ofCategory: Signal<readonly Channel[]>;
  /** The same as far as the search finds them. */
  readonly shown: Signal<readonly Channel[]>;
  /** Whether there is nothing to show yet. */
  readonly isLoading: Signal<boolean>;
  /** How many of all channels have come, while they are fetched piece by piece; else empty. */
  readonly progress?: Signal<string>;
  /** Where lists come page by page. */
  readonly pages?: LiveChannelPages;
  /** Fetches all channels anew. */
  readonly refresh?: {
    readonly isOffered: Signal<boolean>;
    readonly isRunning: Signal<boolean>;
    start(): void;
  };
}

export interface LiveChannelPages {
  /** How many channels are still to come, as far as the portal tells. */
  readonly remaining: Signal<number>;
  readonly isLoading: Signal<boolean>;
  /** Whether the last page, which may be the first one, could not be had. */
  readonly hasFailed: Signal<boolean>;
  /** What the portal said, for the user. */
  readonly reason?: Signal<string | null>;
  /** To be called when the end of the list comes into sight. */
  loadMore(): void;
  retry(): void;
}

/** Starts channels. */
export interface LiveChannelSwitch<Channel> {
  /** Whether the list could show the playing channel, but shows others. */
  readonly canReveal: Signal<boolean>;
  /** Plays a channel that the user has chosen from a list, the one beside the player unless another one is given. */
  play(channel: Channel, list?: readonly Channel[], opensWindow?: boolean): void;
  reveal(): void;
  /** To the station before or after the one that plays. */
  step(direction: 'up' | 'down'): void;
}

/** What the rows of the lists show and do. */
export interface LiveChannelRows<Channel> {
  /** Whether they have room for a programme. */
  readonly showPrograms: Signal<boolean>;
  readonly canMapGuide: Signal<boolean>;
  idOf(channel: Channel): string | number;
  rowOf(channel: Channel): LiveChannelRow;
  /** Loads what the channels lack from now on, as long as the caller lives. */
  follow(channels: Signal<readonly Channel[]>): void;
  toggleFavorite(channel: Channel): void;
  /** Lets the user choose another guide channel. */
  mapGuide(channel: Channel): void;
}

/** A portal as its live page needs it: each concern is an object of its own. */
export interface LiveSource<Channel extends LiveChannel = LiveChannel> {
  readonly title: Signal<string>;
  /** Null while none is chosen. */
  readonly categoryName: Signal<string | null>;
  /** Another value says that another list is shown. */
  readonly listKey: Signal<string>;
  readonly lists: LiveChannelLists<Channel>;
  readonly switcher: LiveChannelSwitch<Channel>;
  readonly rows: LiveChannelRows<Channel>;
}

/** Given by the live page of each kind of portal. */
export const LIVE_SOURCE = new InjectionToken<LiveSource>('LIVE_SOURCE');
