import type { StreamOperations } from '../../common/bridge/portal-operations.ts';
import type { HostOperations } from './bridge/host-operation.ts';
import type { DevTools } from './window/devtools-pipe.ts';

interface Header {
  name: string;
  value: string;
}

/** A request of the page that waits for the host, on its way out or with the answer's headers. */
interface PausedRequest {
  requestId: string;
  frameId: string;
  request: { url: string; headers: Record<string, string> };
  responseStatusCode?: number;
  responseStatusText?: string;
  responseHeaders?: Header[];
}

/** What providers expect on requests for a stream. */
export interface StreamHeaderValues {
  userAgent?: string;
  referer?: string;
  authorization?: string;
  cookie?: string;
}

/** Gives the page's streams the headers that their provider expects, and lets the page read the answers. */
export class StreamHeaders {
  readonly #streams = new Map<string, StreamHeaderValues>();
  #usual: StreamHeaderValues = {};

  /** The host sees only headers; the streams themselves go to the page as always. */
  async attach(page: DevTools, ownOrigin: string): Promise<void> {
    // Pages from elsewhere, in the window or in a frame, would read the home network with it.
    const otherFrames = new Set<string>();
    page.on('Page.frameNavigated', ({ frame }: { frame: { id: string; url: string } }) => {
      if (URL.parse(frame.url)?.origin === ownOrigin) otherFrames.delete(frame.id);
      else otherFrames.add(frame.id);
    });
    page.on('Fetch.requestPaused', ({ requestId, frameId, request, ...answer }: PausedRequest) => {
      const goOn = (method: string, changes: object) =>
        // The page may have given the request up.
        page.send(method, { requestId, ...changes }).catch(() => {});
      const isForeign = /^https?:/.test(request.url) && new URL(request.url).origin !== ownOrigin;
      // A page's first requests may be told before the page itself.
      const isByOthers = otherFrames.has(frameId) || isFromElsewhere(request.headers, ownOrigin);
      if (!isForeign || isByOthers) return goOn('Fetch.continueRequest', {});
      const { responseStatusCode: responseCode, responseStatusText, responseHeaders = [] } = answer;
      if (responseCode !== undefined) {
        return goOn('Fetch.continueResponse', {
          responseCode,
          // The browser has words for usual codes only; without any, a refusal with another one would never arrive.
          responsePhrase: responseStatusText || 'Unknown',
          responseHeaders: readableByPages(responseHeaders),
        });
      }
      const headers = headersFor(request.url, this.#streams, this.#usual);
      return goOn('Fetch.continueRequest', { headers: replaceHeaders(request.headers, headers) });
    });
    const patterns = ['XHR', 'Fetch', 'Media'].flatMap((resourceType) =>
      ['Request', 'Response'].map((requestStage) => ({ urlPattern: '*', resourceType, requestStage })),
    );
    await page.send('Fetch.enable', { patterns });
  }

  readonly operations: HostOperations<Pick<StreamOperations, 'setUserAgent'>> = {
    setUserAgent: (userAgent, referer, streamUrl, extra) => {
      const values = { userAgent, referer, ...extra };
      if (!streamUrl) {
        this.#usual = values;
        return;
      }
      // The newest comes last.
      this.#streams.delete(streamUrl);
      if (Object.values(values).some(Boolean)) this.#streams.set(streamUrl, values);
    },
  };

  /** After the page has gone, nobody else takes its streams' headers back. */
  forget(): void {
    this.#streams.clear();
    this.#usual = {};
  }
}

/**
 * The headers of a request while these streams play. The parts of a stream may lie on any host, so each
 * request gets them; only what names the user stays with the host of the stream.
 */
export function headersFor(
  url: string,
  streams: ReadonlyMap<string, StreamHeaderValues>,
  usual: StreamHeaderValues = {},
): Record<string, string> {
  const { host } = new URL(url);
  const newestFirst = [...streams].reverse();
  const own =
    newestFirst.find(([stream]) => stream === url) ??
    newestFirst.find(([stream]) => URL.parse(stream)?.host === host);
  const [, values] = own ?? newestFirst[0] ?? [];
  const headers = {
    'User-Agent': values?.userAgent || usual.userAgent,
    Referer: values?.referer || usual.referer,
    Authorization: own?.[1].authorization,
    Cookie: own?.[1].cookie,
  };
  return Object.fromEntries(
    Object.entries(headers).filter((header): header is [string, string] => Boolean(header[1])),
  );
}

/** A request to read something names its page's origin: `null` after redirects from one server to another. */
function isFromElsewhere(headers: Record<string, string>, ownOrigin: string): boolean {
  const origin = Object.entries(headers).find(([name]) => name.toLowerCase() === 'origin')?.[1];
  return origin !== undefined && origin !== 'null' && origin !== ownOrigin;
}

function replaceHeaders(headers: Record<string, string>, changes: Record<string, string>): Header[] {
  const changed = new Set(Object.keys(changes).map((name) => name.toLowerCase()));
  const kept = Object.entries(headers).filter(([name]) => !changed.has(name.toLowerCase()));
  return [...kept, ...Object.entries(changes)].map(([name, value]) => ({ name, value }));
}

function readableByPages(headers: Header[]): Header[] {
  const allowed = { name: 'Access-Control-Allow-Origin', value: '*' };
  return [...headers.filter(({ name }) => name.toLowerCase() !== allowed.name.toLowerCase()), allowed];
}
