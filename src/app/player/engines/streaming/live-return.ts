import { RestartableTimer } from '~/core/timing/restartable-timer';

/** The browser's buffer holds little more of a channel in high definition. */
const LONGEST_PAUSE_MS = 60_000;

interface LiveStream {
  /** When the pause gets long. */
  leave?(): void;
  /** When the user goes on after that: with the present picture. */
  comeBack(): void;
}

/** Keeps a channel live over long pauses. */
export function followLongPauses(
  media: HTMLMediaElement,
  signal: AbortSignal,
  { leave, comeBack }: LiveStream,
): void {
  const pause = new RestartableTimer();
  let isAway = false;
  const onPause = (): void =>
    pause.start(LONGEST_PAUSE_MS, () => {
      isAway = true;
      leave?.();
    });
  const onPlay = (): void => {
    pause.stop();
    if (isAway) comeBack();
    isAway = false;
  };
  media.addEventListener('pause', onPause, { signal });
  media.addEventListener('play', onPlay, { signal });
  signal.addEventListener('abort', () => pause.stop());
}
