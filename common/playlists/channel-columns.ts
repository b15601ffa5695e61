/*
 * Turns channels into one list for each field, and back. A channel is found again by its position
 * alone, so all lists have the length and order of `id`. Columns that are empty throughout are
 * dropped on the way out and read as empty texts on the way back. `raw` travels apart and is
 * handed in again by position.
 */
import { emptyChannel } from './m3u-attributes.ts';
import type { ChannelDrm, M3uChannel } from './playlist.ts';

/**
 * The names here make both the type and the columns written. `fromColumns` spells them out by
 * hand: a field added only here is stored but lost on reading.
 */
const TEXTS = {
  name: ({ name }) => name,
  url: ({ url }) => url,
  radio: ({ radio }) => radio,
  timeshift: ({ timeshift }) => timeshift,
  epgParams: ({ epgParams }) => epgParams,
  groupTitle: ({ group }) => group.title,
  tvgId: ({ tvg }) => tvg.id,
  tvgName: ({ tvg }) => tvg.name,
  tvgUrl: ({ tvg }) => tvg.url,
  tvgLogo: ({ tvg }) => tvg.logo,
  tvgRec: ({ tvg }) => tvg.rec,
  catchupType: ({ catchup }) => catchup.type,
  catchupDays: ({ catchup }) => catchup.days,
  catchupSource: ({ catchup }) => catchup.source,
  userAgent: ({ http }) => http['user-agent'],
  referrer: ({ http }) => http.referrer,
  origin: ({ http }) => http.origin,
} satisfies Record<string, (channel: M3uChannel) => string>;

/**
 * Channels without `raw`, as a list for each field: a browser reads these in a quarter of the time that it takes for
 * records. Fields that none of the channels has are left out.
 */
export type ChannelColumns = {
  id: string[];
  /**
   * Keeps a gap for each channel without one, so that positions still match.
   */
  drm?: (ChannelDrm | undefined)[];
} & { [Name in keyof typeof TEXTS]?: string[] };

/**
 * Its `catchup` and `http` are shared by the channels that have none: changing them in one channel
 * would change them in the others.
 */
const EMPTY = emptyChannel();

export function toColumns(channels: readonly M3uChannel[]): ChannelColumns {
  const columns: ChannelColumns = { id: channels.map(({ id }) => id) };
  if (channels.some(({ drm }) => drm)) columns.drm = channels.map(({ drm }) => drm);
  for (const name of Object.keys(TEXTS) as (keyof typeof TEXTS)[]) {
    const texts = channels.map(TEXTS[name]);
    // One text is enough to keep the whole column: `radio` of two channels may be `['', 'true']`.
    if (texts.some(Boolean)) columns[name] = texts;
  }
  return columns;
}

/** `raw` may be empty. */
export function fromColumns(columns: ChannelColumns, raw: readonly string[]): M3uChannel[] {
  // Stands in for each column left out, at full length, so that reading at a position gives an
  // empty text and not undefined.
  const none = columns.id.map(() => '');
  const { name = none, url = none, radio = none, timeshift = none, epgParams = none } = columns;
  const { groupTitle = none, tvgId = none, tvgName = none, tvgUrl = none, tvgLogo = none } = columns;
  const { tvgRec = none, catchupType = none, catchupDays = none, catchupSource = none } = columns;
  const { userAgent = none, referrer = none, origin = none, drm } = columns;
  return columns.id.map((id, at) => ({
    id,
    name: name[at],
    url: url[at],
    raw: raw[at] ?? '',
    radio: radio[at],
    timeshift: timeshift[at],
    epgParams: epgParams[at],
    group: { title: groupTitle[at] },
    tvg: { id: tvgId[at], name: tvgName[at], url: tvgUrl[at], logo: tvgLogo[at], rec: tvgRec[at] },
    // Most channels share these two.
    catchup:
      catchupType[at] || catchupDays[at] || catchupSource[at]
        ? { type: catchupType[at], days: catchupDays[at], source: catchupSource[at] }
        : EMPTY.catchup,
    http:
      userAgent[at] || referrer[at] || origin[at]
        ? { 'user-agent': userAgent[at], referrer: referrer[at], origin: origin[at] }
        : EMPTY.http,
    ...(drm?.[at] && { drm: drm[at] }),
  }));
}
