import { hostText } from '~common/text/host-texts';
import { noteReadable, withKnownAccess } from '../diagnostics/browser-access';
import type { PlaybackDiagnostic } from '../diagnostics/playback-diagnostic';
import { StreamAnswer, type StreamContent } from '../engines/streaming/stream-answer';

const LONGEST_SILENCE_MS = 5000;

export interface StreamReply {
  /** 0 where pages may not read it; none when nothing answers. */
  status?: number;
  content?: StreamContent;
}

/** Asks for the first bytes of a stream. For a moment that is one more stream. */
export async function askForStream(streamUrl: string, signal: AbortSignal): Promise<StreamReply> {
  const enough = new AbortController();
  const end = (): void => enough.abort();
  signal.addEventListener('abort', end, { once: true });
  const silence = setTimeout(end, LONGEST_SILENCE_MS);
  try {
    const answer = await StreamAnswer.open(streamUrl, enough.signal).catch(() => null);
    if (answer) return { status: answer.status, content: answer.content };
    // Browsers tell of any server whether it is there.
    await fetch(streamUrl, { mode: 'no-cors', cache: 'no-store', signal: enough.signal });
    noteReadable(streamUrl, false);
    return { status: 0 };
  } catch {
    return {};
  } finally {
    clearTimeout(silence);
    end();
  }
}

/** What the user is to know of a failure that told nothing of the server. */
export function explainedBy(issue: PlaybackDiagnostic, { status, content }: StreamReply): PlaybackDiagnostic {
  const network: PlaybackDiagnostic = { ...issue, code: 'network-error' };
  if (status === undefined) return { ...network, details: hostText('Nothing was received') };
  if (status >= 400) return { ...network, httpStatus: status };
  if (content === 'text' || content === 'nothing') return { ...network, sentInstead: content };
  if (status === 0 || issue.code !== 'unknown-playback-error') return withKnownAccess(issue);
  return { ...issue, code: content === 'other' ? 'unsupported-codec' : 'unsupported-container' };
}
