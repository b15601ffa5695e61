import { RestartableTimer } from '../timing/restartable-timer';

/** By then, browsers that ask for a menu themselves have done so. */
const LONG_PRESS_MS = 700;
/** A finger never rests quite still. */
const SLACK_PX = 10;

/** Asks for the menu below a finger that rests, as a right click does. The browsers of iPhones and iPads leave that out. */
export function followLongPresses(document: Document): void {
  const timer = new RestartableTimer();
  let place = { clientX: 0, clientY: 0 };
  let hasMenu = false;
  const stop = (): void => timer.stop();

  const onStart = ({ touches, target }: TouchEvent): void => {
    stop();
    hasMenu = false;
    if (touches.length !== 1) return;
    const { clientX, clientY } = touches[0];
    place = { clientX, clientY };
    const request = { ...place, button: 2, bubbles: true, cancelable: true };
    timer.start(LONG_PRESS_MS, () => {
      hasMenu = target?.dispatchEvent(new MouseEvent('contextmenu', request)) === false;
    });
  };
  const onMove = ({ touches }: TouchEvent): void => {
    const { clientX, clientY } = touches[0];
    if (Math.hypot(clientX - place.clientX, clientY - place.clientY) > SLACK_PX) stop();
  };
  const onEnd = (event: TouchEvent): void => {
    stop();
    // It would click what lies below the menu.
    if (hasMenu) event.preventDefault();
  };
  document.addEventListener('touchstart', onStart, { passive: true });
  document.addEventListener('touchmove', onMove, { passive: true });
  document.addEventListener('touchend', onEnd, { passive: false });
  document.addEventListener('touchcancel', stop);
  document.addEventListener('contextmenu', stop);
}
