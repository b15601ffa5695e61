export const VIDEO_CONTAINER_EXTENSIONS: ReadonlySet<string> = new Set(
  'avi asf divx flv m2ts m4v mkv mov mpeg mpg rm rmvb ts vob wmv'.split(' '),
);

const KNOWN_CONTAINERS: ReadonlySet<string> = new Set([
  ...VIDEO_CONTAINER_EXTENSIONS,
  ...'aac flac m3u m3u8 m4s mp3 mp4 mpd oga ogg ogv webm'.split(' '),
]);

/** Ways to send a stream that no browser knows. */
export const FOREIGN_PROTOCOLS: ReadonlySet<string> = new Set('mms rtmp rtmps rtp rtsp udp'.split(' '));

/** Endings of programs on the server, which say nothing about the stream. */
const SCRIPTS = /^(?:aspx?|cgi|jsp|mpv|php|pl)$/;
const ALIASES: Partial<Record<string, string>> = { hls: 'm3u8', mpegts: 'ts', 'mpeg-ts': 'ts' };

/** The format of a stream in lower case, as its address tells it; empty when it doesn't. */
export function streamContainerOf(url: string): string {
  const protocol = normalize(/^(\w+):\/\//.exec(url)?.[1] ?? '');
  if (FOREIGN_PROTOCOLS.has(protocol)) return protocol;
  const ending = pathEnding(url);
  const named = namedContainer(url, 'extension', 'ext') ?? streamedFileEnding(url);
  if (named) return named;
  if (KNOWN_CONTAINERS.has(ending)) return ending;
  return namedContainer(url, 'format', 'container') ?? (SCRIPTS.test(ending) ? '' : ending);
}

export function isDashUrl(url: string | null | undefined): boolean {
  return !!url && streamContainerOf(url) === 'mpd';
}

/** That of `movie.php?stream=1.mp4`. */
function streamedFileEnding(url: string): string | undefined {
  const [, ending] = /[?&]stream=[^&#]*\.(\w+)(?=[&#]|$)/i.exec(url) ?? [];
  return ending && KNOWN_CONTAINERS.has(ending.toLowerCase()) ? ending.toLowerCase() : undefined;
}

function pathEnding(url: string): string {
  const file = url.split(/[?#]/, 1)[0].split('/').at(-1) ?? '';
  const point = file.lastIndexOf('.');
  return point > 0 ? normalize(file.slice(point)) : '';
}

function namedContainer(url: string, ...parameters: string[]): string | undefined {
  // Only the query is read, so any base will do for a relative address.
  const base = 'http://localhost';
  if (!url.includes('?') || !URL.canParse(url, base)) return undefined;
  const query = new URL(url, base).searchParams;
  return parameters
    .map((name) => normalize(query.get(name) ?? ''))
    .map((value) => ALIASES[value] ?? value)
    .find((value) => KNOWN_CONTAINERS.has(value));
}

function normalize(extension: string): string {
  return extension.trim().toLowerCase().replace(/^\.+/, '');
}
