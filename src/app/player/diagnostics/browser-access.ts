import type { PlaybackDiagnostic, PlaybackIssueCode } from './playback-diagnostic';

/** Whether pages may read what a server sends, as far as that has shown. */
const readable = new Map<string, boolean>();
/** Streams that a page has read. Some servers allow that for lists and not for stations. */
const read = new Set<string>();

/** Whether browsers refuse a stream to a page for their addresses alone. */
export function isMixedContent(streamUrl: string, pageUrl = location.href): boolean {
  const stream = URL.parse(streamUrl);
  // The own machine is as good as https.
  const isOwn = /^(localhost|127\.\d+\.\d+\.\d+|\[::1\])$/.test(stream?.hostname ?? '');
  return pageUrl.startsWith('https:') && stream?.protocol === 'http:' && !isOwn;
}

/** Browsers tell a page no more than that nothing came, also where they have refused it themselves. */
export function withKnownAccess(issue: PlaybackDiagnostic): PlaybackDiagnostic {
  const { source, sourceUrl } = issue;
  if (!isUnexplained(issue)) return issue;
  const isClosed = source !== 'native' && readable.get(originOf(sourceUrl)) === false;
  return isClosed || isMixedContent(sourceUrl) ? { ...issue, code: 'browser-access-error' } : issue;
}

/** To be called when it has shown whether a page may read what the server of a stream sends. */
export function noteReadable(streamUrl: string, isReadable = true): void {
  const origin = originOf(streamUrl);
  if (isReadable) read.add(streamUrl);
  if (isReadable || !readable.has(origin)) readable.set(origin, isReadable);
}

/** Whether a page has read this stream before. */
export function wasRead(streamUrl: string): boolean {
  return read.has(streamUrl);
}

/** Of a media element, which never tells whether the server has refused the stream. */
const WITHOUT_REASON: ReadonlySet<PlaybackIssueCode> = new Set([
  'network-error',
  'unknown-playback-error',
  'unsupported-container',
]);

/** Whether nothing tells how the server has answered, or whether it has. */
export function isUnexplained(issue: PlaybackDiagnostic): boolean {
  const { code, source, httpStatus, sentInstead, withoutAddress } = issue;
  if (httpStatus !== undefined || sentInstead !== undefined || withoutAddress !== undefined) return false;
  return source === 'native' ? WITHOUT_REASON.has(code) : code === 'network-error';
}

const originOf = (url: string): string => URL.parse(url)?.origin ?? '';
