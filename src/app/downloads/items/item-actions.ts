interface ActionLook {
  icon: string;
  /** Key of what a button shows, or of its hint. */
  text: string;
  /** Key of what it says to screen readers, with the title; the text when there is none. */
  label?: string;
}

/** What can be done with downloads and recordings. */
export type ItemAction =
  | 'cancel'
  | 'copy-url'
  | 'open-detail'
  | 'open-episodes'
  | 'pause'
  | 'play'
  | 'redownload'
  | 'remove'
  | 'restart'
  | 'resume'
  | 'retry'
  | 'reveal'
  | 'stop';

export const ITEM_ACTIONS: Record<ItemAction, ActionLook> = {
  cancel: { icon: 'close', text: 'DOWNLOADS.CANCEL', label: 'DOWNLOADS.ARIA.CANCEL' },
  'copy-url': { icon: 'content_copy', text: 'DOWNLOADS.COPY_URL', label: 'DOWNLOADS.ARIA.COPY_URL' },
  'open-detail': { icon: 'info', text: 'DOWNLOADS.OPEN_DETAILS' },
  'open-episodes': { icon: 'video_library', text: 'DOWNLOADS.OPEN_EPISODES' },
  pause: { icon: 'pause', text: 'DOWNLOADS.ARIA.PAUSE' },
  play: { icon: 'play_arrow', text: 'DOWNLOADS.PLAY' },
  redownload: {
    icon: 'refresh',
    text: 'DOWNLOADS.DOWNLOAD_AGAIN',
    label: 'DOWNLOADS.ARIA.DOWNLOAD_AGAIN',
  },
  remove: {
    icon: 'remove_circle_outline',
    text: 'DOWNLOADS.REMOVE_FROM_MANAGER',
    label: 'DOWNLOADS.ARIA.REMOVE',
  },
  restart: { icon: 'play_arrow', text: 'DOWNLOADS.ARIA.RESTART_ARCHIVE' },
  resume: { icon: 'play_arrow', text: 'DOWNLOADS.ARIA.RESUME' },
  retry: { icon: 'refresh', text: 'DOWNLOADS.ARIA.RETRY' },
  reveal: { icon: 'folder_open', text: 'DOWNLOADS.REVEAL' },
  stop: { icon: 'stop', text: 'DOWNLOADS.STOP_RECORDING' },
};
