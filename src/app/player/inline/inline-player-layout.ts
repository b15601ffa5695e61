import type { ElementSize } from '~/core/dom/element-size';
import type { PlayerMediaTitle } from '../controller/hosted-player';
import type { EpisodeMetadata } from '../episodes/episode-context';

/** Around a picture with a rail, and between the two. The styles have the same sizes. */
const INSET = 12;
const GAP = 18;
const NARROWEST_RAIL = 320;

/** Whether a rail fits beside a 16:9 picture that is as high as the frame. */
export function hasRoomForRail(frame: ElementSize | null): boolean {
  if (!frame || frame.height <= 0) return false;
  const pictureWidth = ((frame.height - 2 * INSET) * 16) / 9;
  return frame.width - 2 * INSET - pictureWidth - GAP >= NARROWEST_RAIL;
}

/** A picture as the value of a style; null for what is no address of one. */
export function ambientImageValue(address: string | null | undefined): string | null {
  if (!address || !/^(?:https?|data):/i.test(address)) return null;
  return `url("${address.replaceAll('"', '%22').replaceAll('\\', '%5C')}")`;
}

/** For episodes the series with the number of the episode. */
export function inlinePlayerMediaTitle(
  title: string,
  episode: EpisodeMetadata | null,
  seriesTitle: string | null,
): PlayerMediaTitle | null {
  const primary = ((episode && seriesTitle) || title).trim();
  return primary ? { primary, secondary: episode?.label } : null;
}
