/** Which build this is. The test build is the production build plus development pages and settable addresses. */
declare const TIVOX_BUILD: 'production' | 'development' | 'test';

export const APP_VERSION = '0.25.0';

export const APP_ENVIRONMENT = {
  production: TIVOX_BUILD !== 'development',
  environment: TIVOX_BUILD === 'development' ? 'DEV' : 'PROD',
  version: APP_VERSION,
  BACKEND_URL: '/api',
};

/** Whether pages made for developers and tests are part of this build. */
export const HAS_DEVELOPMENT_PAGES = TIVOX_BUILD !== 'production';

/** After this time a reset of the connectivity guard counts as not done. */
export const CONNECTIVITY_GUARD_RESET_TIMEOUT_MS = 5000;

interface RuntimeConfig {
  BACKEND_URL?: unknown;
}

/** The backend that the installation names, else the one that the pages come from. */
export function getBackendUrl(): string {
  const config = (globalThis as { __TIVOX_CONFIG__?: RuntimeConfig }).__TIVOX_CONFIG__;
  const configured = typeof config?.BACKEND_URL === 'string' ? config.BACKEND_URL.trim() : '';
  return configured || APP_ENVIRONMENT.BACKEND_URL;
}
