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
  const { httpStatus, sentInstead, sourceUrl } = issue;
  if (httpStatus !== undefined || sentInstead || !mayBeRefusal(issue)) return issue;
  const isClosed = issue.source !== 'native' && readable.get(originOf(sourceUrl)) === false;
  return isClosed || isMixedContent(sourceUrl) ? { ...issue, code: 'browser-access-error' } : issue;
}

/** To be called when the page has read an answer for a stream. */
export function noteReadable(streamUrl: string): void {
  readable.set(originOf(streamUrl), true);
}

/** Whether it can't be told from a server that is away that one only forbids pages to read. */
export function isUnexplained({
  code,
  source,
  httpStatus,
  sentInstead,
  sourceUrl,
}: PlaybackDiagnostic): boolean {
  const isSilent = httpStatus === undefined && !sentInstead && source !== 'native';
  return code === 'network-error' && isSilent && !readable.has(originOf(sourceUrl));
}

/** Whether a media element has failed, which never tells how the server has answered. */
export function isUntold(issue: PlaybackDiagnostic): boolean {
  return issue.source === 'native' && issue.httpStatus === undefined && mayBeRefusal(issue);
}

/** Whether the server is there, which browsers tell of any. For a moment that is one more stream. */
export async function findServer(streamUrl: string, signal: AbortSignal): Promise<boolean> {
  const answer = await ask(streamUrl, 'no-cors', signal);
  if (answer) readable.set(originOf(streamUrl), false);
  return answer !== undefined;
}

/** How the server refuses the stream; undefined where it gives it, or where pages may not read that. */
export async function findRefusal(streamUrl: string, signal: AbortSignal): Promise<number | undefined> {
  const answer = await ask(streamUrl, 'cors', signal);
  return answer && answer.status >= 400 ? answer.status : undefined;
}

/** Undefined when none comes in time. */
async function ask(streamUrl: string, mode: RequestMode, signal: AbortSignal): Promise<Response | undefined> {
  const enough = new AbortController();
  signal.addEventListener('abort', () => enough.abort());
  const silence = setTimeout(() => enough.abort(), LONGEST_ANSWER_MS);
  try {
    return await fetch(streamUrl, { mode, cache: 'no-store', signal: enough.signal });
  } catch {
    return undefined;
  } finally {
    clearTimeout(silence);
    enough.abort();
  }
}

const originOf = (url: string): string => URL.parse(url)?.origin ?? '';
