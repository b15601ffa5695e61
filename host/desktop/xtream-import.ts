import type { OpResult } from '../../common/bridge/bridge-records.ts';
import type { XtreamImport } from '../../common/portals/portal-requests.ts';
import type { DatabaseThreads } from '../database/database-threads.ts';
import { requestXtream } from '../net/xtream-request.ts';
import type { XtreamOptions } from '../net/xtream-request.ts';

const ACTIONS = {
  live: ['get_live_categories', 'get_live_streams'],
  movie: ['get_vod_categories', 'get_vod_streams'],
  series: ['get_series_categories', 'get_series'],
} as const;

type Answer = OpResult & { count: number };

/** Brings one type of an account's titles from its server into the database. Here they stay bytes. */
export async function importXtream(
  { playlistId, type, url, username, password, userAgent, operationId }: XtreamImport,
  options: XtreamOptions & { signal: AbortSignal },
  database: Pick<DatabaseThreads, 'call' | 'cancelOperation'>,
): Promise<Answer> {
  const lists: Uint8Array[] = [];
  for (const action of ACTIONS[type]) {
    const request = { url, params: { username, password, action }, userAgent };
    lists.push(await requestXtream(request, options));
  }
  const { signal } = options;
  const cancel = () => void database.cancelOperation(operationId);
  signal.addEventListener('abort', cancel);
  try {
    const args = jsonList(text(playlistId), ...lists, text(url), text(type), text(operationId));
    const answer = await database.call('storeXtreamCatalogue', args);
    return JSON.parse(new TextDecoder().decode(answer)) as Answer;
  } finally {
    signal.removeEventListener('abort', cancel);
  }
}

const text = (value: string) => Buffer.from(JSON.stringify(value));

/** A list of values that are JSON already, in memory that threads share. */
function jsonList(...values: Uint8Array[]): Uint8Array {
  const length = values.reduce((sum, value) => sum + value.length + 1, 1);
  const list = new Uint8Array(new SharedArrayBuffer(length));
  let at = 0;
  for (const value of values) {
    list[at] = (at === 0 ? '[' : ',').charCodeAt(0);
    list.set(value, at + 1);
    at += value.length + 1;
  }
  list[at] = ']'.charCodeAt(0);
  return list;
}
