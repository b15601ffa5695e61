import { desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';

const logger = createLogger('SettingsStore');

/** Whether the player that draws into the page works on this machine. */
export async function isEmbeddedMpvUsable(): Promise<boolean> {
  try {
    const support = await desktopBridge()?.getEmbeddedMpvSupport?.();
    return support?.supported === true;
  } catch (error) {
    logger.warn('Failed to verify embedded MPV support while loading settings.', error);
    return false;
  }
}

/** Spares the first playback the player's own start. */
export function prepareEmbeddedMpvWhenIdle(): void {
  const prepare = (): void => {
    desktopBridge()
      ?.prepareEmbeddedMpv?.()
      .catch((error: unknown) => logger.warn('Could not prepare the embedded player:', error));
  };
  if (typeof requestIdleCallback === 'function') requestIdleCallback(prepare);
  else setTimeout(prepare);
}
