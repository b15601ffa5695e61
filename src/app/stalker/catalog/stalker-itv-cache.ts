import { Injectable } from '@angular/core';
import { ItvChannelList } from './itv-channel-list';

/** The channel lists of the portals that were opened since the program started. */
@Injectable({ providedIn: 'root' })
export class StalkerItvCache {
  private readonly lists = new Map<string, ItvChannelList>();

  /** The key names source and connection, so that another address begins anew. */
  listOf(portalKey: string): ItvChannelList {
    const list = this.lists.get(portalKey) ?? new ItvChannelList();
    this.lists.set(portalKey, list);
    return list;
  }
}
