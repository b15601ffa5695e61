/*
 * Compares the M3U parser with JSON.parse. The JSON is made from the parser's own result, so both
 * end with the same content, and the limit of 1 means that parsing may take no longer than reading
 * that JSON.
 */
import { parseM3u } from '../common/playlists/parse-m3u.ts';
import type { Measurement } from './measurement.ts';

/** About 200 characters for each channel, as providers write them. */
function m3uText(channels: number): string {
  // A heading and two lines for each channel. The remainder by 97 spreads the channels over as
  // many groups, so channel 100 is in Group 3.
  const lines = ['#EXTM3U x-tvg-url="http://guide.example.com/epg.xml.gz"'];
  for (let number = 1; number <= channels; number++) {
    const name = `UK: Channel ${number} HD`;
    const logo = `http://logos.example.com/${number}.png`;
    lines.push(
      `#EXTINF:-1 tvg-id="ch${number}.uk" tvg-name="${name}" tvg-logo="${logo}" group-title="Group ${number % 97}",${name}`,
      `http://example.com:8080/username/password/${number}`,
    );
  }
  return lines.join('\n');
}

export const measurement: Measurement<{ text: string; json: string }> = {
  name: 'Reading an M3U list of 200,000 channels, against reading the same from JSON',
  setUp() {
    const text = m3uText(200_000);
    return { text, json: JSON.stringify(parseM3u(text)) };
  },
  run: ({ text }) => parseM3u(text),
  limit: { times: 1, reference: ({ json }) => JSON.parse(json) },
};
