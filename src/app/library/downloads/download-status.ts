import type { DownloadItem } from '~common/downloads/download';

type Stored = Pick<DownloadItem, 'status' | 'filePath' | 'fileAvailability'>;

export const isActiveDownload = ({ status }: Pick<DownloadItem, 'status'>): boolean =>
  status === 'queued' || status === 'downloading';

export const isInProgressDownload = (item: Pick<DownloadItem, 'status'>): boolean =>
  isActiveDownload(item) || item.status === 'paused';

export const isFailedOrCanceledDownload = ({ status }: Pick<DownloadItem, 'status'>): boolean =>
  status === 'failed' || status === 'canceled';

export const isMissingFileDownload = ({ status, fileAvailability }: Stored): boolean =>
  status === 'completed' && fileAvailability === 'missing';

export const isReadyDownload = (item: Stored): boolean =>
  item.status === 'completed' && item.fileAvailability !== 'missing';

/** Whether it can be played, and shown in its folder. */
export const hasPlayableFile = (
  item: Stored | null | undefined,
): item is DownloadItem & { filePath: string } => !!item?.filePath?.trim() && isReadyDownload(item);
