import { emptyChannel } from './m3u-attributes.ts';
import type { M3uChannel } from './playlist.ts';

/** A channel as it is stored and sent by the thousand: without `raw`, and without texts that are empty. */
export type PackedChannel = {
  [Field in keyof Omit<M3uChannel, 'raw' | 'drm'>]?: M3uChannel[Field] extends object
    ? Partial<M3uChannel[Field]>
    : M3uChannel[Field];
} & Pick<M3uChannel, 'drm'>;

const EMPTY = emptyChannel();

export function packChannel(channel: M3uChannel): PackedChannel {
  const { raw: _raw, group, tvg, catchup, http, drm, ...texts } = channel;
  return {
    ...withoutEmptyTexts(texts),
    group: withoutEmptyTexts(group),
    tvg: withoutEmptyTexts(tvg),
    catchup: withoutEmptyTexts(catchup),
    http: withoutEmptyTexts(http),
    drm,
  };
}

export function unpackChannel(packed: PackedChannel, raw = ''): M3uChannel {
  const { group, tvg, catchup, http } = packed;
  return {
    ...EMPTY,
    raw,
    ...packed,
    group: { ...EMPTY.group, ...group },
    tvg: { ...EMPTY.tvg, ...tvg },
    // Most channels share these two.
    catchup: catchup ? { ...EMPTY.catchup, ...catchup } : EMPTY.catchup,
    http: http ? { ...EMPTY.http, ...http } : EMPTY.http,
  };
}

/** Undefined when nothing is left. */
function withoutEmptyTexts<Texts extends object>(texts: Texts): Partial<Texts> | undefined {
  const rest: Partial<Texts> = {};
  let isEmpty = true;
  for (const name in texts) {
    if (texts[name] === '') continue;
    rest[name] = texts[name];
    isEmpty = false;
  }
  return isEmpty ? undefined : rest;
}
