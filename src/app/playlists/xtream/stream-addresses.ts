import type {
  XtreamCredentials,
  XtreamEpisode,
  XtreamVodInfo,
  XtreamVodStream,
} from '~common/portals/xtream-answers';
import { toPositiveIdString, toTrimmedString } from '~common/text/loose-values';
import { formatPortalDateTime } from '~/core/portals/portal-time';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';

// An address is empty when the account is not complete.

/** Of films and episodes whose server doesn't name it. */
const USUAL_CONTAINER = 'mp4';

/** How a server wants to be asked for past programmes. */
export type XtreamCatchupVariant = 'legacy' | 'legacy:m3u8' | 'legacy:ts' | 'rest:m3u8' | 'rest:ts';

/** A part of a channel's past, in epoch seconds. */
export interface PastProgram {
  streamId: string | number;
  start: number;
  stop: number;
  /** Of the server, whose clock counts. */
  timezone?: string;
}

/** The formats that the account allows, in one spelling; empty when they are not known. */
export function allowedFormats({
  allowedOutputFormats,
}: Pick<XtreamCredentials, 'allowedOutputFormats'>): string[] {
  return readAllowedFormats(allowedOutputFormats);
}

/** `allowed_output_formats` of an account: a list, a record or one text. */
export function readAllowedFormats(value: unknown): string[] {
  const formats = typeof value === 'string' ? value.split(/[\s,;|]+/) : Object.values(value ?? {});
  return formats.map((format) => toTrimmedString(format).toLowerCase()).filter(Boolean);
}

/** The wanted format where the account allows it. */
export function chooseLiveFormat(wanted: string, allowed: string[]): string {
  const format = wanted.trim().toLowerCase();
  if (format && format !== 'auto')
    return allowed.length === 0 || allowed.includes(format) ? format : allowed[0];
  return ['m3u8', 'ts'].find((usual) => allowed.includes(usual)) ?? allowed[0] ?? 'm3u8';
}

export function buildLiveUrl(account: XtreamCredentials, streamId: string | number, format: string): string {
  return buildPath(account, 'live', `${streamId}.${format}`);
}

export function buildVodUrl(
  account: XtreamCredentials,
  film: XtreamVodStream | XtreamVodInfo | null | undefined,
): string {
  const source = resolveVodStreamSource(film);
  if (!source) return '';
  return buildPath(account, 'movie', `${source.streamId}.${source.containerExtension || USUAL_CONTAINER}`);
}

export function buildEpisodeUrl(
  account: XtreamCredentials,
  { id, container_extension }: Pick<XtreamEpisode, 'id' | 'container_extension'>,
): string {
  return buildPath(account, 'series', `${id}.${toTrimmedString(container_extension) || USUAL_CONTAINER}`);
}

export function buildPastProgramUrl(
  account: XtreamCredentials,
  { streamId, start, stop, timezone }: PastProgram,
  variant: XtreamCatchupVariant,
): string {
  const minutes = String(Math.max(1, Math.round((stop - start) / 60)));
  const from = formatPortalDateTime(start, timezone);
  const [scheme, extension] = variant.split(':');
  if (scheme === 'rest')
    return buildPath(account, 'timeshift', `${minutes}/${from}/${streamId}.${extension}`);

  const login = readLogin(account);
  if (!login) return '';
  const { server, username, password } = login;
  const query = new URLSearchParams({
    username,
    password,
    stream: String(streamId),
    start: from,
    duration: minutes,
    ...(extension && { extension }),
  });
  return `${server}/streaming/timeshift.php?${query}`;
}

/** The ways to ask for a past programme, likeliest first. */
export function catchupCandidates(allowed: string[]): XtreamCatchupVariant[] {
  const usual = (['ts', 'm3u8'] as const).filter(
    (format) => allowed.length === 0 || allowed.includes(format),
  );
  const formats = usual.length > 0 ? usual : (['ts'] as const);
  return [...formats.flatMap((format) => [`rest:${format}`, `legacy:${format}`] as const), 'legacy'];
}

/** Where the film lies on the server, from its details or from its entry in the catalogue. Many name no container. */
export function resolveVodStreamSource(
  film: XtreamVodStream | XtreamVodInfo | null | undefined,
): { streamId: number; containerExtension: string } | undefined {
  const entry = film as (Partial<XtreamVodStream> & XtreamVodInfo) | null | undefined;
  const files = [entry?.movie_data, entry].flatMap((place) => {
    const streamId = Number(toPositiveIdString(place?.stream_id));
    return streamId ? [{ streamId, containerExtension: toTrimmedString(place?.container_extension) }] : [];
  });
  return files.find(({ containerExtension }) => containerExtension) ?? files.at(0);
}

function buildPath(account: XtreamCredentials, kind: string, file: string): string {
  const login = readLogin(account);
  if (!login) return '';
  const { server, username, password } = login;
  return `${server}/${kind}/${encodeURIComponent(username)}/${encodeURIComponent(password)}/${file}`;
}

function readLogin(
  account: XtreamCredentials,
): { server: string; username: string; password: string } | null {
  const username = toTrimmedString(account.username);
  const password = toTrimmedString(account.password);
  if (!username || !password) return null;
  try {
    return { server: normalizeXtreamServerUrl(account.serverUrl ?? ''), username, password };
  } catch {
    return null;
  }
}
