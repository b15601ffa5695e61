/*
 * Asks the server for the categories and then the titles of one type, has both lists read by the
 * parse thread, and stores them with a single database operation. Nothing is stored before both
 * are there, so a failed request leaves the earlier titles as they were.
 */
import type { OpResult } from '../../common/bridge/bridge-records.ts';
import type { XtreamImport } from '../../common/portals/portal-requests.ts';
import { requireAccount } from '../../common/portals/xtream-list.ts';
import type { DatabaseThreads } from '../database/database-threads.ts';
import { requestXtream } from '../net/xtream-request.ts';
import type { XtreamOptions } from '../net/xtream-request.ts';

const ACTIONS = {
  live: ['get_live_categories', 'get_live_streams'],
  movie: ['get_vod_categories', 'get_vod_streams'],
  series: ['get_series_categories', 'get_series'],
} as const;

/** Brings one type of an account's titles from its server into the database. Here they stay bytes. */
export async function importXtream(
  { playlistId, type, url, username, password, userAgent, operationId }: XtreamImport,
  options: XtreamOptions & { signal: AbortSignal },
  database: Pick<DatabaseThreads, 'ask' | 'cancelOperation'>,
): Promise<OpResult & { count: number }> {
  const { signal } = options;
  const ask = async (action: string): Promise<Uint8Array> => {
    const request = { url, params: { username, password, action }, userAgent };
    return options.parseThread.readXtreamList(await requestXtream(request, options), signal);
  };
  const [categoriesAction, titlesAction] = ACTIONS[type];
  // Titles are worth having without categories: unless `requireAccount` throws, an empty list
  // takes their place. A failure of the titles below ends the import.
  const categories = await ask(categoriesAction).catch((error: unknown) => {
    requireAccount(error);
    return new Uint8Array();
  });
  const titles = await ask(titlesAction);
  // A listener added to an already aborted signal is never called, so an earlier abort has to be
  // noticed here.
  signal.throwIfAborted();
  const cancel = () => void database.cancelOperation(operationId);
  signal.addEventListener('abort', cancel);
  try {
    return await database.ask('storeXtreamCatalogue', playlistId, categories, titles, url, type, operationId);
  } finally {
    // The signal may outlive the import, and a later abort must not cancel an operation that is
    // over.
    signal.removeEventListener('abort', cancel);
  }
}
