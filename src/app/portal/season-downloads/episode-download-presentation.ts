/**
 * Maps each state of an episode's download to the look and behaviour of its button, so that
 * choosing an action settles label, icon and whether it can be clicked. The `Record` type demands
 * an entry for every action, so a new action does not compile until the table has it too. Each
 * entry repeats its key as `action`, and the two must agree.
 */
export type EpisodeDownloadAction = 'blocked' | 'download' | 'downloading' | 'pending' | 'play' | 'resume';

/** The download button of an episode. */
export interface EpisodeDownloadPresentation {
  /** What a click does. */
  action: EpisodeDownloadAction;
  /** Translated with the episode's title. */
  ariaKey: string;
  /**
   * True for `blocked`, `downloading` and `pending`, where a click has nothing to start.
   */
  disabled: boolean;
  icon: string;
}

/**
 * The entries are shared by all who read them, and `Readonly` covers just the table's own keys, so
 * copy an entry before changing it.
 */
export const EPISODE_DOWNLOAD_PRESENTATIONS: Readonly<
  Record<EpisodeDownloadAction, EpisodeDownloadPresentation>
> = {
  blocked: {
    action: 'blocked',
    ariaKey: 'DOWNLOADS.EPISODE_DOWNLOAD_ARIA',
    disabled: true,
    icon: 'block',
  },
  download: {
    action: 'download',
    ariaKey: 'DOWNLOADS.EPISODE_DOWNLOAD_ARIA',
    disabled: false,
    icon: 'download',
  },
  downloading: {
    action: 'downloading',
    ariaKey: 'DOWNLOADS.EPISODE_DOWNLOAD_PENDING_ARIA',
    disabled: true,
    icon: 'downloading',
  },
  pending: {
    action: 'pending',
    ariaKey: 'DOWNLOADS.EPISODE_DOWNLOAD_PENDING_ARIA',
    disabled: true,
    icon: 'schedule',
  },
  play: { action: 'play', ariaKey: 'DOWNLOADS.PLAY_LOCAL', disabled: false, icon: 'folder_open' },
  resume: { action: 'resume', ariaKey: 'DOWNLOADS.ARIA.RESUME', disabled: false, icon: 'play_arrow' },
};
