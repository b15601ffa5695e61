import { bootstrapApplication } from '@angular/platform-browser';
import { loadLocaleData } from '~/core/locale/date-locales.service';
import { resolveRestoreRoute } from '~/core/startup/restore-route';
import { AppComponent } from '~/shell/app.component';
import { APP_CONFIG } from '~/shell/app.config';
import { readPreferredLanguage } from '~/shell/start/start-choices';

async function start(): Promise<void> {
  const address = resolveRestoreRoute(location.href, document.baseURI);
  if (address !== null) history.replaceState(history.state, '', address);
  await loadLocaleData(readPreferredLanguage());
  await bootstrapApplication(AppComponent, APP_CONFIG);
  requestAnimationFrame(() => document.getElementById('initial-splash')?.remove());
}

start().catch((error: unknown) => console.error(error));
