/*
 * Starts the app in the browser: page-wide key and tooltip handling first, then missing functions,
 * then the address, then Angular. Any failure on the way is logged and shown in place of the app.
 */
import { bootstrapApplication } from '@angular/platform-browser';
import { leaveKeysToInputMethods } from '~/core/dom/keyboard';
import { endTooltipsByPress } from '~/core/dom/tooltips';
import { resolveRestoreRoute } from '~/core/startup/restore-route';
import { AppComponent } from '~/shell/app.component';
import { APP_CONFIG } from '~/shell/app.config';
import { showStartFailure } from '~/shell/start/splash';

async function start(): Promise<void> {
  leaveKeysToInputMethods();
  endTooltipsByPress();
  // The latest of what these browsers lack.
  if (!('parse' in URL)) (await import('~/shell/start/older-browsers')).addMissingFunctions();
  const address = resolveRestoreRoute(location.href, document.baseURI);
  // Has to happen before the bootstrap, because the router reads its first route from the address.
  // Null leaves it as it is.
  if (address !== null) history.replaceState(history.state, '', address);
  await bootstrapApplication(AppComponent, APP_CONFIG);
}

start().catch((error: unknown) => {
  console.error(error);
  showStartFailure();
});
