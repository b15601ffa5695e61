/*
 * Writes the texts that tell a player which segments to fetch: HLS lists, the DASH manifest and
 * WebVTT subtitles. All of them rest on one rule, that segment n covers the 4 seconds from n * 4
 * on, counted from the epoch for live channels and from zero for recordings. Nothing is stored
 * between calls; a live text follows from the clock alone, so it has to be built anew for each
 * request. The master list and the manifest name addresses under `/media/`, which the routes
 * answer with further lists or with segments.
 */
import { SEGMENT_SECONDS, epoch, newestSegment } from './loops.ts';

/**
 * Six segments make 24 seconds, the window that both the HLS lists and the DASH manifest offer.
 */
const LIVE_SEGMENTS = 6;
/**
 * Each name is also the folder of the track, so a new one needs its media and a place in the
 * routes' list of tracks.
 */
const QUALITIES = [
  { name: '360p', size: [640, 360], bandwidth: 190_000, codec: 'avc1.64001f' },
  { name: '180p', size: [320, 180], bandwidth: 90_000, codec: 'avc1.640015' },
];
const LANGUAGES = [
  { code: 'en', name: 'English', track: 'english' },
  { code: 'de', name: 'Deutsch', track: 'german' },
];
const SOUND = { codec: 'mp4a.40.2', bandwidth: 50_000 };

/** `seconds` make a list with an end; without them it is the last half minute of a live channel. */
interface Length {
  seconds?: number;
}

/**
 * Whole segments only, and at least one: 120 seconds give 30, while 1 second rounds to 0 and is
 * raised to 1.
 */
export const segmentsIn = (seconds: number) => Math.max(1, Math.round(seconds / SEGMENT_SECONDS));

/** An HLS list of numbered segments; `initialisation` is the address of what comes before them, where there is one. */
export function hlsSegments(
  { seconds }: Length,
  address: (number: number) => string,
  initialisation?: string,
): string {
  const newest = newestSegment();
  // Zero counts as no length and gives a live list. Right after the start the newest segment is
  // 14, so the list runs from 9 to 14.
  const [first, last] = seconds ? [0, segmentsIn(seconds) - 1] : [newest - LIVE_SEGMENTS + 1, newest];
  // The media sequence is the segment's own number, so a player that loads the list again can tell
  // which entries it already knows.
  const lines = [
    '#EXTM3U',
    `#EXT-X-VERSION:${initialisation ? 7 : 3}`,
    `#EXT-X-TARGETDURATION:${SEGMENT_SECONDS}`,
    `#EXT-X-MEDIA-SEQUENCE:${first}`,
  ];
  if (seconds) lines.push('#EXT-X-PLAYLIST-TYPE:VOD');
  if (initialisation) lines.push(`#EXT-X-MAP:URI="${initialisation}"`);
  if (!seconds) {
    lines.push(`#EXT-X-PROGRAM-DATE-TIME:${new Date(epoch + first * SEGMENT_SECONDS * 1000).toISOString()}`);
  }
  for (let number = first; number <= last; number++)
    lines.push(`#EXTINF:${SEGMENT_SECONDS}.0,`, address(number));
  if (seconds) lines.push('#EXT-X-ENDLIST');
  return lines.join('\n') + '\n';
}

/** The HLS list of lists: two qualities, two languages to hear and to read. */
export function hlsMaster({ seconds }: Length): string {
  // The length travels on in the query, because the inner lists are requested separately and would
  // otherwise come back as live ones.
  const list = (name: string) => `/media/${name}.m3u8${seconds ? `?seconds=${seconds}` : ''}`;
  const lines = ['#EXTM3U', '#EXT-X-VERSION:7', '#EXT-X-INDEPENDENT-SEGMENTS'];
  for (const { code, name, track } of LANGUAGES) {
    const isFirst = code === 'en' ? 'YES' : 'NO';
    const about = `NAME="${name}",LANGUAGE="${code}",AUTOSELECT=YES`;
    lines.push(
      `#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="sound",${about},DEFAULT=${isFirst},URI="${list(`tracks/${track}`)}"`,
      `#EXT-X-MEDIA:TYPE=SUBTITLES,GROUP-ID="text",${about},DEFAULT=NO,FORCED=NO,URI="${list(`subtitles/${code}`)}"`,
    );
  }
  // Sound comes as a track of its own, so its rate is added to that of the picture: 190,000 +
  // 50,000 = 240,000 for 360p.
  for (const { name, size, bandwidth, codec } of QUALITIES) {
    lines.push(
      `#EXT-X-STREAM-INF:BANDWIDTH=${bandwidth + SOUND.bandwidth},RESOLUTION=${size.join('x')},FRAME-RATE=25,` +
        `CODECS="${codec},${SOUND.codec}",AUDIO="sound",SUBTITLES="text"`,
      list(`tracks/${name}`),
    );
  }
  return lines.join('\n') + '\n';
}

const LINES: Record<string, string[]> = {
  en: ['The hand sets out.', 'A quarter is done.', 'Half way round.', 'Nearly home.'],
  de: ['Der Zeiger läuft los.', 'Ein Viertel ist geschafft.', 'Die Hälfte ist um.', 'Gleich ist er da.'],
};

/**
 * Cuts the time of day out of an ISO date: 20.2 seconds become `00:00:20.200`.
 */
const vttTime = (seconds: number) => new Date(seconds * 1000).toISOString().slice(11, 23);

/** The subtitles of one segment, in the times of the whole stream. */
export function subtitleSegment(language: string, number: number): string {
  const start = number * SEGMENT_SECONDS;
  const line = LINES[language][number % LINES[language].length];
  return [
    'WEBVTT',
    'X-TIMESTAMP-MAP=MPEGTS:0,LOCAL:00:00:00.000',
    '',
    `${vttTime(start + 0.2)} --> ${vttTime(start + SEGMENT_SECONDS - 0.2)}`,
    line,
    '',
  ].join('\n');
}

/** The DASH description of the same tracks, or of the encrypted ones with the id of their key. */
export function dashManifest({ seconds }: Length, keyId?: string): string {
  const folder = keyId ? 'protected' : 'tracks';
  // `$Number$` stays in the text as it is, for the player to fill in. Only `m4s` tracks have an
  // initialisation segment; subtitles go without.
  const template = (path: string, ending: string) =>
    `<SegmentTemplate timescale="1" duration="${SEGMENT_SECONDS}" startNumber="0" media="/media/${path}/$Number$.${ending}"` +
    (ending === 'm4s' ? ` initialization="/media/${path}/init.mp4"/>` : '/>');
  // Puts hyphens into 32 hex digits to group them 8-4-4-4-12. The pattern covers the first 20, and
  // the last 12 follow unchanged.
  const uuid = keyId?.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
  const protection = keyId
    ? `<ContentProtection schemeIdUri="urn:mpeg:dash:mp4protection:2011" value="cenc" cenc:default_KID="${uuid}"/>
      <ContentProtection schemeIdUri="urn:uuid:e2719d58-a985-b3c9-781a-b030af78d30e" value="ClearKey1.0"/>`
    : '';
  // With a key only the first quality is listed, and below only the first language, matching the
  // `protected` tracks that the routes accept. A slice up to `undefined` keeps the whole array.
  const video = QUALITIES.slice(0, keyId ? 1 : undefined).map(
    ({ name, size: [width, height], bandwidth, codec }) =>
      `<Representation id="${name}" codecs="${codec}" width="${width}" height="${height}" frameRate="25" bandwidth="${bandwidth}">
        ${template(`${folder}/${name}`, 'm4s')}
      </Representation>`,
  );
  const sounds = LANGUAGES.slice(0, keyId ? 1 : undefined).map(
    ({
      code,
      track,
    }) => `<AdaptationSet contentType="audio" mimeType="audio/mp4" lang="${code}" segmentAlignment="true">
      ${protection}
      <Representation id="${track}" codecs="${SOUND.codec}" audioSamplingRate="48000" bandwidth="${SOUND.bandwidth}">
        ${template(`${folder}/${track}`, 'm4s')}
      </Representation>
    </AdaptationSet>`,
  );
  const texts = LANGUAGES.map(
    ({ code }) => `<AdaptationSet contentType="text" mimeType="text/vtt" lang="${code}">
      <Role schemeIdUri="urn:mpeg:dash:role:2011" value="subtitle"/>
      <Representation id="text-${code}" bandwidth="100">${template(`subtitles/${code}`, 'vtt')}</Representation>
    </AdaptationSet>`,
  );
  // A recording states its length in whole segments, so 121 seconds become `PT120S`. A live
  // manifest starts at the epoch, which makes the player's count of segments agree with the
  // numbers in the addresses.
  const timing = seconds
    ? `type="static" mediaPresentationDuration="PT${segmentsIn(seconds) * SEGMENT_SECONDS}S"`
    : `type="dynamic" availabilityStartTime="${new Date(epoch).toISOString()}" minimumUpdatePeriod="PT30S" ` +
      `timeShiftBufferDepth="PT${LIVE_SEGMENTS * SEGMENT_SECONDS}S" suggestedPresentationDelay="PT${2 * SEGMENT_SECONDS}S"`;
  // The manifest carries the current time for players to set their clock by, so an old copy would
  // lead them to the wrong live segments.
  return `<?xml version="1.0" encoding="UTF-8"?>
<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" xmlns:cenc="urn:mpeg:cenc:2013" profiles="urn:mpeg:dash:profile:isoff-live:2011" minBufferTime="PT${SEGMENT_SECONDS}S" ${timing}>
  <Period id="0" start="PT0S">
    <AdaptationSet contentType="video" mimeType="video/mp4" segmentAlignment="true" startWithSAP="1">
      ${protection}
      ${video.join('\n      ')}
    </AdaptationSet>
    ${[...sounds, ...texts].join('\n    ')}
  </Period>
  <UTCTiming schemeIdUri="urn:mpeg:dash:utc:direct:2014" value="${new Date().toISOString()}"/>
</MPD>
`;
}
