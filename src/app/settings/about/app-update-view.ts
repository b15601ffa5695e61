import type { AppUpdateState, AppUpdateStatus } from '~common/bridge/bridge-records';
import type { UpdateChannel } from '~common/settings/app-settings';

const LABELS: Record<AppUpdateState, string> = {
  unsupported: 'SETTINGS.APP_UPDATE_IDLE',
  idle: 'SETTINGS.APP_UPDATE_IDLE',
  checking: 'SETTINGS.APP_UPDATE_CHECKING',
  available: 'SETTINGS.APP_UPDATE_AVAILABLE',
  'not-available': 'SETTINGS.APP_UPDATE_NOT_AVAILABLE',
  downloading: 'SETTINGS.APP_UPDATE_DOWNLOADING',
  downloaded: 'SETTINGS.APP_UPDATE_DOWNLOADED',
  error: 'SETTINGS.APP_UPDATE_ERROR',
};

export interface AppUpdateView {
  labelKey: string;
  /** The version that the label names. */
  version: string;
  /** The channel on which this was found. */
  verdictChannel: UpdateChannel;
  /** The user chose another channel and has not saved it yet. */
  isChannelPending: boolean;
  /** What was found on the channel before is still shown. */
  isOtherChannelRetained: boolean;
  isNightlyOnStable: boolean;
  canCheck: boolean;
  isBusy: boolean;
  canDownload: boolean;
  canInstall: boolean;
  canShowNotes: boolean;
}

/** What the panel of updates says and offers. `chosenChannel` may not be saved yet. */
export function appUpdateView(update: AppUpdateStatus, chosenChannel: UpdateChannel): AppUpdateView {
  const { status, channel, supportedSelfUpdate, currentVersion, latestVersion, installedChannel } = update;
  const verdictChannel = update.verdictChannel ?? channel;
  const isChannelPending = chosenChannel !== channel;
  return {
    labelKey: LABELS[status],
    version: latestVersion || currentVersion,
    verdictChannel,
    isChannelPending,
    isOtherChannelRetained: !isChannelPending && verdictChannel !== channel,
    isNightlyOnStable: installedChannel === 'nightly' && channel === 'stable',
    canCheck: isChannelPending && status !== 'downloading' && status !== 'downloaded',
    isBusy: status === 'checking' || status === 'downloading',
    canDownload: supportedSelfUpdate && status === 'available',
    canInstall: supportedSelfUpdate && status === 'downloaded',
    canShowNotes: currentVersion !== '' && status !== 'checking',
  };
}

export function channelLabelKey(channel: UpdateChannel): string {
  return channel === 'nightly' ? 'SETTINGS.APP_UPDATE_CHANNEL_NIGHTLY' : 'SETTINGS.APP_UPDATE_CHANNEL_STABLE';
}
