/*
 * Reports the running version, and that the program can't update itself.
 */
import { readFileSync } from 'node:fs';
import type { AppUpdateStatus } from '../../common/bridge/bridge-records.ts';
import type { UpdateChannel } from '../../common/settings/app-settings.ts';

/**
 * Read once, when the module loads; without a readable `package.json` the import itself fails.
 */
const { version } = JSON.parse(readFileSync(new URL('../../package.json', import.meta.url), 'utf8')) as {
  version: string;
};

/** This installation is brought up to date by hand. */
export function appUpdateStatus(channel: UpdateChannel): AppUpdateStatus {
  return { status: 'unsupported', channel, currentVersion: version, supportedSelfUpdate: false };
}
