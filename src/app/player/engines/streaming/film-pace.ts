const MOST_SECONDS_AHEAD = 30;
/** On their way to the browser's buffer, of which the library keeps back up to 8 MB. */
const MOST_BYTES_UNSEEN = 20_000_000;
/** After each piece of a megabyte or so; else a fast server would leave the browser no time to take them in. */
const BREATH_MS = 50;

/**
 * Lets a film come as it is needed. Who stops the server instead, to go on later from there, stands still with many of
 * them; and who reads on fills the browser's buffer.
 */
export function filmPace(media: HTMLMediaElement): (bytes: number) => Promise<void> {
  let end = 0;
  let unseen = 0;
  const hasRoom = (): boolean => {
    const { buffered, currentTime } = media;
    const newEnd = buffered.length > 0 ? buffered.end(buffered.length - 1) : 0;
    if (newEnd !== end) unseen = 0;
    end = newEnd;
    return unseen < MOST_BYTES_UNSEEN && end < currentTime + MOST_SECONDS_AHEAD;
  };
  return async (bytes) => {
    unseen += bytes;
    do await new Promise((resolve) => setTimeout(resolve, BREATH_MS));
    while (!hasRoom());
  };
}
