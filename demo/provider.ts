/*
 * Starts an HTTP server that plays a television provider for clients to be tried with, all from
 * one catalogue. `startDemoProvider` creates the accounts, boxes, failures and the log of
 * requests, then joins the route lists of the other modules into one. A request that can be parsed
 * becomes an `Exchange` and passes the same stations in turn: control, log, ordered failures,
 * preflight and finally the first route whose pattern fits. Orders given through `/control` change
 * the shared state that later requests then meet.
 */
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { localIpAddresses } from '../host/net/local-network.ts';
import { createAccounts } from './accounts.ts';
import { createCatalogue } from './catalogue/catalogue.ts';
import { answerControl } from './control.ts';
import type { SeenRequest } from './control.ts';
import { Failures, failWith } from './failures.ts';
import { guideRoutes } from './guide.ts';
import { send, sendNotFound } from './http.ts';
import type { Exchange, Route } from './http.ts';
import { m3uRoutes } from './m3u.ts';
import { metadataRoutes } from './metadata.ts';
import { pictureRoutes } from './pictures.ts';
import { createBoxes } from './stalker/boxes.ts';
import { Portal } from './stalker/portal.ts';
import { stalkerRoutes } from './stalker/routes.ts';
import { streamRoutes } from './streams/routes.ts';
import { moreToTry, welcomeText } from './welcome.ts';
import { xtreamRoutes } from './xtream/routes.ts';

export interface DemoOptions {
  host?: string;
  /** 0 takes any free port. */
  port?: number;
  channels?: number;
  films?: number;
  series?: number;
  /** How far the guide reaches from today. */
  guideDays?: number;
  /** False: no page of another origin may read anything. */
  cors?: boolean;
}

export interface DemoProvider {
  /** Such as `http://127.0.0.1:8485`. */
  readonly address: string;
  close(): Promise<void>;
}

const REMEMBERED_REQUESTS = 500;
const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Expose-Headers': 'Accept-Ranges, Content-Length, Content-Range',
};
/**
 * In a browser `*` does not cover `Authorization`, so that header is named as well.
 */
const PREFLIGHT = {
  'Access-Control-Allow-Methods': 'GET, HEAD, POST, OPTIONS',
  'Access-Control-Allow-Headers': '*, Authorization',
  'Access-Control-Max-Age': '600',
};

function exchangeOf(request: IncomingMessage, response: ServerResponse): Exchange | undefined {
  // Built from the `Host` header so that links in the answers lead back by the name the client has
  // used.
  const origin = `http://${request.headers.host ?? 'localhost'}`;
  if (!URL.canParse(request.url ?? '', origin)) return undefined;
  const { pathname, searchParams } = new URL(request.url ?? '', origin);
  return { request, response, path: pathname, query: searchParams, origin };
}

async function answerFrom(routes: readonly Route[], exchange: Exchange): Promise<void> {
  // The first fitting pattern wins, so the order of the lists counts. Patterns must carry no `g`
  // flag, with which `exec` would go on from its last match.
  for (const [pattern, answer] of routes) {
    const match = pattern.exec(exchange.path);
    if (match) {
      // Groups are decoded only after the match, so an escaped slash stays within its group; one
      // that took no part arrives as an empty string.
      await answer(exchange, ...match.slice(1).map((part) => decodeURIComponent(part ?? '')));
      return;
    }
  }
  sendNotFound(exchange);
}

/** Starts the demo provider; it runs until it is closed. */
export async function startDemoProvider(options: DemoOptions = {}): Promise<DemoProvider> {
  const { host = '127.0.0.1', port = 8485, cors = true, guideDays = 3 } = options;
  const { channels = 300, films = 240, series = 60 } = options;
  // One radio station per ten channels, rounded up, and 24 at most: 200 channels give 20, the
  // usual 300 give 24 instead of 30.
  const catalogue = createCatalogue({
    channels,
    films,
    series,
    radio: Math.min(24, Math.ceil(channels / 10)),
  });
  const accounts = createAccounts();
  const portal = new Portal(catalogue, createBoxes());
  const failures = new Failures();
  const requests: SeenRequest[] = [];

  const routes: Route[] = [
    [
      /^\/$/,
      (exchange) => {
        const text = welcomeText(exchange.origin) + moreToTry(exchange.origin);
        return send(exchange, 'text/plain; charset=utf-8', text);
      },
    ],
    ...streamRoutes(catalogue),
    ...pictureRoutes(catalogue),
    ...m3uRoutes(catalogue, accounts),
    ...guideRoutes(catalogue, accounts, guideDays),
    ...xtreamRoutes(catalogue, accounts, guideDays),
    ...stalkerRoutes(portal),
    ...metadataRoutes(catalogue),
  ];

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const exchange = exchangeOf(request, response);
    if (!exchange) {
      response.writeHead(400).end();
      return;
    }
    if (cors) for (const [name, value] of Object.entries(CORS)) response.setHeader(name, value);
    // Comes before the log and the failures: an order that fails every path can still be
    // withdrawn, and control requests do not show among the remembered ones.
    if (exchange.path === '/control')
      return answerControl(exchange, { failures, accounts, portal, requests });
    requests.push({ method: request.method ?? '', url: request.url ?? '', headers: request.headers });
    if (requests.length > REMEMBERED_REQUESTS) requests.shift();
    const failure = failures.next(exchange);
    const whole = Number(exchange.query.get('after'));
    // A falsy result lets the request go on to its usual answer. Without `after` in the query,
    // `whole` is 0.
    if (failure && (await failWith(failure.fail, exchange, { whole, seconds: failure.seconds }))) return;
    if (request.method === 'OPTIONS') {
      response.writeHead(204, PREFLIGHT).end();
      return;
    }
    await answerFrom(routes, exchange);
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      console.error(request.url, error);
      // The headers may be out already, so an error status could no longer be sent.
      response.destroy();
    });
  });
  // After 5 seconds, as is usual, a busy client may send its next request just when the connection is closed.
  server.keepAliveTimeout = 120_000;
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  const { port: listening } = server.address() as AddressInfo;
  const isForAll = host === '0.0.0.0' || host === '::';
  // A wildcard host is not an address to connect to, so the first local one stands in; an IPv6
  // host such as `::1` needs brackets.
  const name = isForAll ? (localIpAddresses()[0] ?? 'localhost') : host.includes(':') ? `[${host}]` : host;
  return {
    address: `http://${name}:${listening}`,
    close: () =>
      new Promise((resolve) => {
        // `close` takes no new connections but waits for the open ones, which an endless stream
        // would hold up; the next line cuts them.
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
