import { version } from '../../../package.json';

/** Which build this is. The test build is the production build plus development pages and settable addresses. */
declare const TIVOX_BUILD: 'production' | 'development' | 'test';

export const APP_VERSION = version;

export const APP_ENVIRONMENT = {
  production: TIVOX_BUILD !== 'development',
  environment: TIVOX_BUILD === 'development' ? 'DEV' : 'PROD',
  version: APP_VERSION,
  BACKEND_URL: '/api',
};

/** Whether pages made for developers and tests are part of this build. */
const HAS_DEVELOPMENT_PAGES = TIVOX_BUILD !== 'production';

/** After this time a reset of the connectivity guard counts as not done. */
export const CONNECTIVITY_GUARD_RESET_TIMEOUT_MS = 5000;

type RuntimeConfig = Partial<Record<'BACKEND_URL' | 'TMDB_URL', unknown>>;

/** An address that the installation sets in `assets/app-config.js`; empty without one. */
function configuredUrl(name: keyof RuntimeConfig): string {
  const config = (globalThis as { __TIVOX_CONFIG__?: RuntimeConfig }).__TIVOX_CONFIG__;
  const url = config?.[name];
  return typeof url === 'string' ? url.trim() : '';
}

/** The backend that the installation names, else the one that the pages come from. */
export function getBackendUrl(): string {
  return configuredUrl('BACKEND_URL') || APP_ENVIRONMENT.BACKEND_URL;
}

/** A stand-in for the film metadata service and its pictures. Only for developers and tests. */
export function getTmdbStandInUrl(): string {
  return HAS_DEVELOPMENT_PAGES ? configuredUrl('TMDB_URL') : '';
}
