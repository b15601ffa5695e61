import { readXtreamList } from '../../common/portals/xtream-list.ts';
import { createM3uPlaylistRecord } from '../../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../../common/playlists/parse-m3u.ts';
import { decodeText } from '../../common/text/decode-text.ts';
import { toJsonLines } from './json-lines.ts';
import { findJson } from './json-text.ts';
import type { PlaylistText } from './parse-thread.ts';
import { serveThread } from './thread-port.ts';

serveThread({
  findJson: ({ bytes, mostBytes }: { bytes: Uint8Array; mostBytes: number }) => findJson(bytes, mostBytes),
  xtreamList: (answer: Uint8Array) =>
    toJsonLines(readXtreamList(JSON.parse(new TextDecoder().decode(answer)))),
  playlist({ bytes, title, source, kind, userAgent, mostChannels }: PlaylistText) {
    const record = createM3uPlaylistRecord(title, parseM3u(decodeText(bytes), mostChannels), source, kind);
    return userAgent ? { ...record, userAgent } : record;
  },
});
