import { bootstrapApplication } from '@angular/platform-browser';
import { loadLocaleData } from '~/core/locale/date-locales.service';
import { readPreferredLanguage } from '~/core/locale/preferred-language';
import { resolveRestoreRoute } from '~/core/startup/restore-route';
import { AppComponent } from '~/shell/app.component';
import { APP_CONFIG } from '~/shell/app.config';
import { showStartFailure } from '~/shell/start/splash';

async function start(): Promise<void> {
  const address = resolveRestoreRoute(location.href, document.baseURI);
  if (address !== null) history.replaceState(history.state, '', address);
  await loadLocaleData(readPreferredLanguage());
  await bootstrapApplication(AppComponent, APP_CONFIG);
}

start().catch((error: unknown) => {
  console.error(error);
  showStartFailure();
});
