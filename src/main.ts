import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from '~/shell/app.component';
import { APP_CONFIG } from '~/shell/app.config';

async function start(): Promise<void> {
  await bootstrapApplication(AppComponent, APP_CONFIG);
  requestAnimationFrame(() => document.getElementById('initial-splash')?.remove());
}

start().catch((error: unknown) => console.error(error));
