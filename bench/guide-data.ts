/*
 * Generates an XMLTV guide and imports it with the host's own code, for the benchmarks that need a
 * large guide. startGuideHost comes first: it writes the guide into the host's folder and adds to
 * the host what importing needs. importGuide can then run any number of times, and endGuideHost
 * closes everything and removes the folder.
 */
import { createWriteStream } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { GuideSources } from '../host/epg/guide-sources.ts';
import { endTestHost, startTestHost } from './library-data.ts';
import type { TestHost } from './library-data.ts';

export interface GuideHost extends TestHost {
  guides: GuideSources;
  /** A guide of 200,000 programmes, about 60 MB. */
  source: string;
}

const CHANNELS = 2000;
/**
 * For each channel, one an hour: 2,000 times 100 makes the 200,000 programmes.
 */
const PROGRAMS = 100;
const HOUR = 3_600_000;

/**
 * A host that is passed in is extended in place, so the caller's object and the result are the
 * same one. Without one, a new test host is started.
 */
export async function startGuideHost(host?: TestHost): Promise<GuideHost> {
  const { folder, threads } = (host ??= await startTestHost());
  const source = join(folder, 'guide.xml');
  // The generator is asked for more only as the file takes it, so the text is never in memory as a
  // whole.
  await pipeline(Readable.from(guide()), createWriteStream(source));
  const guides = new GuideSources({ folder, database: threads, onProgress: () => undefined });
  return Object.assign(host, { guides, source });
}

/**
 * The guides write through the host's threads, so they end first.
 */
export async function endGuideHost(host: GuideHost): Promise<void> {
  await host.guides.end();
  await endTestHost(host);
}

/**
 * A failure comes back as an answer, and is thrown here so that a failed import cannot pass for a
 * fast one. Another address lets the same guide count as another source.
 */
export async function importGuide({ guides, source }: GuideHost, address = source): Promise<void> {
  const trust = { trustedPrivateNetworkEpgUrls: [], trustedInsecureTlsHosts: [] };
  const { success, message } = await guides.operations.forceFetchEpg(address, trust);
  if (!success) throw new Error(message);
}

export const channelId = (number: number) => `channel-${number}.example.uk`;

function* guide(): Generator<string> {
  // A full hour, one day back: at 15:20 UTC the guide starts at 15:00 yesterday, and its 100 hours
  // end at 19:00 three days from now.
  const start = Math.floor(Date.now() / HOUR - 24) * HOUR;
  yield '<?xml version="1.0" encoding="UTF-8"?>\n<!DOCTYPE tv SYSTEM "xmltv.dtd">\n<tv>\n';
  for (let channel = 1; channel <= CHANNELS; channel++) {
    yield `<channel id="${channelId(channel)}"><display-name lang="en">Channel ${channel} HD</display-name></channel>\n`;
  }
  for (let channel = 1; channel <= CHANNELS; channel++) {
    for (let number = 0; number < PROGRAMS; number++) yield program(channel, number, start);
  }
  yield '</tv>\n';
}

/**
 * Programme 0 of channel 1 is about 7919 % 5003 = 2916 islands and the next one about 2917, so the
 * titles vary but are the same each time.
 */
function program(channel: number, number: number, start: number): string {
  const [from, to] = [number, number + 1].map((hour) => timeText(start + hour * HOUR));
  return `  <programme start="${from} +0000" stop="${to} +0000" channel="${channelId(channel)}">
    <title lang="en">Stories of the ${(channel * 7919 + number) % 5003} islands</title>
    <desc lang="en">A new episode with guests, pictures &amp; music from the harbour.</desc>
    <category lang="en">Documentary</category>
    <episode-num system="xmltv_ns">1.${number}.</episode-num>
  </programme>\n`;
}

function timeText(milliseconds: number): string {
  // Keeps the digits of the ISO time and cuts the three of the milliseconds: 17 digits become the
  // 14 of YYYYMMDDhhmmss. The time is in UTC, as the +0000 behind it says.
  return new Date(milliseconds).toISOString().replace(/\D/g, '').slice(0, 14);
}
