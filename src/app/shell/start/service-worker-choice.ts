import { desktopBridge } from '~/core/bridge/bridge-access';
import { APP_ENVIRONMENT } from '~/core/environment';

/** Whether the pages install themselves: only those of the web version, served by a web server. */
export function shouldEnableServiceWorker(
  production: boolean = APP_ENVIRONMENT.production,
  navigator: Partial<Navigator> | undefined = globalThis.navigator,
  runtime: { hasBridge: boolean; protocol: string | undefined } = {
    hasBridge: desktopBridge() !== undefined,
    protocol: globalThis.location?.protocol,
  },
): boolean {
  return (
    production &&
    navigator !== undefined &&
    'serviceWorker' in navigator &&
    !runtime.hasBridge &&
    runtime.protocol !== 'file:'
  );
}
