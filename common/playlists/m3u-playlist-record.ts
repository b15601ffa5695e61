/*
 * Turns a parsed M3U list into the record of a new one. Guides are detected and normalised first;
 * then each channel is copied with an id of its own and, where its `#KODIPROP` lines tell of
 * encryption, with `drm`. The parsed channels stay as they were.
 */
import { randomUuid, randomUuids } from '../identifiers.ts';
import { detectEpgUrls, normalizeEpgUrlSelection } from './epg-urls.ts';
import { parseKodiDrm } from './kodi-drm.ts';
import type { M3uChannel, ParsedM3uPlaylist, Playlist } from './playlist.ts';

/** Makes the record of a new M3U list. `source` is its address or path; a list from text has none. */
export function createM3uPlaylistRecord(
  title: string,
  parsed: ParsedM3uPlaylist,
  source: string,
  uploadType: 'URL' | 'FILE' | 'TEXT',
): Playlist {
  const { detectedEpgUrls, enabledEpgUrls } = detectEpgUrls(parsed);
  const guides = normalizeEpgUrlSelection({ detectedEpgUrls, enabledEpgUrls });
  const now = new Date().toISOString();
  return {
    _id: randomUuid(),
    filename: title,
    title,
    count: parsed.items.length,
    playlist: { ...parsed, items: toStoredChannels(parsed.items) },
    importDate: now,
    lastUsage: now,
    favorites: [],
    autoRefresh: false,
    ...(guides.epgUrls.length > 0 && { epgUrls: guides.epgUrls }),
    ...(guides.detectedEpgUrls.length > 0 && { detectedEpgUrls: guides.detectedEpgUrls }),
    ...(uploadType === 'URL' && { url: source }),
    ...(uploadType === 'FILE' && { filePath: source }),
  };
}

function toStoredChannels(channels: M3uChannel[]): M3uChannel[] {
  const ids = randomUuids(channels.length);
  return channels.map((channel, index) => {
    const drm = parseKodiDrm(channel.raw);
    // The id stands after the spread, so it replaces whatever id the channel came with; `drm` is
    // left out altogether when nothing was read.
    return { ...channel, id: ids[index], ...(drm && { drm }) };
  });
}
