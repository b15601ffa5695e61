import type { M3uChannel, ParsedM3uPlaylist } from './playlist.ts';

/** Writes a list as M3U text, or a later piece of it, which has no header. Channels are written as they were read. */
export function buildM3uText({ header, items }: Partial<ParsedM3uPlaylist>): string {
  const parts = (items ?? []).map((channel) => channel.raw || entryOf(channel));
  if (header) parts.unshift(header.raw || '#EXTM3U');
  return `${parts.join('\n').replace(/\r\n?/g, '\n')}\n`;
}

function entryOf(channel: M3uChannel): string {
  const { tvg, group, catchup, timeshift, radio, http } = channel;
  const attributes = Object.entries({
    'tvg-id': tvg.id,
    'tvg-name': tvg.name,
    'tvg-logo': tvg.logo,
    'tvg-url': tvg.url,
    'tvg-rec': tvg.rec,
    'group-title': group.title,
    catchup: catchup.type,
    'catchup-days': catchup.days,
    'catchup-source': catchup.source,
    timeshift,
    radio,
  });
  const written = attributes
    .filter(([, value]) => value)
    .map(([name, value]) => ` ${name}="${value.replaceAll('"', "'")}"`);
  const options = Object.entries(http)
    .filter(([, value]) => value)
    .map(([name, value]) => `#EXTVLCOPT:http-${name}=${value}`);
  return [`#EXTINF:-1${written.join('')},${channel.name}`, ...options, channel.url].join('\n');
}
