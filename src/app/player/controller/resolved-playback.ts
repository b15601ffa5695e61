import type { ResolvedPlayback } from '~common/playback-records';

/** Without a word about it, films and episodes are told by their content information. */
export function isLivePlayback({ isLive, contentInfo }: ResolvedPlayback): boolean {
  return typeof isLive === 'boolean' ? isLive : !contentInfo;
}

/** mpv and VLC get an address and headers, but no keys. */
export function isPlaybackExternallyTransferable({ drm }: ResolvedPlayback): boolean {
  return !drm;
}

/** Whether two requests play the same stream in the same way, though one may have been built anew. */
export function isSamePlaybackSource(
  first: ResolvedPlayback | null | undefined,
  second: ResolvedPlayback | null | undefined,
): boolean {
  if (!first || !second) return !first && !second;
  const fields = [
    'streamUrl',
    'liveAutoTsUrl',
    'isLive',
    'drm',
    'contentInfo',
    'userAgent',
    'referer',
    'origin',
  ] as const;
  const names = Object.keys({ ...first.headers, ...second.headers });
  return (
    fields.every((field) => first[field] === second[field]) &&
    names.every((name) => first.headers?.[name] === second.headers?.[name])
  );
}

/** Header names have no case. */
export function findHeaderValue(
  headers: Readonly<Record<string, string>> | null | undefined,
  name: string,
): string | undefined {
  const wanted = name.toLowerCase();
  return Object.entries(headers ?? {}).find(([key]) => key.toLowerCase() === wanted)?.[1];
}
