import type { RemoteControlStatus } from '../../../common/bridge/bridge-records.ts';

export const IDLE_STATUS: Readonly<RemoteControlStatus> = {
  portal: 'unknown',
  isLiveView: false,
  supportsVolume: false,
};

const LONGEST_TEXT = 200;
const ADDRESS = /\b[a-z][\w+.-]*:\/\/\S*/gi;

/** In the live view a change without a channel's name keeps the other fields; any other change replaces all. */
export function changeStatus(
  before: RemoteControlStatus,
  change: Partial<RemoteControlStatus>,
): RemoteControlStatus {
  const isPart = change.isLiveView === true && change.channelName === undefined;
  const status = { ...(isPart ? before : IDLE_STATUS), ...change };
  return { ...status, channelName: textOf(status.channelName), epgTitle: textOf(status.epgTitle) };
}

/** Without the addresses that some lists have in place of names: they may hold a login. */
function textOf(text: string | undefined): string | undefined {
  return text?.replace(ADDRESS, '').trim().slice(0, LONGEST_TEXT);
}
