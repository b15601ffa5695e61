import { mayBeRefusal, type PlaybackDiagnostic } from './playback-diagnostic';

const LONGEST_ANSWER_MS = 5000;
/** Whether pages may read what a server sends, as far as that has shown. */
const readable = new Map<string, boolean>();

/** Whether browsers refuse a stream to a page for their addresses alone. */
export function isMixedContent(streamUrl: string, pageUrl = location.href): boolean {
  const stream = URL.parse(streamUrl);
  // The own machine is as good as https.
  const isOwn = /^(localhost|127\.\d+\.\d+\.\d+|\[::1\])$/.test(stream?.hostname ?? '');
  return pageUrl.startsWith('https:') && stream?.protocol === 'http:' && !isOwn;
}

/** Browsers tell a page no more than that nothing came, also where they have refused it themselves. */
export function withKnownAccess(issue: PlaybackDiagnostic): PlaybackDiagnostic {
  const { sourceUrl } = issue;
  if (isExplained(issue) || !mayBeRefusal(issue)) return issue;
  const isClosed = issue.source !== 'native' && readable.get(originOf(sourceUrl)) === false;
  return isClosed || isMixedContent(sourceUrl) ? { ...issue, code: 'browser-access-error' } : issue;
}

function isExplained({ httpStatus, sentInstead, withoutAddress }: PlaybackDiagnostic): boolean {
  return httpStatus !== undefined || sentInstead !== undefined || withoutAddress !== undefined;
}

/** To be called when the page has read an answer for a stream. */
export function noteReadable(streamUrl: string): void {
  readable.set(originOf(streamUrl), true);
}

/** Whether nothing tells how the server has answered, or whether it has. A media element never does. */
export function isUnexplained(issue: PlaybackDiagnostic): boolean {
  if (isExplained(issue)) return false;
  return issue.source === 'native' ? mayBeRefusal(issue) : issue.code === 'network-error';
}

/**
 * The status of the server's answer: 0 where pages may not read it, undefined where there is none. For a moment that is
 * one more stream.
 */
export async function findStatus(streamUrl: string, signal: AbortSignal): Promise<number | undefined> {
  const enough = new AbortController();
  signal.addEventListener('abort', () => enough.abort());
  const silence = setTimeout(() => enough.abort(), LONGEST_ANSWER_MS);
  const ask = (mode: RequestMode): Promise<Response> =>
    fetch(streamUrl, { mode, cache: 'no-store', signal: enough.signal });
  try {
    // Browsers tell of any server whether it is there.
    const { status, type } = await ask('cors').catch(() => ask('no-cors'));
    const origin = originOf(streamUrl);
    if (type === 'opaque' && !readable.has(origin)) readable.set(origin, false);
    return status;
  } catch {
    return undefined;
  } finally {
    clearTimeout(silence);
    enough.abort();
  }
}

const originOf = (url: string): string => URL.parse(url)?.origin ?? '';
