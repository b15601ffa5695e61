import { inject, Injectable } from '@angular/core';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import type { OfflineDetail } from './offline-detail';
import { needsMetadataRefresh, offlineTitle, refreshedSnapshot } from './offline-metadata';

/** Renews what is kept of downloaded titles, each at most once while the program runs. */
@Injectable({ providedIn: 'root' })
export class OfflineMetadataService {
  private readonly downloads = inject(DownloadsService);
  private readonly tmdb = inject(TmdbEnrichmentService);
  private readonly renewed = new Set<string>();

  /** Nothing rejects: what can't be renewed stays as it is, and is tried again at the next visit. */
  async refresh(detail: OfflineDetail, language: string): Promise<void> {
    const { kind, download, snapshot } = detail;
    const { id, playlistId, seriesXtreamId } = download;
    const key = JSON.stringify([language, playlistId, kind === 'series' ? (seriesXtreamId ?? id) : id, kind]);
    const isDue = this.tmdb.isEnabled() && needsMetadataRefresh(snapshot, language, Date.now());
    if (!isDue || this.renewed.has(key)) return;
    this.renewed.add(key);
    const query = { ...snapshot, title: offlineTitle(detail) };
    const details = await (kind === 'movie' ? this.tmdb.enrichMovie(query) : this.tmdb.enrichTv(query));
    const isStored =
      details !== null &&
      (await this.downloads.updateMetadata(id, refreshedSnapshot(detail, details, language))).success;
    if (!isStored) this.renewed.delete(key);
  }
}
