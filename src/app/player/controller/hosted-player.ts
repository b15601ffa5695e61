// What a page gives any player in the window beside the stream, and what it gets back.

export interface PlayerTimeUpdate {
  /** In seconds, as the duration. */
  currentTime: number;
  /** 0 while it is not known. */
  duration: number;
  playing: boolean;
}

/** The title over the picture. */
export interface PlayerMediaTitle {
  primary: string;
  secondary?: string;
}

/** The next episode, as the card near the end of this one shows it. */
export interface PlayerUpNextItem {
  /** Such as S01E02; names the episode. */
  label: string;
  /** May be empty. */
  title: string;
  thumbnailUrl?: string | null;
  /** How much of it was watched already, from 0 to 100. */
  progressPercent?: number | null;
}

/** A chapter, or a programme of a recorded channel. */
export interface TimelineSegment {
  /** Counted from the start of the stream. */
  startSeconds: number;
  endSeconds: number;
  title: string | null;
}

/** Where an episode can lead. */
export interface SeriesNavigationState {
  canPrevious: boolean;
  canNext: boolean;
  autoplayEnabled: boolean;
}
