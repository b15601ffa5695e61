import { Injectable } from '@angular/core';

/** Sources that the user wants to see refreshed: their pages show the import although they have a list. */
@Injectable({ providedIn: 'root' })
export class XtreamRefreshRequests {
  private readonly playlistIds = new Set<string>();

  add(playlistId: string): void {
    this.playlistIds.add(playlistId);
  }

  /** Answers it once. */
  take(playlistId: string): boolean {
    return this.playlistIds.delete(playlistId);
  }
}
