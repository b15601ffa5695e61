/*
 * Works out how a title's play button looks while an external player may have the title.
 * matchedSession decides whether the current session belongs to it, buttonState reduces that
 * session's status to three cases, and the label, icon and flags follow from these two. All of it
 * is computed from the signals passed in, so the button changes with the session; the content type
 * alone is fixed when the state is created.
 */
import { computed, type Signal } from '@angular/core';
import type { ExternalPlayerSession, PlaybackContentInfo } from '~common/players/player-records';
import { isExternalSessionActive } from './playback-start';

/**
 * Compared as a pair: the same content id under another playlist is a different title.
 */
type Title = Pick<PlaybackContentInfo, 'playlistId' | 'contentXtreamId'>;

export interface ExternalSessionButtonOptions {
  session: Signal<ExternalPlayerSession | null | undefined>;
  playlistId: Signal<string | null | undefined>;
  contentId: Signal<number | null | undefined>;
  /** Another copy of the title, which the button stands for as well. */
  alsoOwns?: Signal<Title | null | undefined>;
  contentType?: PlaybackContentInfo['contentType'];
}

export interface ExternalSessionButtonState {
  /** The session that plays this title. */
  matchedSession: Signal<ExternalPlayerSession | null>;
  /** Null where the button keeps its own label. */
  primaryLabel: Signal<{ key: string; player: string } | null>;
  primaryIcon: Signal<string>;
  isLaunchPending: Signal<boolean>;
  isStopAction: Signal<boolean>;
  buttonState: Signal<'launching' | 'stop' | 'idle'>;
}

/** The play button of a title while mpv or VLC has it: it then tells so, and stops the player. */
export function createExternalSessionButtonState({
  session,
  playlistId,
  contentId,
  alsoOwns,
  contentType = 'vod',
}: ExternalSessionButtonOptions): ExternalSessionButtonState {
  const matchedSession = computed(() => {
    const current = session();
    const info = current?.contentInfo;
    // The content type has to agree as well, so an episode whose number equals that of a film does
    // not take over the film's button.
    if (!info || !isExternalSessionActive(current) || info.contentType !== contentType) return null;
    const isThisTitle = info.playlistId === playlistId() && info.contentXtreamId === contentId();
    const other = alsoOwns?.();
    // Without another copy the left side compares with undefined and fails, so the ids are not
    // compared at all.
    const isOtherCopy =
      info.playlistId === other?.playlistId && info.contentXtreamId === other.contentXtreamId;
    return isThisTitle || isOtherCopy ? current : null;
  });
  const buttonState = computed(() => {
    const status = matchedSession()?.status;
    if (!status) return 'idle';
    // Any other status of a session that still counts as active offers to stop it, which includes
    // 'error' while the player can be closed.
    return status === 'launching' ? 'launching' : 'stop';
  });
  return {
    matchedSession,
    buttonState,
    isLaunchPending: computed(() => buttonState() === 'launching'),
    isStopAction: computed(() => buttonState() === 'stop'),
    primaryIcon: computed(
      () => ({ launching: 'hourglass_top', stop: 'stop_circle', idle: 'play_arrow' })[buttonState()],
    ),
    primaryLabel: computed(() => {
      // For a session of 'vlc' that is launching, this gives 'VLC' with the key for opening;
      // without a matched session the label is null.
      const player = matchedSession()?.player.toUpperCase();
      if (!player) return null;
      return { key: buttonState() === 'launching' ? 'XTREAM.OPENING_IN' : 'XTREAM.STOP_PLAYER', player };
    }),
  };
}
