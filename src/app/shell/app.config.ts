import type { ApplicationConfig } from '@angular/core';
import { provideHttpClient } from '@angular/common/http';
import { provideRouter, withComponentInputBinding } from '@angular/router';
import { APP_ROUTES } from './app.routes';

/** What every injection token of the program stands for. */
export const APP_CONFIG: ApplicationConfig = {
  providers: [provideRouter(APP_ROUTES, withComponentInputBinding()), provideHttpClient()],
};
