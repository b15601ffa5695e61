import { findProgram } from './find-program.ts';

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
  'microsoft-edge',
  'brave-browser',
  'Google Chrome.app',
  'Chromium.app',
  'Microsoft Edge.app',
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

/** The Chromium of this machine: the one that TIVOX_BROWSER names, else the first that is installed. */
export const findBrowser = (): string | undefined => findProgram(NAMES, process.env['TIVOX_BROWSER']);
