import { Injectable } from '@angular/core';

const EPG_REFILL_CLAIM_WINDOW_MS = 300_000;

function epgRefillClaimKey(playlistId: string | null | undefined, streamId: string | number): string {
  return `${playlistId ?? ''}:${streamId}`;
}

/** Lets a channel whose guide has nothing current be asked for again only every five minutes. */
@Injectable({ providedIn: 'root' })
export class EpgRefillService {
  private readonly claimedAt = new Map<string, number>();

  /** Whether the channel may be asked for now. */
  claim(playlistId: string | null | undefined, streamId: string | number, nowMs: number): boolean {
    const key = epgRefillClaimKey(playlistId, streamId);
    const claimedAt = this.claimedAt.get(key);
    if (claimedAt !== undefined && !isExpired(claimedAt, nowMs)) return false;
    this.claimedAt.set(key, nowMs);
    return true;
  }

  release(playlistId: string | null | undefined, streamId: string | number): void {
    this.claimedAt.delete(epgRefillClaimKey(playlistId, streamId));
  }

  forgetExpired(nowMs: number): void {
    for (const [key, claimedAt] of this.claimedAt) {
      if (isExpired(claimedAt, nowMs)) this.claimedAt.delete(key);
    }
  }
}

function isExpired(claimedAt: number, nowMs: number): boolean {
  return nowMs - claimedAt >= EPG_REFILL_CLAIM_WINDOW_MS;
}
