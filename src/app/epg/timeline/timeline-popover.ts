const WIDTH = 248;
const ASSUMED_HEIGHT = 132;
const GAP = 8;
const MARGIN = 12;

/** Where the card of a block stands in the window: below the block, or above where there is no room. */
export function placeTimelinePopover(
  block: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  view: { innerWidth: number; innerHeight: number },
): { left: number; top: number } {
  const below = block.bottom + GAP;
  const above = Math.max(MARGIN, block.top - ASSUMED_HEIGHT - GAP);
  const centred = (block.left + block.right - WIDTH) / 2;
  return {
    left: Math.max(MARGIN, Math.min(centred, view.innerWidth - WIDTH - MARGIN)),
    top: below + ASSUMED_HEIGHT > view.innerHeight ? above : below,
  };
}
