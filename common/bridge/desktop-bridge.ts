import type { DesktopPlatform } from './bridge-records.ts';
import type { GuideOperations, GuidePushes } from './guide-operations.ts';
import type { LibraryOperations, LibraryPushes } from './library-operations.ts';
import type { PlayerOperations, PlayerPushes } from './player-operations.ts';
import type { PortalOperations } from './portal-operations.ts';
import type {
  SelfUpdateOperations,
  ShellOperations,
  ShellPushes,
  WindowButtonOperations,
  WindowButtonPushes,
} from './shell-operations.ts';
import type { TransferOperations, TransferPushes } from './transfer-operations.ts';

/** Everything that a page can ask of the desktop host. */
export interface DesktopOperations
  extends
    LibraryOperations,
    GuideOperations,
    PortalOperations,
    PlayerOperations,
    TransferOperations,
    ShellOperations {}

/** What the host reports by itself: the name of the subscription and the event that listeners get. */
export interface DesktopPushes
  extends LibraryPushes, GuidePushes, PlayerPushes, TransferPushes, ShellPushes {}

export type OperationName = keyof DesktopOperations;
export type PushName = keyof DesktopPushes;

/** What no host has so far. Pages ask whether it is there, and hide what needs it. */
export type LeftOut =
  | keyof SelfUpdateOperations
  | 'getAppUpdateReleaseNotes'
  // The window has a title bar, the browser zooms by itself, and the page holds its own wake lock.
  | keyof WindowButtonOperations
  | keyof WindowButtonPushes
  | 'adjustZoomLevel'
  | 'setPlaybackKeepAwake';

/** Adds a listener and returns the function that removes it. */
export type Subscribe<Event> = (listener: (event: Event) => void) => () => void;

type DesktopSubscriptions = { [Name in PushName]: Subscribe<DesktopPushes[Name]> };
type Everything = DesktopOperations & DesktopSubscriptions;

/** The bridge as the page sees it. It never changes while the page lives. */
export interface DesktopBridge extends Omit<Everything, LeftOut>, Partial<Pick<Everything, LeftOut>> {
  readonly platform: DesktopPlatform;
}

const pushes: Record<Exclude<PushName, LeftOut>, true> = {
  onDbOperationEvent: true,
  onPlaybackPositionUpdate: true,
  onEpgProgress: true,
  onExternalPlayerSessionUpdate: true,
  onPlayerError: true,
  onEmbeddedMpvSessionUpdate: true,
  onEmbeddedMpvLinkWanted: true,
  onDownloadsUpdate: true,
  onDownloadLinkWanted: true,
  onRecordingsUpdate: true,
  onWindowCloseRequested: true,
  onReplacementRequested: true,
  onAppUpdateStatusChange: true,
  onChannelChange: true,
  onRemoteControlCommand: true,
};

export const PUSH_NAMES = Object.keys(pushes) as (keyof typeof pushes)[];
