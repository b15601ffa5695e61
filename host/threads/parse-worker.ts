import { readXtreamList } from '../../common/portals/xtream-list.ts';
import { createM3uPlaylistRecord } from '../../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../../common/playlists/parse-m3u.ts';
import type { Playlist } from '../../common/playlists/playlist.ts';
import { decodeText } from '../../common/text/decode-text.ts';
import { GrowingBytes } from './growing-bytes.ts';
import { toJsonLines } from './json-lines.ts';
import { findJson } from './json-text.ts';
import type { PlaylistText } from './parse-thread.ts';
import { serveThread } from './thread-port.ts';

const MOST_BYTES = 2 ** 30;
const ITEMS_AT_ONCE = 500;

serveThread({
  findJson: ({ bytes, mostBytes }: { bytes: Uint8Array; mostBytes: number }) => findJson(bytes, mostBytes),
  xtreamList: (answer: Uint8Array) =>
    toJsonLines(readXtreamList(JSON.parse(new TextDecoder().decode(answer)))),
  playlist({ bytes, title, source, kind, userAgent, mostChannels }: PlaylistText) {
    const record = createM3uPlaylistRecord(title, parseM3u(decodeText(bytes), mostChannels), source, kind);
    return toJson(userAgent ? { ...record, userAgent } : record);
  },
});

/** Bit by bit: in one text, a long list would take several times its room. */
function toJson({ playlist, ...record }: Playlist): Uint8Array {
  const { items = [], ...rest } = playlist ?? {};
  const json = new GrowingBytes(MOST_BYTES);
  const add = (text: string) => json.add(Buffer.from(text));
  add(`{"playlist":{"items":[`);
  for (let at = 0; at < items.length; at += ITEMS_AT_ONCE) {
    add((at > 0 ? ',' : '') + JSON.stringify(items.slice(at, at + ITEMS_AT_ONCE)).slice(1, -1));
  }
  add(`],${JSON.stringify(rest).slice(1)},${JSON.stringify(record).slice(1)}`);
  return json.finish();
}
