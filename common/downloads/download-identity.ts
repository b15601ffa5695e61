import type { CatchupDownloadInfo, DownloadIdentity, DownloadItem } from './download.ts';

/** What the list of downloads says of a title; `conflict`: its entries contradict each other. */
export type DownloadIdentityMatch =
  { kind: 'match'; download: DownloadItem } | { kind: 'conflict' } | { kind: 'missing' };

/** A title, and for an earlier programme of a channel its times: the channel alone would be every programme. */
export type DownloadSubject = DownloadIdentity & { catchup?: CatchupDownloadInfo };

/** Two requests with the same key reserve the same download. */
export function downloadIdentityKey(subject: DownloadSubject): string {
  const {
    playlistId,
    contentType,
    xtreamId,
    seriesXtreamId,
    seasonNumber,
    episodeNumber,
    episodeIdentityScope,
  } = subject;
  const { startTimestamp, stopTimestamp } = subject.catchup ?? {};
  return JSON.stringify({
    playlistId,
    contentType,
    xtreamId,
    seriesXtreamId,
    seasonNumber,
    episodeNumber,
    episodeIdentityScope,
    startTimestamp,
    stopTimestamp,
  });
}

const EPISODE_NUMBERS = ['seriesXtreamId', 'seasonNumber', 'episodeNumber'] as const;

/** Whether an entry with the content id of a title is another episode after all. */
function hasEpisodeIdentityConflict(item: DownloadItem, identity: DownloadIdentity): boolean {
  const scope = item.episodeIdentityScope;
  if (identity.episodeIdentityScope && scope != null && scope !== identity.episodeIdentityScope) return true;
  if (EPISODE_NUMBERS.some((name) => item[name] == null)) return false;
  return EPISODE_NUMBERS.some((name) => !Number.isSafeInteger(item[name]) || item[name] !== identity[name]);
}

/**
 * Finds a title among the downloads. Providers change the ids of episodes, so an episode is also known
 * by its series, season and number.
 */
export function resolveDownloadIdentity(
  subject: DownloadSubject,
  downloads: readonly DownloadItem[],
): DownloadIdentityMatch {
  const sameKind = downloads.filter(
    (item) => item.playlistId === subject.playlistId && item.contentType === subject.contentType,
  );
  const sameContent = sameKind.find(
    (item) => item.xtreamId === subject.xtreamId && isSameProgramme(item, subject),
  );
  const isOther = (item: DownloadItem) => item.id !== sameContent?.id;
  const sameNumbers = sameKind.filter((item) =>
    EPISODE_NUMBERS.every((name) => item[name] != null && item[name] === subject[name]),
  );
  const scope = subject.episodeIdentityScope ?? null;
  const sameEpisode = sameNumbers.filter((item) => (item.episodeIdentityScope ?? null) === scope);

  const isAmbiguous =
    sameEpisode.length > 1 ||
    // An entry without a scope may be the same episode or not.
    (scope !== null && sameNumbers.some((item) => item.episodeIdentityScope == null && isOther(item))) ||
    (sameContent && (hasEpisodeIdentityConflict(sameContent, subject) || sameEpisode.some(isOther)));
  if (isAmbiguous) return { kind: 'conflict' };
  const download = sameContent ?? sameEpisode.at(0);
  return download ? { kind: 'match', download } : { kind: 'missing' };
}

function isSameProgramme(item: DownloadItem, subject: DownloadSubject): boolean {
  return (
    subject.contentType !== 'catchup' ||
    (item.catchup?.startTimestamp === subject.catchup?.startTimestamp &&
      item.catchup?.stopTimestamp === subject.catchup?.stopTimestamp)
  );
}

/** A title may be downloaded unless it is there, or on its way. */
export function mayStartDownload(match: DownloadIdentityMatch): boolean {
  if (match.kind !== 'match') return match.kind === 'missing';
  const { status, fileAvailability } = match.download;
  return (
    status === 'failed' || status === 'canceled' || (status === 'completed' && fileAvailability === 'missing')
  );
}
