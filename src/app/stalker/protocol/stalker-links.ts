import type { PlaylistMeta } from '~common/playlists/playlist';
import { membersOf, readTexts } from '~common/portals/fields';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import type { StalkerRequestOptions } from '../session/stalker-request-client';
import { answerData } from './portal-answer';
import { directStalkerStreamUrl, resolveStalkerCmdUrl, type StalkerLinkFlags } from './stalker-command-url';
import {
  ensureStalkerSession,
  sendStalkerPortalRequest,
  STALKER_ACTIONS,
  type StalkerContentType,
  type StalkerRequestDeps,
} from './stalker-request';
import { isOffOriginStalkerStream } from './stalker-stream-headers';

export interface StalkerLinkRequest {
  playlist: PlaylistMeta;
  selectedContentType: StalkerContentType;
  /** In place of the selected one. */
  forcedContentType?: StalkerContentType;
  cmd: string;
  /** The number of an episode, for items that hold a whole series. */
  series?: number;
  /** The item that the command is from. */
  linkFlags?: StalkerLinkFlags | null;
}

/** The address to play. Rejects with the portal's own word, or with "nothing_to_play": see `playbackFailure`. */
export async function resolveStalkerLink(
  deps: StalkerRequestDeps,
  { playlist, selectedContentType, forcedContentType, cmd, series, linkFlags }: StalkerLinkRequest,
): Promise<string> {
  const direct = series === undefined ? directStalkerStreamUrl(linkFlags, cmd) : undefined;
  if (direct && isOffOriginStalkerStream(playlist, direct)) return direct;
  // Streams on the portal's own host are for boxes that are logged in.
  if (direct && (await ensureStalkerSession(deps, playlist))) {
    deps.connections?.notePortal(direct, playlist._id);
    return direct;
  }

  const contentType = forcedContentType ?? selectedContentType;
  const link = await askForLink(deps, playlist, {
    action: STALKER_ACTIONS[contentType].link,
    cmd,
    type: series === undefined ? contentType : 'vod',
    disable_ad: '0',
    download: '0',
    JsHttpRequest: '1-xml',
    ...(series !== undefined && { series: String(series) }),
  });
  const { portalUrl = '' } = deps.portalRepair?.applyOverride(playlist) ?? playlist;
  const address = resolveStalkerCmdUrl(portalUrl, cmd, toTrimmedString(link['cmd']));
  if (!address) throw new Error('nothing_to_play');
  deps.connections?.notePortal(address, playlist._id);
  return address;
}

/** Some portals count streams when they make a link, and go on counting the one before for a while. */
async function askForLink(
  deps: StalkerRequestDeps,
  playlist: PlaylistMeta,
  params: Record<string, string>,
): Promise<ReturnType<typeof answerData>> {
  const request = deps.streams?.beginAddress();
  try {
    for (;;) {
      const link = answerData(await askForViewer(deps, playlist, params));
      const refusal = toTrimmedString(link['error']);
      // Some portals say "no error" in a word.
      if (!refusal || refusal === 'false' || refusal === '0') return link;
      const before = deps.connections?.streamOfPortal(playlist._id);
      const isCounted = refusal.toLowerCase() === 'limit' && before !== undefined;
      if (!isCounted || !(await request?.waitForRoom(before))) throw new Error(refusal);
    }
  } finally {
    request?.end();
  }
}

/** Requests to a portal that didn't answer are paused for a while. Whoever presses play learns whether it does now. */
async function askForViewer(...request: Parameters<typeof sendStalkerPortalRequest>): Promise<unknown> {
  const [{ dataService }, { portalUrl }] = request;
  try {
    return await sendStalkerPortalRequest(...request);
  } catch (error) {
    if (!isConnectivityGuardSkip(membersOf(error)['message'])) throw error;
    await requestConnectivityGuardReset(dataService, portalUrl);
    return sendStalkerPortalRequest(...request);
  }
}

/** Whether a movie's command names the folder of its files, which cannot be played. */
export function needsStalkerMovieFileLookup(item: object, cmd: string): boolean {
  return (
    'has_files' in item && !cmd.includes('://') && cmd.includes('/media/') && !cmd.includes('/media/file_')
  );
}

/** One of several forms in which a portal has a movie. */
export interface StalkerMovieFile {
  id: string;
  /** Language and quality, as far as the portal names them. */
  name: string;
}

export async function fetchStalkerMovieFiles(
  deps: StalkerRequestDeps,
  playlist: PlaylistMeta,
  movieId: string,
  options?: StalkerRequestOptions,
): Promise<StalkerMovieFile[]> {
  const params = { action: 'get_ordered_list', type: 'vod', movie_id: movieId, p: '1' };
  const ask = options?.background ? sendStalkerPortalRequest : askForViewer;
  const answer = await ask(deps, playlist, params, options);
  return Object.values(membersOf(answerData(answer)['data']))
    .map((file) => readTexts(membersOf(file)))
    .map(({ id, name, languages, quality }) => ({
      id: toTrimmedString(id),
      name: firstText(name, [languages, quality].map(toTrimmedString).filter(Boolean).join(', ')),
    }))
    .filter(({ id }) => id !== '');
}

/** The first file of a movie. */
export async function fetchStalkerMovieFileId(
  ...movie: Parameters<typeof fetchStalkerMovieFiles>
): Promise<string | undefined> {
  const [file] = await fetchStalkerMovieFiles(...movie);
  return file?.id;
}
